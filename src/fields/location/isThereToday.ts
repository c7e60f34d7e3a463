import { signedInUser } from '@/core/session.ts'
import { today } from '@/utils/periods.ts'

/** Whoever corrects a colleague's visit, or one that was over before today, is elsewhere by now. Any of the times may be that of the visit. */
export const isThereToday = (visitor: string, times: readonly string[]) =>
  visitor === signedInUser()?.userId && times.some(time => time >= today.value)
