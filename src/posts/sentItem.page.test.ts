/*
 * Checks what goes out to the server for new and edited items, at a fixed time and without any
 * request. For edits, `changesOf` gets two drafts of the same item: one that the user has edited,
 * and one that stands for what is stored by now. The rest covers whole new items, the people who
 * are told, and the place that a follow-up takes over.
 */
import { expect, test } from 'vitest'
import type { Item } from './item.ts'
import type { NoticeDraft, NoticeItem } from './notice/index.ts'
import { changesOf, itemOf } from './sentItem.ts'
import { blankDraft, draftOf, todoOf } from './startDraft.ts'
import type { VoteDraft, VoteItem } from './vote/index.ts'
import { audienceOf } from './writing.ts'

const people = (names: string) => names.split(' ').filter(Boolean).map(name => ({ id: `027-${name}`, name }))
/**
 * Nine in the morning of 5 January 2026, local time; months count from 0.
 */
const now = new Date(2026, 0, 5, 9).getTime()

const item = {
  kind: 'Fresh', id: '060-1', typeName: '', content: '去哪里团建', plan: '', pictures: [], files: [], tags: '', like: '',
  sharedWith: ['027-1', '030-2'], finished: '1', beginTime: '', endTime: '2026-01-01 08:00:00', hours: '', amount: '', city: '',
} as unknown as Item

const vote = {
  ...item,
  type: '2',
  pictures: [{ address: 'https://store/img/shop/1.svg', path: 'shop/1.svg' }],
  vote: {
    options: [{ id: '0', content: '西湖', count: 3 }, { id: '1', content: '千岛湖', count: 1 }],
    type: '1', limit: '2', isAnonymous: true, deadline: '2026-01-09 18:00:00', voters: people('1 2'), voted: [], hasVoted: false,
  },
} satisfies VoteItem

/**
 * The deadline lies a day before `now`, so one that was worked out anew would show up as a change.
 */
const notice = {
  ...item, type: '3', notice: { deadline: '2026-01-04 09:00:00', duration: '3', range: people('1'), receivers: people('1'), readers: [] },
} satisfies NoticeItem

const report = { ...item, type: '4', plan: '拜访', report: { start: '2025-11-03', end: '2025-11-09', reviewer: people('9')[0], isReviewed: false } } satisfies Item

test('an edit sends what was edited: votes, deadlines, periods and pictures that nobody touched stay as they are', () => {
  for (const each of [vote, notice, report]) {
    const draft = draftOf(each)
    // Id, type and content go out even when nothing was changed.
    expect(Object.keys(changesOf(draft, draftOf(each), now)).sort()).toEqual(['activityId', 'content', 'freshType'])
    // The ids in `sharedWith` come out apart: "027-1" in the first list, "030-2" in the second.
    expect([draft.period, ...audienceOf(draft)]).toEqual(['', ['027-1'], ['030-2'], [], ''])
  }
  const draft = draftOf(vote) as VoteDraft
  // Works only while each draft has options of its own: if they were shared with `vote`, both
  // drafts would carry the new text and no change would be found.
  draft.vote.options[1]!.content = '莫干山'
  draft.pictures = []
  expect(changesOf(draft, draftOf(vote), now)).toEqual({
    activityId: '060-1', freshType: '2', content: '去哪里团建', photoFileUrl: '',
    voteOptions: JSON.stringify([{ id: '0', content: '西湖', count: 3 }, { id: '1', content: '莫干山', count: 1 }]),
  })
})

test('an edit keeps what was voted meanwhile, and the text of a report that was changed on another phone', () => {
  // These two play the stored state, in which a vote was added and a plan rewritten meanwhile.
  const [voted, planned] = [draftOf(vote) as VoteDraft, draftOf(report)]
  voted.vote.options[0]!.count = 4
  planned.plan = '回访'
  const [ballot, week] = [draftOf(vote) as VoteDraft, draftOf(report)]
  ballot.vote.options[1]!.content = '莫干山'
  week.text = '签约两单'
  // The count of 4 comes from the stored draft, the new text from the edited one.
  expect(changesOf(ballot, voted, now).voteOptions)
    .toBe(JSON.stringify([{ id: '0', content: '西湖', count: 4 }, { id: '1', content: '莫干山', count: 1 }]))
  // Both texts travel in one JSON field, so they must be merged one by one before it is written.
  expect(changesOf(week, planned, now).content).toBe(JSON.stringify({ plan: '回访', sumUp: '签约两单' }))
})

test('a notice runs as many days as were chosen, or until the time that was', () => {
  const draft = blankDraft('Fresh', '3', '公告') as NoticeDraft
  Object.assign(draft.notice, { duration: '3', range: [{ id: '全公司', name: '全公司' }, ...people('1 2')] })
  // Three days are 72 hours from `now`, in milliseconds. The entry for everybody is not among the
  // ids.
  expect(itemOf(draft, now)).toMatchObject({ noticeUserAndUnit: '027-1,027-2', noticeDeadlineSel: '3', noticeDeadline: String(now + 72 * 3600_000) })
  // Without a duration the chosen time counts. It equals `now`, so both fields hold the same
  // number.
  Object.assign(draft, { notice: { ...draft.notice, duration: '' }, time: '2026-01-05 09:00' })
  expect(itemOf(draft, now)).toMatchObject({ noticeDeadlineSel: String(now), noticeDeadline: String(now) })
})

test('those are told whom the text still mentions', () => {
  const everybody = { id: '全公司', name: '全公司' }
  const mentions = [...people('张伟 张伟明'), { id: '030-5', name: '销售部' }, everybody]
  // 张伟 is the beginning of 张伟明 and must not be told by mistake.
  expect(audienceOf({ text: '@张伟明 @销售部 请看', mentions })).toEqual([['027-张伟明'], ['030-5'], [], ''])
  // A name counts without its "@", too.
  expect(audienceOf({ text: '请张伟看看 ', mentions })).toEqual([['027-张伟'], [], [], ''])
  // Everybody is sent as a quoted name in the last part, not as an id in a list.
  expect(audienceOf({ text: '@全公司 ', mentions })).toEqual([[], [], [], "'全公司'"])
})

test('what follows from an item is at its place, but a visit has one of its own', () => {
  const source = { ...item, kind: 'Activity', place: { address: '杭州', longitude: '120', latitude: '30' } } satisfies Item
  expect(todoOf(source, { menuURL: '1', menuLabel: '电话沟通' }).place).toEqual(source.place)
  expect(todoOf(source, { menuURL: '2', menuLabel: '拜访' }).place).toBeUndefined()
})
