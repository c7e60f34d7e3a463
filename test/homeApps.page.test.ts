import { expect, test } from 'vitest'
import { manager, openClient } from './client.ts'

test('home apps that a user arranged are there on another phone', async () => {
  const { screen, shows, text, window, signIn, restart } = await openClient()
  await shows('拜访记录')
  expect(text()).not.toContain('销售订单')

  await screen.getByRole('button', { name: '设置' }).click()
  await screen.getByRole('button', { name: '添加销售订单' }).click()
  await screen.getByRole('button', { name: '移除拜访记录' }).click()
  await screen.getByRole('button', { name: '完成' }).click()
  await shows('您好')
  await shows('销售订单')

  window().localStorage.clear()
  await restart()
  await signIn(manager, '杭州云杉机电有限公司')
  await shows('您好')
  await shows('销售订单')
  expect(text()).not.toContain('拜访记录')
})
