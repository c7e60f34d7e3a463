import { signedInUser } from '@/core/session.ts'
import { today } from '@/utils/periods.ts'

/** Whoever corrects a colleague's visit, or one that was over before today, is elsewhere by now. */
export const isThereToday = (visitor: string, time: string) => visitor === signedInUser()?.userId && time >= today.value
