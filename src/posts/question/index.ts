/*
 * Reads the reward and the colleagues asked out of a feed row, and turns a draft's `question` back
 * into the two fields that are sent.
 */
import type { Draft } from '../draft.ts'
import type { Item } from '../item.ts'
import type { ItemType } from '../itemType.ts'
import type { Named } from '@/utils/choosePeople.ts'

interface Question {
  /** In gold. */
  question: { reward: string; asked: Named[] }
}

export type QuestionItem = Item & Question
export type QuestionDraft = Draft & Question

/** Asks colleagues, and may reward the answer. */
export default [{
  kind: 'Fresh',
  type: '1',
  name: '问答',
  read: ({ text, people }) => ({ question: { reward: text('askRewardValue'), asked: people('askUserAndUnit') } }),
  start: () => ({ question: { reward: '', asked: [] } }),
  // Passes on the item's own `question` object; no copy is made at this point.
  edit: ({ question }: QuestionItem) => ({ question }),
  send: ({ question }: QuestionDraft) => ({ askUserAndUnit: question.asked, askRewardValue: question.reward }),
}] satisfies ItemType[]
