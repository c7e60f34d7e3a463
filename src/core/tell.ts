import { doubtText, isUnanswered, type ResponseData } from './request/types.ts'
import { notice, toast } from '@/platform/index.ts'

/** Tells the user why an operation ends here; operations return null when that is done. */
export function tell(message: string): null {
  toast(message)
  return null
}

/** Some changes add up if they are made twice: without an answer, whoever tries again is asked to look first. */
export function tellFailure(reply: ResponseData): null {
  if (!isUnanswered(reply)) return tell(reply.msg)
  void notice(doubtText(reply))
  return null
}
