import type { ItemType } from '../itemType.ts'
import { momentOf } from '@/utils/dates.ts'

/** What was done with a customer, or is to be done. Companies have types of their own. */
const followUp = {
  type: '',
  takesCustomer: true,
  send: ({ time, person, isDone, progress, source }, now) => ({
    endTime: momentOf(time) || String(now),
    principalId: person?.id,
    finished: isDone ? '1' : '0',
    ...progress.isOfRecord && { relateEntityTrackProgress: progress.chosen?.id },
    ...source && { relatedActivityId: source.id, reminderMinutes: '' },
  }),
} satisfies Partial<ItemType>

export default [
  {
    ...followUp,
    kind: 'Activity',
    mistake: ({ progress }) => progress.isRequired && !progress.chosen ? '跟进进度不能为空' : undefined,
  },
  { ...followUp, kind: 'Task', start: () => ({ isDone: false }), mistake: ({ person }) => person ? undefined : '负责人不能为空' },
] satisfies ItemType[]
