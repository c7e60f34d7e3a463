import { expect, test } from 'vitest'
import { toast } from './toast.ts'

document.body.innerHTML = '<div id="phone"></div>'

const said = () => document.querySelector<HTMLElement>('.van-toast__text')?.innerText

test('where the browser translates the client, each toast says its own', async () => {
  toast('正在提交')
  await expect.poll(said).toBe('正在提交')
  const text = document.querySelector<HTMLElement>('.van-toast__text')!
  if (text.translate) text.innerHTML = '<font>Submitting</font>'
  toast('没有提交')
  await expect.poll(said).toBe('没有提交')
})
