/*
 * Drives the choosing of people and units in a real browser page, then uses such choices to share
 * and assign sales orders. openClient opens the app on a page and hands back its screen, its
 * window and helpers; a test changes the location hash to get to other pages. Answers are
 * prepared, held or lost by address before the press that asks for them. What a page claims is
 * then compared with the records that the server returns.
 */
import { expect, test } from 'vitest'
import { isAsked, loseAnswer, openClient, prepareReply, releaseReply } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

test('people, units and roles are chosen, found again and taken back; the whole company means everybody', async () => {
  const { screen, shows } = await openClient('views/demos/Demo')
  const search = screen.getByRole('searchbox')
  const button = (name: string) => screen.getByRole('button', { name })
  const tick = (name: string) => screen.getByRole('checkbox', { name }).click()

  await button('选择对象').click()
  await tick('周建明')
  // The search text stays in its field for the next step, so the whole company has to be reachable
  // while the list is narrowed to one name.
  await search.fill('林晓')
  await tick('林晓雯')
  await tick('全公司')
  await button('选择部门').click()
  await tick('财务部')
  await button('完成').click()
  // The order of the summary is not the order of the ticks: people, then the unit, then the
  // company. The sum counts heads, so 25 for everybody includes those who were also ticked singly.
  await shows('林晓雯、周建明、财务部、全公司，共25人')

  await button('选择对象').click()
  // A tick is a toggle, so this second one takes the company back. The people who were ticked
  // beside it must still be ticked afterwards, which the next step checks before it unticks one of
  // them.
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
  const { screen, shows, window } = await openClient('views/my/my')
  await shows('退出登录')
  // Has to stand before the address changes, because the page asks for the units as it opens.
  await prepareReply({ path: '/gw/user/bizunit-tree', reply: { error_code: 1, error_msg: '服务器忙' } })
  window().location.hash = '#/views/universal/detail/_detail/universal-at?ticked=030-100100007'
  await shows('服务器忙')
  await screen.getByRole('button', { name: '完成' }).click()
  // The id from the address counts although no list could give it a name, and the page stays open
  // instead of handing on an empty choice.
  await shows('完成（1）')
  expect(window().location.hash).toContain('universal-at')
})

test('what is shared or assigned is the record that the address names; a refused answer keeps the choice', async () => {
  const { screen, shows, window, settles } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'owningUser', 1, [])
  const [order = '', other = ''] = data.data.map(({ id }) => id)
  const goTo = (page: string, query: string) => void (window().location.hash = `#/views/universal/detail/${page}?entity=SalesOrder&${query}`)
  const record = async (id: string) => (await req_genericEntityGetEntityData('SalesOrder', id)).data
  const ownerOf = async (id: string) => (await record(id)).entityMessage.find(({ fieldName }) => fieldName === 'owningUser')?.label
  const button = (name: string) => screen.getByRole('button', { name, exact: true })

  // Both orders are opened, the other one last. A share that went by the record seen last would
  // therefore reach the wrong one, although the address names the first.
  goTo('universal-detail', `entityId=${order}&name=销售订单`)
  goTo('universal-detail', `entityId=${other}&name=销售订单`)
  goTo('universal-assignment-share', `id=share&ids=${order}`)
  await button('共享给 请选择').click()
  const colleague = screen.getByRole('checkbox', { name: '冯志强' })
  await settles(colleague)
  // The chosen colleague appears above or below as a removable entry; the row under the finger
  // must not move by that, or a second tap would hit somebody else.
  const place = () => colleague.element().getBoundingClientRect().top
  const before = place()
  await colleague.click()
  await expect.element(button('移除冯志强')).toBeVisible()
  expect(place()).toBe(before)
  await button('销售中心').click()
  await screen.getByRole('checkbox', { name: '周建明' }).click()
  await button('确定（2）').click()
  await button('共享').click()
  await shows('共享成功')
  expect((await record(order)).sharedUsers).toHaveLength(2)
  expect((await record(other)).sharedUsers ?? []).toHaveLength(0)

  goTo('universal-assignment-share', `id=assignment&ids=${order}`)
  await button('分配').click()
  await shows('请选择分配')
  await button('分配给 请选择').click()
  await screen.getByRole('searchbox').last().fill('单')
  await button('单晓红 13800000022').click()
  const path = '/gw/assignAndShare/assign'
  // With held, the answer waits for releaseReply, so the page can be looked at while the
  // assignment is on its way.
  await prepareReply({ path, held: true, reply: { error_code: 1, error_msg: '服务器忙' } })
  await button('分配').click()
  await isAsked(path)
  // The record would go to this colleague, whoever is chosen now.
  expect(screen.getByText('分配给').first().element().closest('[inert]')).not.toBeNull()
  await releaseReply(path)
  await shows('服务器忙')
  // Now the answer gets lost instead of being a refusal, so the page can claim neither success nor
  // failure. The colleague is not chosen again before the last press: the choice has to outlive
  // both troubles.
  loseAnswer(window(), path)
  await button('分配').click()
  await shows('操作可能已经生效')
  await button('确认').click()
  await button('分配').click()
  await shows('分配成功')
  expect(await ownerOf(order)).toBe('单晓红')
  expect(await ownerOf(other)).not.toBe('单晓红')

  // Meant for the detail page that going back opens; its refusal has to lead on to the home page
  // rather than leave an empty record.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { error_code: 1, error_msg: '无权查看该记录' } })
  // The browser is back only a moment after the page has left.
  await expect.poll(() => window().location.hash).not.toContain('assignment-share')
  window().history.back()
  await shows('无权查看该记录')
  await button('确认').click()
  await shows('应用')
})
