import { hideLoading, showLoading, toast } from './toast.ts'

/** How long a part may take before the user sees that something is on its way. */
const patience = 300

/** Gets a part of the client that was not needed before. Null when it did not come: the user was told, and may try again. */
export async function loadPart<T>(load: () => Promise<T>): Promise<T | null> {
  let isTold = false
  const waiting = setTimeout(() => {
    isTold = true
    showLoading()
  }, patience)
  try {
    return await load()
  } catch {
    toast('网络连接失败, 请检查网络状况')
    return null
  } finally {
    clearTimeout(waiting)
    if (isTold) hideLoading()
  }
}
