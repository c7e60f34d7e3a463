import { expect, test, vi } from 'vitest'
import { emitEvent } from './events.ts'
import { toast } from './toast.ts'

document.body.innerHTML = '<div id="phone"></div>'

const said = () => document.querySelector<HTMLElement>('.van-toast__text')?.innerText

test('what was said while the phone was in a pocket is said again, also when the page that is shown has something to say', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  toast('没有打卡')
  hidden.mockRestore()
  emitEvent('appShow')
  toast('获取定位失败')
  await expect.poll(said).toBe('获取定位失败')
  await expect.poll(said).toBe('没有打卡\n获取定位失败')
})

test('where the browser translates the client, each toast says its own', async () => {
  toast('正在提交')
  await expect.poll(said).toBe('正在提交')
  const text = document.querySelector<HTMLElement>('.van-toast__text')!
  if (text.translate) text.innerHTML = '<font>Submitting</font>'
  toast('没有提交')
  await expect.poll(said).toBe('没有提交')
})
