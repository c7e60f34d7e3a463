import { expect, test } from 'vitest'
import { clerk, openClient } from './client.ts'

test('a browser without the functions of later years signs in, lists records and opens a form', async () => {
  const { signIn, screen, shows, window } = await openClient('', { user: null, older: true })
  await signIn(clerk)
  await shows('待办')
  window().location.hash = '#/views/universal/home/universal-home?entity=SalesOrder&entityName=销售订单'
  await shows('订单编号')
  await screen.getByRole('button', { name: '新增' }).click()
  await expect.element(screen.getByRole('button', { name: '保存' })).toBeVisible()
  await shows('订单明细')
})
