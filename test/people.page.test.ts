import { expect, test } from 'vitest'
import { openClient, prepareReply } from './client.ts'

test('people, units and roles are chosen, found again and taken back; the whole company means everybody', async () => {
  const { screen, shows } = await openClient('views/demos/Demo')
  const search = screen.getByRole('searchbox')
  const button = (name: string) => screen.getByRole('button', { name })
  const tick = (name: string) => screen.getByRole('checkbox', { name }).click()

  await button('选择对象').click()
  await tick('周建明')
  await search.fill('林晓')
  await tick('林晓雯')
  await tick('全公司')
  await button('选择部门').click()
  await tick('财务部')
  await button('完成').click()
  await shows('林晓雯、周建明、财务部、全公司，共25人')

  await button('选择对象').click()
  await tick('全公司')
  await expect.element(screen.getByRole('checkbox', { name: '周建明' })).toBeChecked()
  await tick('周建明')
  await button('完成').click()
  await shows('林晓雯、财务部')

  await button('选择一人').click()
  await button('王若琳').click()
  await shows('王若琳')
})

test('who was chosen from a list that did not arrive is not lost', async () => {
  const { screen, shows, window } = await openClient('views/universal/detail/_detail/universal-at?ticked=030-100100007')
  await prepareReply({ path: '/gw/user/bizunit-tree', reply: { error_code: 1, error_msg: '服务器忙' } })
  await shows('服务器忙')
  await screen.getByRole('button', { name: '完成' }).click()
  await shows('完成（1）')
  expect(window().location.hash).toContain('universal-at')
})
