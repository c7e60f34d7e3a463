import { toast } from '@/platform/index.ts'

/** Tells the user why an operation ends here; operations return null when that is done. */
export function tell(message: string, duration?: number): null {
  toast(message, duration)
  return null
}
