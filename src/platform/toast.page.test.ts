/*
 * Shows real toasts and reads their text from the page. Being in a pocket is played by
 * `document.hidden`, and coming back by the event `appShow`. The frame `#phone` must exist before
 * the first toast, which is placed inside it.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { emitEvent } from './events.ts'
import { networkText, toast } from './toast.ts'

document.body.innerHTML = '<div id="phone"></div>'

const said = () => document.querySelector<HTMLElement>('.van-toast__text')?.innerText

function sayInPocket(...texts: string[]) {
  // `toast` reads `hidden` as it is called, so the mock can end right after the loop.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  for (const text of texts) toast(text)
  hidden.mockRestore()
}

test('what was said while the phone was in a pocket is said again, also when the page that is shown has something to say', async () => {
  sayInPocket('没有打卡')
  emitEvent('appShow')
  toast('获取定位失败')
  await expect.poll(said).toBe('获取定位失败')
  // The repeated text gives way to the page's own at first; 600 ms after `appShow` both are
  // joined, the older one on top.
  await expect.poll(said).toBe('没有打卡\n获取定位失败')
})

test('what is said again stands there as long as if it had not been said in the pocket', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  sayInPocket('没有保存')
  // The first showing would end at 2000 ms. Said again at 1700 with 2001 ms, the toast lasts until
  // 3701, so it must still stand at 2600.
  await vi.advanceTimersByTimeAsync(1700)
  emitEvent('appShow')
  await vi.advanceTimersByTimeAsync(900)
  expect(document.querySelector('.van-toast')!.checkVisibility()).toBe(true)
})

test('of what was said in a pocket, a bare failure of the network does not stand there any more; what it has left undone does', async () => {
  const unsaved = `费用明细没有保存：${networkText}`
  // The second text equals `networkText` exactly and is dropped; the first only contains it, so it
  // stays.
  sayInPocket(unsaved, networkText)
  await expect.poll(said).toBe(unsaved)
})

test('where the browser translates the client, each toast says its own', async () => {
  toast('正在提交')
  await expect.poll(said).toBe('正在提交')
  const text = document.querySelector<HTMLElement>('.van-toast__text')!
  // Plays the translating browser: the text node that Vue updates is replaced, and later texts
  // would never show. `translate: 'no'` on the toast keeps this branch from running.
  if (text.translate) text.innerHTML = '<font>Submitting</font>'
  toast('没有提交')
  await expect.poll(said).toBe('没有提交')
})
