import { expect, test } from 'vitest'
import { openClient, prepareReply } from './client.ts'
import { readCode } from '@/platform/scanner/readCode.ts'

/** The client on a page with a scanner, and a way to type a code in. */
async function openScanner(address: string, opener: string) {
  const client = await openClient(address)
  const { screen } = client
  return {
    ...client,
    async type(code: string) {
      await screen.getByRole('button', { name: opener }).click()
      await screen.getByRole('button', { name: '手动输入' }).click()
      await screen.getByPlaceholder('二维码或条形码的内容').fill(code)
      await screen.getByRole('button', { name: '确定' }).click()
    },
  }
}

test('the code of an order opens it; what is no code of a record is refused', async () => {
  const { shows, type } = await openScanner('', '扫一扫')
  await type('https://example.com/')
  await shows('二维码不符合规则')
  await type('view:005-100199999')
  await shows('数据未匹配')
  await type('view:005-100100420')
  await shows('年度框架订单')
})

test('codes change one order after the other', async () => {
  const { shows, type } = await openScanner('views/scan/index?recordId=005-100100420&ruleId=ship', '继续扫一扫')
  await shows('扫码失败，订单已发货或已结束')
  await type('view:005-100100420')
  await shows('扫码错误')
  await type('update:005-100100419:ship')
  await shows('扫码成功')
})

/** The client on a page with a poster, and what the poster's code says. */
async function openPoster(page: string, entity: string, entityId: string) {
  const client = await openClient('views/home/index')
  await client.shows('应用')
  return {
    ...client,
    open: () => void (client.window().location.hash = `#/views/universal/detail/${page}?entity=${entity}&entityId=${entityId}`),
    async code() {
      const poster = client.screen.getByRole('img', { name: /码$/ })
      await expect.element(poster).toBeVisible()
      return readCode(await (await fetch((poster.element() as HTMLImageElement).src)).blob())
    },
  }
}

test('the code of a course leads to its form, by the long address when there is no short one', async () => {
  const { open, code } = await openPoster('sign-in-code', 'e__xm', '210-100100001')
  await prepareReply({ path: '/gw/baidu/shorturl', status: 500 })
  open()
  expect(await code()).toMatch(/h5-form\/index\.html#\/views\/share\/applets\/loadPage\?.*&entityId=210-100100001&oid=1001 $/)
})

test('the code of an invitation also signs the guest in; a poster that was not published can be published again', async () => {
  const { open, code, window, screen, shows } = await openPoster('entrance-code', 'e__yyjl', '211-100100003')
  const copied: string[] = []
  Object.assign(window(), { messengerHost: {} })
  window().navigator.clipboard.writeText = async text => void copied.push(text)
  open()
  expect(await code()).toMatch(/\/s\/\d+\?signin%40id%3D211-100100003$/)

  await prepareReply({ path: '/gw/file/upload-direct', reply: { error_code: 1, error_msg: '存储空间已满' } })
  const copy = screen.getByRole('button', { name: '保存到相册' })
  await copy.click()
  await shows('存储空间已满')
  await copy.click()
  await shows('复制成功')
  expect((await fetch(copied[0]!)).headers.get('Content-Type')).toContain('image/png')
})
