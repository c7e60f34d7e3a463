/*
 * Defines the vote as a type of item: how it is read from the server, started, edited, checked and
 * sent. A draft keeps its ballot in `vote` and its deadline in the common field `time`, so `edit`
 * and `send` translate between the two. The options travel as one JSON text, counts included,
 * which is why `renew` has to refresh the counts before a correction is compared with the stored
 * item.
 */
import type { Draft } from '../draft.ts'
import type { Item } from '../item.ts'
import type { ItemType } from '../itemType.ts'
import { signedInUser } from '@/core/session.ts'
import { translate } from '@/core/translate.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { momentOf } from '@/utils/dates.ts'
import { readJson } from '@/utils/readJson.ts'

interface VoteOption {
  id: string
  content: string
  count: number
  /** Both go back to the server as they came. */
  percent?: string | number
  plac?: string
}

interface Ballot {
  options: VoteOption[]
  /** "0" one option, "1" as many as `limit`, "2" any number */
  type: string
  limit: string
  isAnonymous: boolean
  voters: Named[]
}

export type VoteItem = Item & { vote: Ballot & { deadline: string; voted: Named[]; hasVoted: boolean } }
/** Its `time` is the deadline. */
export type VoteDraft = Draft & { vote: Ballot }

/** Lets colleagues choose among options. */
export default [{
  kind: 'Fresh',
  type: '2',
  name: '投票',
  isCardFirst: true,
  read({ text, people }) {
    const voted = people('voteSuccessUserAndUnit')
    return {
      vote: {
        options: readJson<VoteOption[]>(text('voteOptions')) ?? [],
        type: text('voteType'),
        limit: text('voteMultLimit'),
        isAnonymous: text('votePrivate') === '1',
        deadline: text('voteDeadline'),
        voters: people('voteUserAndUnit'),
        voted,
        hasVoted: voted.some(({ id }) => id === signedInUser()?.userId),
      },
    }
  },
  // The limit starts at "1", so a switch to type "1" is valid at once. The ids "0" and "1" get the
  // placeholders 选项1 and 选项2.
  start: () => ({
    vote: {
      options: ['0', '1'].map(id => ({ id, content: '', count: 0, percent: '', plac: `选项${Number(id) + 1}` })),
      type: '0',
      limit: '1',
      isAnonymous: false,
      voters: [],
    },
  }),
  edit: ({ vote }: VoteItem) => ({ vote, time: vote.deadline }),
  // Answers the first mistake only, in the order options, limit, deadline, voters. The limit may
  // have leading zeros: "03" passes, "0" and "1.5" do not.
  mistake({ vote, time }: VoteDraft) {
    if (vote.options.some(({ content }) => !content.trim())) return translate('dynamic.Optionalcontent')
    // Nobody could choose anything.
    if (vote.type === '1' && !/^0*[1-9]\d*$/.test(vote.limit)) return '请输入投票上限'
    if (!time) return translate('dynamic.Votingtime')
    return vote.voters.length ? undefined : translate('dynamic.Votingrange')
  },
  // `voteUserAndUnit` stays a list of people here; `partsOf` turns it into ids, so that a
  // correction can be merged person by person.
  send: ({ vote, time }: VoteDraft) => ({
    voteType: vote.type,
    voteMultLimit: vote.limit,
    votePrivate: vote.isAnonymous ? '1' : '0',
    voteDeadline: momentOf(time),
    voteUserAndUnit: vote.voters,
    voteOptions: JSON.stringify(vote.options),
  }),
  // Colleagues may vote while the draft is open. If an option had 3 votes then and has 5 now, the
  // 5 is sent, and the votes are not taken back. An option that is not stored yet keeps its own
  // count.
  renew({ vote }: VoteDraft, stored: VoteDraft) {
    const counts = new Map(stored.vote.options.map(({ id, count, percent }) => [id, { count, percent }]))
    return { vote: { ...vote, options: vote.options.map(option => ({ ...option, ...counts.get(option.id) })) } }
  },
}] satisfies ItemType[]
