import { toast } from '@/platform/index.ts'

/** Tells the user why an operation ends here; operations return null when that is done. */
export function tell(message: string): null {
  toast(message)
  return null
}
