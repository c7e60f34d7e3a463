/*
 * Drives the assistant through a client opened by openClient, the way a user would: typing,
 * tapping and reading what appears. Each test opens a client of its own, and prepareReply sets up
 * the server's next answer on an address before the tap that leads to the request. The first test
 * has order text turned into form fields, the second holds a conversation that fails, recovers and
 * is abandoned, and the third asks from the separate page.
 */
import { expect, test } from 'vitest'
import { chooseFiles, isAsked, openClient, prepareReply } from './client.ts'

const customer = '佛山远科集团有限公司'

async function drawPicture(name: string) {
  const canvas = new OffscreenCanvas(8, 8)
  canvas.getContext('2d')!.fillRect(0, 0, 4, 4)
  // The canvas gives real PNG data, so whatever decodes or shrinks the picture has something to
  // work on.
  return new File([await canvas.convertToBlob()], name, { type: 'image/png' })
}

test('an order is read out of a text, and keeps the pictures that were stored', async () => {
  const { screen, shows, window } = await openClient('views/universal/home/universal-home?entity=SalesOrder&entityName=销售订单')
  await screen.getByRole('button', { name: 'AI录单' }).click()
  const input = screen.getByLabelText('输入或粘贴业务数据')
  await input.fill('下雨了')
  await screen.getByRole('button', { name: '发送' }).click()
  await shows('没有识别到可填写的内容')

  await input.fill(`给${customer}下单，电机 3 台，轴承 20 个`)
  await screen.getByRole('checkbox', { name: '同步上传单据到图片字段' }).click()
  await shows('现场照片')
  chooseFiles(window(), await drawPicture('a.png'), await drawPicture('b.png'))
  await screen.getByRole('button', { name: '从手机相册选择' }).click()
  await expect.element(screen.getByRole('button', { name: '图片2', exact: true })).toBeVisible()
  // One upload of the two fails. The order still opens, and below just one picture button is left:
  // 图片1 and 图片2 before sending, a single match for 图片 plus a digit after it.
  await prepareReply({ path: '/bucket/img', status: 500 })
  await screen.getByRole('button', { name: '发送' }).click()

  await expect.element(screen.getByLabelText('客户', { exact: true })).toHaveValue(customer)
  await expect.element(screen.getByLabelText('产品', { exact: true }).last()).toHaveValue(expect.stringContaining('轴承'))
  await expect.poll(() => screen.getByRole('textbox', { name: '数量' }).elements().map(each => (each as HTMLInputElement).value)).toEqual(['3', '20'])
  await expect.poll(() => screen.getByRole('button', { name: /^图片\d$/ }).elements().length).toBe(1)
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('选择审批流程')
})

test('the assistant is asked something, also with a picture; whoever leaves does not wait for its answer', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  await screen.getByRole('button', { name: 'AI机器人' }).click()
  const ask = async (question: string) => {
    await screen.getByLabelText('请输入您的问题').fill(question)
    await screen.getByRole('button', { name: '发送' }).click()
  }
  await ask('一共有多少客户？')
  await shows('目前有 3000 条客户')

  await prepareReply({ path: '/stream', reply: { error_code: 1, error_msg: '今天的提问次数已用完' } })
  // The field is disabled while an answer is under way, so the next question has to wait for it.
  await expect.element(screen.getByLabelText('请输入您的问题')).toBeEnabled()
  await ask('伺服电机的库存')
  await shows('错误信息：今天的提问次数已用完')
  await fetch('/sample/expire', { method: 'POST' })
  await ask('伺服电机的库存')
  await shows('库存数量：')

  await expect.element(screen.getByLabelText('请输入您的问题')).toBeEnabled()
  chooseFiles(window(), await drawPicture('a.png'))
  await screen.getByRole('button', { name: '图片', exact: true }).click()
  await shows('图片已收到')

  // The client's own fetch is wrapped to get hold of the abort signal of the stream request;
  // everything is still passed on. This has to happen before the question is asked, as a signal
  // cannot be read from a request later.
  const { fetch: send } = window()
  let signal: AbortSignal | null | undefined
  window().fetch = (address, options) => {
    if (String(address).includes('/stream')) signal = options?.signal
    return send(address, options)
  }
  await expect.element(screen.getByLabelText('请输入您的问题')).toBeEnabled()
  await prepareReply({ path: '/stream', held: true })
  await ask('伺服电机的库存')
  await isAsked('/stream')
  // Without this check, a signal aborted too early would let the last expectation pass.
  expect(signal!.aborted).toBe(false)
  window().history.back()
  await expect.poll(() => signal!.aborted).toBe(true)
})

test('the assistant has a page of its own beside the client', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  await shows('退出登录')
  window().location.href = '/client/hybrid/html/index.html'
  await screen.getByLabelText('请输入您的问题').fill('一共有多少客户？')
  await screen.getByRole('button', { name: '发送' }).click()
  await shows('目前有 3000 条客户')
})
