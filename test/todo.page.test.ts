import { expect, test } from 'vitest'
import { clerk, openClient, prepareReply } from './client.ts'

const todos = 'views/agencyCenter/index'

test('two visits are decided at once; ticks survive the next page and a refusal', async () => {
  const { screen, shows, text, window } = await openClient(todos)
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const ticked = () => window().document.querySelectorAll('.record-list .base-check:checked').length
  await screen.getByRole('button', { name: '拜访记录' }).click()
  await shows('共23笔记录')
  await button('批量操作').click()
  const cards = () => [...window().document.querySelectorAll<HTMLElement>('.record-card')]
  const titles = cards().slice(0, 2).map(card => card.querySelector('strong')!.textContent)
  for (const card of cards().slice(0, 2)) card.click()
  window().document.querySelector('.record-list .pull-list__scroller')!.scrollTop = 9000
  await shows('没有更多了')
  await shows('选中2项')
  window().document.querySelector('.record-list .pull-list__scroller')!.scrollTop = 0
  await expect.poll(ticked).toBe(2)

  await button('同意').click()
  await screen.getByRole('textbox', { name: '评论内容' }).fill('做得好')
  await prepareReply({ path: '/gw/auditFlow/BatchAudit', reply: { error_code: 1, error_msg: '其中一条已撤回' } })
  await button('审批').last().click()
  await shows('其中一条已撤回')
  await expect.element(screen.getByRole('textbox', { name: '评论内容' })).toHaveValue('做得好')
  expect(ticked()).toBe(2)
  await button('审批').last().click()
  await shows('共21笔记录')
  await shows('当下共21个待办事项')
  for (const title of titles) expect(text()).not.toContain(title)
  expect(ticked()).toBe(0)
  await button('我已审批').click()
  await shows(titles[0]!)
})

test('a to-do list that did not come is no empty one, and rows stay when it is asked again in vain', async () => {
  const menu = '/gw/toDoCenter/getToDoCenterMenus'
  const { screen, shows, text, window } = await openClient('views/my/my')
  await shows('我的')
  await prepareReply({ path: menu, status: 500 })
  window().location.hash = `#/${todos}`
  await shows('没有加载成功')
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('待我审批')
  await shows('没有加载成功')
  expect(text()).not.toContain('暂无')
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('共18笔记录')
})

test('the tab keeps its own filter, and leaves the list of all records as it is', async () => {
  const { screen, shows, text, window } = await openClient(todos, { user: clerk })
  await screen.getByRole('button', { name: '自定义待办' }).click()
  const found = () => Number(/共(\d+)笔记录/.exec(text())?.[1])
  await expect.poll(found).toBeGreaterThan(0)
  const all = found()
  await screen.getByRole('searchbox').fill('科技')
  await expect.poll(found).toBeLessThan(all)
  const some = found()
  window().location.hash = '#/views/universal/home/universal-home?entity=Account&entityName=客户'
  await shows('我负责的')
  await expect.element(screen.getByRole('searchbox')).toHaveValue('')
  window().history.back()
  await shows(`共${some}笔记录`)
  await expect.element(screen.getByRole('searchbox')).toHaveValue('科技')
})

test('a rule runs on three customers, and a field of three others is changed', async () => {
  const { screen, shows, text, window } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  const tickThree = () => [...window().document.querySelectorAll<HTMLElement>('.record-card')].slice(0, 3).forEach(card => card.click())
  await button('自定义待办').click()
  await button('批量操作').click()
  await expect.poll(() => window().document.querySelectorAll('.record-card .base-check').length).toBeGreaterThan(2)
  const count = () => Number(/当下共(\d+)个/.exec(text())![1])
  const before = count()
  tickThree()
  await button('已回访').click()
  await button('确定').click()
  await shows(`共${before - 3}笔记录`)
  await expect.poll(count).toBe(before - 3)
  expect(text()).not.toContain('选中')

  tickThree()
  await button('批量修改字段').click()
  await button('修改跟进阶段').click()
  await button('确定').click()
  await shows('请填写修改内容')
  await screen.getByText('请填写', { exact: true }).click()
  await screen.getByText('已流失').last().click()
  await button('确认').click()
  await button('确定').click()
  await button('确定').last().click()
  await expect.poll(() => text().split('已流失').length).toBe(4)
})

test('the user chooses what the filter offers, and finds it there', async () => {
  const { screen, shows, text } = await openClient(todos, { user: clerk })
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('自定义待办').click()
  await button('筛选').click()
  await shows('跟进阶段')
  await button('设置').click()
  await button('移除跟进阶段').click()
  await button('客户简称').click()
  await button('保存').click()
  await shows('重置')
  await expect.element(screen.getByRole('textbox', { name: '客户简称' })).toBeVisible()
  const drawer = () => text().slice(text().indexOf('筛选'))
  expect(drawer()).not.toContain('初步接触\n需求确认')
})
