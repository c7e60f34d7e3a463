import type { Draft } from '../draft.ts'
import type { Item } from '../item.ts'
import type { ItemType } from '../itemType.ts'
import { translate } from '@/core/translate.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { momentOf } from '@/utils/dates.ts'

interface Reach {
  /** In days. Where the user named the deadline, the server keeps that moment here. */
  duration: string
  range: Named[]
  /** Who is to confirm that they read it; nobody, where no receipt is asked for. */
  receivers: Named[]
}

export type NoticeItem = Item & { notice: Reach & { deadline: string; readers: Named[] } }
/** Its `time` is the deadline where the user names one; the duration is empty then. */
export type NoticeDraft = Draft & { notice: Reach & { asksReceipt: boolean } }

/** How long a notice can run, in days; for any other time, the user names it. */
export const durations: Record<string, string> = { 1: '一天', 3: '三天', 7: '一周', 21: '三周', '': '自定义' }

/** Tells colleagues something that counts for a while. */
export default [{
  kind: 'Fresh',
  type: '3',
  name: '公告',
  isClosable: true,
  read: ({ text, people }) => ({
    notice: {
      deadline: text('noticeDeadline'),
      duration: text('noticeDeadlineSel'),
      range: people('noticeUserAndUnit'),
      receivers: people('noticeReceiptUserAndUnit'),
      readers: people('noticeReadUserAndUnit'),
    },
  }),
  start: () => ({ notice: { duration: '1', range: [], asksReceipt: false, receivers: [] } }),
  edit({ notice: { duration, range, receivers, deadline } }: NoticeItem) {
    const isOffered = duration in durations
    return {
      notice: { duration: isOffered ? duration : '', range, receivers, asksReceipt: receivers.length > 0 },
      time: isOffered ? '' : deadline,
    }
  },
  mistake({ notice: { range, asksReceipt, receivers } }: NoticeDraft) {
    if (!range.length) return translate('dynamic.Announcementscope')
    return asksReceipt && !receivers.length ? translate('dynamic.Receiptscope') : undefined
  },
  send({ notice: { duration, range, asksReceipt, receivers }, time }: NoticeDraft, now) {
    const deadline = duration ? String(now + Number(duration) * 24 * 60 * 60 * 1000) : momentOf(time) || String(now)
    return {
      noticeUserAndUnit: range,
      noticeIsReceipt: asksReceipt ? '1' : '0',
      noticeReceiptUserAndUnit: asksReceipt ? receivers : [],
      noticeDeadlineSel: duration || deadline,
      noticeDeadline: deadline,
    }
  },
}] satisfies ItemType[]
