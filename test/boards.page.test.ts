/*
 * Checks the boards of figures and charts on the home page and in the conference centre: what a
 * figure opens, when it is counted again, and what it is counted for. The tests read the figures
 * from the text of the page by regular expressions, where -- stands for a figure that did not
 * come, and look into the window's resource timings to see which requests were made. Replies are
 * prepared just before the step that asks for them, since otherwise an earlier request could use
 * them up.
 */
import { expect, test } from 'vitest'
import { openClient, prepareReply, turnToTomorrow } from './client.ts'

const executeNumber = '/gw/analysis/GetNumberAnalysisExecute'

/** Rests a finger on a point of a chart, given as shares of its width and height. */
function rest(window: Window, chart: Element, [x, y]: [number, number]) {
  const { left, top, width, height } = chart.getBoundingClientRect()
  // The event wants pixels: in a chart that starts at 10 and is 300 wide, a share of 0.72 lies at
  // 10 + 216 = 226.
  const place = { clientX: left + width * x, clientY: top + height * y }
  chart.dispatchEvent(new (window as typeof globalThis & Window).PointerEvent('pointerdown', { ...place, bubbles: true }))
}

test('a figure and a point of a chart open the records that they count, and no later list keeps that filter', async () => {
  const { screen, shows, text, window } = await openClient()
  await shows('本月回款')
  // The name of the figure is there before its number, so the number must be waited for before it
  // is read.
  await expect.poll(text).toMatch(/本月回款\s+[\d,.]+/)
  const figure = /本月回款\s+([\d,.]+)/.exec(text())![1]!
  await screen.getByRole('button', { name: '本月回款' }).click()
  await shows(`回款金额:${figure}`)
  window().history.back()

  const columns = screen.getByRole('img', { name: /^\d{4}-\d{2} / }).first()
  await expect.poll(() => columns.element().querySelector('svg')).toBeTruthy()
  // The label lists the columns, separated by a Chinese comma. From "a 100，b 250，c 90" the last
  // but one is "b 250", and its second word gives 250. The list that opens writes thousands with a
  // comma, hence toLocaleString below.
  const lastMonth = Number(columns.element().getAttribute('aria-label')!.split('，').at(-2)!.split(' ')[1])
  columns.element().scrollIntoView({ block: 'center' })
  await prepareReply({ path: '/gw/analysis/getAnalysisFilters', reply: { error_code: 0, data: null } })
  // At 72 percent of the width lies the last but one column, the same whose amount was read from
  // the label. The first touch gets no filter and must open nothing; the second, at the same
  // point, must work again.
  rest(window(), columns.element(), [0.72, 0.8])
  await shows('没有找到对应的记录')
  rest(window(), columns.element(), [0.72, 0.8])
  await shows(`订单金额:${lastMonth.toLocaleString('en')}`)
  window().history.back()

  await screen.getByRole('button', { name: '应用' }).click()
  await screen.getByRole('button', { name: '销售订单' }).click()
  // The count of the whole list. A filter left over from the chart would make it smaller.
  await shows('共420笔记录')
})

test.each(['in sight', 'under another page'])('a home page that is %s at midnight has the figures of the new day', async where => {
  const { screen, shows, text, window, goBack } = await openClient()
  await expect.poll(text).toMatch(/生产中订单\s+\d/)
  if (where !== 'in sight') {
    await screen.getByRole('button', { name: /^消息/ }).click()
    await shows('工作提醒')
  }
  // Prepared after the old figures have arrived, so 7654 can come only from requests made after
  // the day has changed.
  await prepareReply({ path: executeNumber, times: 4, reply: { data: { result: '7654' } } })
  turnToTomorrow(window())
  if (where !== 'in sight') await goBack()
  await expect.poll(text).toMatch(/生产中订单\s+7,?654/)
})

test('a board about one record asks for that record only, and for nothing while it knows none', async () => {
  const { screen, shows, text, window } = await openClient()
  const choose = async (board: string) => {
    await screen.getByRole('button', { name: '切换看板' }).click()
    await screen.getByRole('button', { name: board }).click()
  }
  // The browser keeps these entries for the window, so requests can be counted without touching
  // the client's code. The & at the end keeps out ids that merely begin with invited.
  const asked = () => window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('analysisId=invited&'))
  await shows('本月订单金额')
  // The board's own data fails to load, so the page does not know which record the board is about.
  // Asking without one would count all records, and so it must show -- and send nothing.
  await prepareReply({ path: '/gw/homeDataBoard/getHomeDataBoardById', status: 500 })
  await choose('课程邀约')
  await expect.poll(text).toMatch(/邀约人数\s+--/)
  expect(text()).toContain('暂无数据...')
  expect(asked()).toEqual([])

  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(text).toMatch(/邀约人数\s+17/)
  await screen.getByRole('button', { name: '项目课程' }).click()
  await screen.getByText('设备预防性维护').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.poll(text).toMatch(/邀约人数\s+1[12]/)
  await choose('主页')
  await expect.poll(text).toMatch(/本月订单金额\s+\d/)
})

test('a home board about one record never counts the whole company: the phone knows the board, or waits for it', async () => {
  const { screen, shows, text, window, restart } = await openClient('views/my/my')
  await shows('退出登录')
  const path = '/gw/homeDataBoard/listHomeDataBoard'
  const list = { data: [{ homeDataBoardId: 'courses', homeDataBoardName: '课程邀约', type: 'analysisModuleRecord' }] }
  // The design of the board travels as JSON text inside the JSON reply, which is why it is turned
  // into a string below.
  const module_list_data = { courses: [{ cid: 'dataPlate', name: '邀约人数', dataPlate: [{ id: 'invited', name: '邀约人数' }] }] }
  const designed = { data: { userConfigurationInfo: { configurationJson: JSON.stringify({ module_list_data }) } } }
  await prepareReply({ path: '/gw/panel/homedataboard', times: 9, reply: designed })
  const countsOne = async () => {
    await expect.poll(text).toMatch(/邀约人数\s+17/)
    const asked = window().performance.getEntriesByType('resource').filter(({ name }) => name.includes(executeNumber))
    // A request without systemParam would count the whole company. The check covers all requests
    // for figures so far, so even one whose number was replaced at once on the screen is found.
    expect(asked.filter(({ name }) => !name.includes('systemParam'))).toEqual([])
    expect(text()).not.toContain('自定义组件')
  }
  await prepareReply({ path, reply: list })
  await screen.getByRole('button', { name: '首页' }).click()
  await countsOne()
  // After the restart the list of boards cannot be read, and the phone must rely on what it stored
  // the first time.
  await prepareReply({ path, status: 500 })
  await restart()
  await countsOne()

  // Now the phone has no memory of the board either. The first request for the list fails and the
  // page has to wait, until the reload gets the second reply.
  window().localStorage.removeItem('panel_list')
  await prepareReply({ path, status: 500 })
  await prepareReply({ path, reply: list })
  await restart()
  await screen.getByRole('button', { name: '重新加载' }).click()
  await countsOne()
})

test('a failed figure leaves the others alone, and comes when it is asked for again', async () => {
  const { screen, shows, text } = await openClient('views/my/my')
  await shows('退出登录')
  await prepareReply({ path: executeNumber, status: 500 })
  await screen.getByRole('button', { name: '首页' }).click()
  // They are asked for at once: any of them may arrive first, and fail.
  const figures = () => [...text().matchAll(/(?:本月订单金额|本月回款|本月新增客户|生产中订单)\s+(--|\d)/g)]
    .map(([, start]) => start === '--' ? 'failed' : 'shown').sort()
  // Sorting makes the order of arrival irrelevant: whichever figure fails, the result is one
  // failed and three shown.
  await expect.poll(figures).toEqual(['failed', 'shown', 'shown', 'shown'])
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(figures).toEqual(['shown', 'shown', 'shown', 'shown'])
  expect(text()).not.toContain('重新加载')
})

test('the conference centre has cards of its own, which the user chooses', async () => {
  const { screen, shows, text, window } = await openClient('views/my/my')
  await shows('退出登录')
  await prepareReply({ path: '/gw/homeDataBoard/listHomeDataBoard', status: 500 })
  window().location.hash = '#/views/conferenceCenter/conference-center-default'
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('暂无模板数据...')
  await screen.getByRole('button', { name: '自定义组件' }).click()
  await screen.getByRole('button', { name: '新增组件' }).click()
  await screen.getByRole('button', { name: '客户级别分布' }).click()
  // This closes the choice of components; the selection must still be there when it is saved.
  window().history.back()
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('客户级别分布')
  expect(text()).not.toContain('暂无模板数据')
  await screen.getByRole('button', { name: '返回' }).click()
  await screen.getByRole('button', { name: '首页' }).click()
  await shows('本月订单金额')
})
