/*
 * Drives the page of a single record as a user does, through hash changes, clicks and the history,
 * and checks what can then be read or where it stands in the window. Most tests begin with
 * openOrders, which takes ids and numbers from the order query, so that texts can be awaited that
 * belong to a certain record. Prepared replies are set up before the step that sends the request,
 * and held ones are released later. Changes by colleagues are made by calling the services
 * directly, past the page, so the page has to find out about them by itself.
 */
import { expect, test } from 'vitest'
import { isAsked, openClient, prepareReply, releaseReply, teaShop, turnToTomorrow } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_add, req_detelt, req_universalEntityUpdate } from '@/services/universal/records.ts'

/** The client with the newest orders, and a way to open one as another page would. */
async function openOrders() {
  const client = await openClient('views/home/index')
  await client.shows('应用')
  const { data } = await req_advReferenceList('SalesOrder', 'c__NOM', 1, [])
  // The number becomes a string because the tests look for it as text on the page.
  const orders = data.data.map(({ id, c__NOM }) => ({ id, number: String(c__NOM) }))
  // Setting the hash returns at once and adds an entry to the history. Callers therefore wait for
  // a text of the new page next, and can leave it with history.back().
  const goTo = (id: string) =>
    void (client.window().location.hash = `#/views/universal/detail/universal-detail?entity=SalesOrder&entityId=${id}&name=销售订单`)
  return { ...client, orders, goTo }
}

test('an order shows its sections, amounts, lines and what is written on them', async () => {
  const { screen, shows, window, orders, goTo } = await openOrders()
  goTo(orders[0]!.id)
  await shows('175,674.00')
  await expect.element(screen.getByRole('main', { name: '销售订单' })).toBeVisible()
  // The search is confined to the navigation, so a button of the same name in the page body cannot
  // match.
  const anchor = (name: string) => screen.getByRole('navigation').getByRole('button', { name })

  await screen.getByRole('button', { name: '页内导航' }).click()
  // Steps that come late are the last block, not the first one.
  await expect.element(screen.getByRole('navigation').filter({ hasText: '编号' }).getByRole('button').first()).toHaveAttribute('aria-current')
  // Scrolling by script, without a click, shows that the mark follows the position; the click
  // further down tries the opposite way, from the mark to the position.
  window().document.querySelector('.record-lines')!.scrollIntoView()
  await expect.element(anchor('明细')).toHaveAttribute('aria-current')
  await anchor('编号').click()
  // Polled, since scrolling may take a while. The block counts as reached once its upper edge is
  // less than 160 pixels below the top of the window.
  await expect.poll(() => window().document.querySelector('[data-anchor=编号]')!.getBoundingClientRect().top).toBeLessThan(160)

  // Counting starts at zero, so nth(1) is the second line, the one whose details are titled 明细2.
  await screen.getByRole('article').nth(1).click()
  await shows('销售订单明细2')
})

// Three places have to format amounts alike, with a comma for thousands and two decimals:
// 175,674.00 style in the order, 3,082.00 in the table of payments, and 255,600.00 behind a
// currency sign in the application.
test('amounts read the same in an order, in the table of its payments and in the applications for it', async () => {
  const { screen, shows, orders, goTo } = await openOrders()
  goTo(orders[0]!.id)
  await screen.getByRole('button', { name: '回款记录' }).click()
  await shows('3,082.00')
  await screen.getByRole('button', { name: '审批' }).first().click()
  await screen.getByText('合同申请').first().click()
  await shows('预定金额：￥255,600.00')
})

test('a record stands still when its steps and progress come late, and keeps their room the next time', async () => {
  const { text, shows, window, orders, goTo } = await openOrders()
  const late = ['/gw/workFlow/GetStep', '/gw/progressAxis/GetProgress']
  // A block that is not on the page yields 0 instead of an error. A result of 0 can therefore mean
  // a missing block as well as one at the very top.
  const placeOf = (anchor: string) => window().document.querySelector(`[data-anchor=${anchor}]`)?.getBoundingClientRect().top ?? 0

  for (const [index, { id, number }] of orders.slice(0, 2).entries()) {
    // Both replies must be held before the page opens, or they could arrive before the first
    // measurement.
    for (const path of late) await prepareReply({ path, held: true })
    goTo(id)
    await shows(number)
    await shows('订单金额')
    // Measured while steps and progress are still outstanding; the check that 登记回款 is absent
    // proves that they are.
    const place = placeOf('详情')
    expect(text()).not.toContain('登记回款')
    for (const path of late) await releaseReply(path)
    await shows('登记回款')
    await expect.poll(() => window().document.querySelectorAll('.progress-axis li').length).toBe(1)
    // Compared without polling, after both late parts are on the page: the block may not have
    // moved by a single pixel.
    expect(placeOf('详情')).toBe(place)
    // In the first round (index 0) the late block must not lie above the details, as it would have
    // pushed them down. In the second round (index 1) its room was kept from the start, so it may
    // stand above them, and the expected value turns to true.
    expect(placeOf('日志轴') < place).toBe(index > 0)
    window().history.back()
    // The next round waits until this order has left the page, so that its texts cannot satisfy
    // the checks meant for the following order.
    await expect.poll(text).not.toContain(number)
  }
})

test('a record that did not come is asked for again, one that is gone leads back', async () => {
  const { screen, shows, text, orders, goTo } = await openOrders()
  // Set up before the page opens, so that the request for the record fails and the button for
  // loading again appears. The click then sends a request that succeeds.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', status: 500 })
  goTo(orders[0]!.id)
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows(orders[0]!.number)

  // An id that belongs to no order. Confirming the message has to lead back to the order opened
  // before, whose number is awaited at the end.
  goTo('005-100199999')
  await shows('销售订单不存在或已被删除')
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.poll(text).toContain(orders[0]!.number)
})

test('who changes a record that a colleague has deleted reads so in the form, and on its page', async () => {
  const { screen, shows, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('Contact', 'contactName', 1, [])
  const { id, contactName } = data.data[0]!
  window().location.hash = `#/views/universal/detail/universal-detail?entity=Contact&entityId=${id}&name=联系人`
  await shows(String(contactName))
  // The form is opened on top of the record page, so going back later lands on a page that was
  // loaded while the contact still existed.
  window().location.hash = `#/views/universal/detail/universal-control?entity=Contact&entityId=${id}&name=联系人`
  await screen.getByRole('textbox', { name: '微信' }).fill('wx1')
  // Deleted past the client while the form holds unsaved input; only saving brings the loss to
  // light.
  await req_detelt('Contact', id)
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('联系人不存在或已被删除')
  await goBack()
  await screen.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  // The message has been seen in the form already. Here it is looked for inside a dialog, after
  // going back, so the text in the form cannot pass for it.
  await expect.element(screen.getByRole('dialog').getByText('联系人不存在或已被删除')).toBeVisible()
})

test('records that lie open on one another stay what they are', async () => {
  const { screen, shows, window, orders: [first, second], goTo } = await openOrders()
  // Both orders get their file before either is opened, and the two names differ in the first
  // character only. Mixing up the pages would show at once.
  await req_universalEntityUpdate('SalesOrder', first!.id, { c__fujian: 'document/甲方合同.pdf' })
  await req_universalEntityUpdate('SalesOrder', second!.id, { c__fujian: 'document/乙方合同.pdf' })
  goTo(first!.id)
  await shows('甲方合同.pdf')
  goTo(second!.id)
  await shows('乙方合同.pdf')
  window().history.back()
  await shows(first!.number)

  // A further window would slow all that follows down.
  window().open = () => null
  // The name matches in part and would fit both files. That the dialog names 甲方合同.pdf proves that
  // the button belongs to the first order, although the second was opened after it.
  await screen.getByRole('button', { name: '合同.pdf' }).click()
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('甲方合同.pdf')
  await screen.getByRole('button', { name: '取消' }).click()

  // From the order to its customer, and from there to another customer: two records of one kind
  // lie on one another, and going back must bring out the lower one unchanged.
  await screen.getByRole('button', { name: '杭州远科新能源有限公司' }).click()
  await screen.getByRole('button', { name: '佛山远科集团有限公司' }).click()
  // Returns the expectation without a matcher, so each use adds its own and has to await it.
  const name = (text: string) => expect.element(screen.getByRole('heading', { name: text }))
  await name('佛山远科集团有限公司').toBeVisible()
  window().history.back()
  await name('杭州远科新能源有限公司').toBeVisible()

  // Who renames the customer finds the new name in its order, too.
  await screen.getByRole('button', { name: '更多操作' }).click()
  await screen.getByRole('button', { name: '编辑' }).click()
  await screen.getByRole('textbox', { name: '客户名称' }).fill('杭州远科控股有限公司')
  await screen.getByRole('button', { name: '保存' }).click()
  await name('杭州远科控股有限公司').toBeVisible()
  // Back from the customer to the order, which was loaded under the old name and must show the new
  // one without being opened afresh.
  window().history.back()
  await name(first!.number).toBeVisible()
  await expect.element(screen.getByRole('button', { name: '杭州远科控股有限公司' })).toBeVisible()
})

test('the payments of an order come page by page, whatever was opened above them; one is deleted, another one begun', async () => {
  const { screen, shows, text, window, orders: [first, second], goTo } = await openOrders()
  const openPayments = () => screen.getByRole('navigation').getByRole('button', { name: '回款记录' }).click()
  // Payment numbers derive from the order number: an order XS7 would have the payment HK7-20. Only
  // the first XS is replaced.
  const payment = (week: string) => `${first!.number.replace('XS', 'HK')}-${week}`
  // Bringing the last row into view is what makes the table ask for its next page.
  const scrollOn = () => window().document.querySelector('.record-related [role=row]:last-child')!.scrollIntoView()
  goTo(first!.id)
  await openPayments()
  await shows(payment('20'))
  goTo(second!.id)
  await shows(second!.number)
  await openPayments()
  // The second order has no payments. Its empty tab must not touch the 57 records of the first
  // order, which are awaited after going back.
  await shows('暂无相关数据')
  window().history.back()
  await shows('共57笔记录')

  // Prepared after the first page has come, so the failure hits the next page that scrolling asks
  // for.
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  scrollOn()
  await screen.getByRole('button', { name: '加载失败，点击重试' }).click()
  // The rows read before the failure must still be there while the missing page is asked for
  // again.
  expect(text()).toContain(payment('20'))
  await shows(payment('01'))

  turnToTomorrow(window())
  await screen.getByRole('cell', { name: payment('01') }).click()
  await screen.getByRole('button', { name: '更多操作' }).click()
  await screen.getByRole('button', { name: '删除' }).click()
  await shows('确定删除吗')
  // The first click on 删除 chose the menu entry, this one answers the question.
  await screen.getByRole('button', { name: '删除' }).click()
  // One of 57 is gone, so both the table and the navigation have to say 56.
  await shows('共56笔记录')
  await expect.element(screen.getByRole('navigation')).toHaveTextContent('回款记录56')
  // The tab stays where it was.
  await expect.element(screen.getByRole('cell', { name: payment('02') })).toBeInViewport()
  // Added past the page while the table is scrolled down; going back to the top is what has to
  // bring it in. The amount is sent as 710 and shown as 710.00.
  await req_add('ReturnMoneyRecord', { orderId: first!.id, actualAmount: '710' })
  await screen.getByRole('button', { name: '回到顶部' }).click()
  await shows('710.00')

  await screen.getByRole('button', { name: '新增' }).click()
  await screen.getByRole('button', { name: '快速录入' }).click()
  await shows('新建回款记录')
  // The new payment has to know its order already, so the user need not choose it.
  await expect.element(screen.getByRole('textbox', { name: '销售订单' })).toHaveValue(first!.number)
})

test('a tab shows and counts what colleagues have added since its record was opened', async () => {
  const { screen, shows, text, window, orders: [first, second], goTo } = await openOrders()
  const tabs = screen.getByRole('navigation')
  // Writes directly through the service, as a colleague would, so the open page gets no word of
  // it.
  const pay = (actualAmount: string) => req_add('ReturnMoneyRecord', { orderId: second!.id, actualAmount })
  goTo(second!.id)
  await shows(second!.number)
  // The first request of the tab fails, so the tab begins with an error and an empty result. Later
  // additions have to show up even after such a start.
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  await tabs.getByRole('button', { name: '回款记录' }).click()
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('暂无相关数据')

  goTo(first!.id)
  await shows(first!.number)
  // Added while the second order lies beneath the first one. Going back must refresh both the rows
  // and the count in the navigation.
  await pay('710')
  window().history.back()
  await shows('710.00')
  await expect.element(tabs).toHaveTextContent('回款记录1')

  await tabs.getByRole('button', { name: '基本信息' }).click()
  await pay('720')
  // Nothing is reloaded while another tab is in front; the return to the tab brings the new row.
  expect(text()).not.toContain('720.00')
  await tabs.getByRole('button', { name: '回款记录' }).click()
  await shows('720.00')
  await expect.element(tabs).toHaveTextContent('回款记录2')

  await pay('730')
  turnToTomorrow(window())
  await shows('730.00')
  await expect.element(tabs).toHaveTextContent('回款记录3')

  await screen.getByRole('cell', { name: '730.00' }).click()
  // The payment's page must have taken over the address first. Going back too early would leave
  // the order instead of the payment.
  await expect.poll(() => window().location.hash).toContain('ReturnMoneyRecord')
  await pay('740')
  turnToTomorrow(window())
  window().history.back()
  await shows('740.00')
})

test('a payment counts at once in the tab from which its order was opened', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index', { company: teaShop })
  await shows('应用')
  const { data: { data: [order] } } = await req_advReferenceList('SalesOrder', 'accountId', 1, [])
  const tab = (name: string) => screen.getByRole('navigation').getByRole('button', { name })
  window().location.hash = '#/views/universal/home/universal-home?entity=Account&entityName=客户'
  // The text shown for the customer of the order serves as the search term, so the test needs no
  // fixed name.
  await screen.getByRole('searchbox').fill(String(order!.accountId))
  await screen.getByRole('strong').getByText(String(order!.accountId)).click()
  await tab('销售订单').click()
  // The amount before the new payment. With the 100.00 entered below, 3,590.00 has to become
  // 3,690.00.
  await shows('已回款:3,590.00')
  await screen.getByRole('row').nth(1).click()
  await tab('回款记录').click()
  await screen.getByRole('button', { name: '新增' }).click()
  await screen.getByRole('button', { name: '快速录入' }).click()
  await screen.getByRole('textbox', { name: '回款金额' }).fill('100')
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('回款单号')
  // Two pages are left one after the other: first the saved payment, which uncovers the order with
  // its new row, then the order, which uncovers the customer's tab.
  await goBack()
  await shows('回款金额:100.00')
  // What did not come is asked for again when the user comes back the next time.
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 502 })
  await goBack()
  // Makes sure that the failing reply was used up by the tab. Otherwise a later request would meet
  // it, and the test would say nothing about asking again.
  await isAsked('/gw/entity/adv-queryZn')
  await screen.getByRole('row').nth(1).click()
  await shows('基本信息')
  await goBack()
  await shows('已回款:3,690.00')
  // The line break ties the two amounts together: 100.00 has to follow directly on 5,360.00 in the
  // text of the page.
  expect(text()).toContain('5,360.00\n100.00')
})

test('a guarded tab shows its records to who knows the password, others stay where they were', async () => {
  const { screen, shows, text, orders: [order], goTo } = await openOrders()
  const tab = (name: string) => screen.getByRole('navigation').getByRole('button', { name })
  goTo(order!.id)
  await shows(order!.number)
  // Some servers answer codes and ids in place of names.
  const post = { id: '008-1', systemTypeCode: '2', createdBy: '027-100100001', content: '约好下周签合同' }
  // One record comes with a total of 12, so the count on the page must be taken from totalData and
  // not from the number of rows. Code 2 has to read 拜访, and the id in createdBy has to read as a
  // name.
  await prepareReply({ path: '/gw/entity/adv-queryZn', reply: { error_code: 0, data: { data: [post], totalData: [{ totalCount: 12 }] } } })
  await tab('跟进').click()
  await shows('拜访')
  await shows('陈思远')
  await shows('共12笔记录')
  await tab('订单利润').click()
  await screen.getByRole('button', { name: '取消' }).click()
  // After cancelling, the mark is still on the tab from which the user came.
  await expect.element(tab('跟进')).toHaveAttribute('aria-current')

  await tab('订单利润').click()
  await screen.getByRole('textbox', { name: '请输入二级密码' }).fill('Tiv-second-1')
  // Typing the password alone must reveal nothing; only the confirmation does.
  expect(text()).not.toContain('毛利')
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('毛利')
  // Leaving the guarded tab and coming back shows its records without the password being typed a
  // second time.
  await tab('基本信息').click()
  await tab('订单利润').click()
  await shows('毛利')
})

test('a company that prints only on sheets finds its template, and gets a file with the name of the record', async () => {
  const { screen, shows, orders: [order], goTo } = await openOrders()
  // No word templates at all, null and not an empty object, and one for sheets: the menu has to
  // offer that one. The slash in its name cannot stay in a file name and becomes an underscore.
  const printRule = { templateSize: 1, wordTemplates: null, excelTemplates: { 'excel-1': { name: '发货/验收单' } } }
  await prepareReply({ path: '/gw/rule/getBtn', reply: { data: { printRule } } })
  goTo(order!.id)
  await screen.getByRole('button', { name: '更多功能' }).click()
  await screen.getByRole('button', { name: '打印报表' }).click()
  await screen.getByRole('button', { name: '发货/验收单' }).click()
  await shows(`已保存到下载文件夹：发货_验收单 ${order!.number}.xlsx`)
})

test('a tab that names no field leads to no records, not to all of them', async () => {
  const { screen, shows, orders: [order], goTo } = await openOrders()
  // The entry for contacts carries no field that would tie them to the order. Without a condition
  // the query would fit every contact, so the tab has to stay empty.
  const ReadMenu = [{ menuName: 'Information', name: '基本信息' }, { menuName: 'Contact', name: '联系人' }]
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data: { entityMessage: [{ fieldName: 'c__NOM' }], ReadMenu } } })
  goTo(order!.id)
  await screen.getByRole('button', { name: '联系人' }).click()
  await shows('暂无相关数据')
  // The reply lists 基本信息 itself, and the page must show it as one button, not two.
  expect(screen.getByRole('button', { name: '基本信息' }).elements()).toHaveLength(1)
})

test('the entries of a voucher are those that were saved last', async () => {
  const { screen, shows, text } = await openClient('views/universal/detail/universal-detail?entity=e__kjpz&entityId=230-100100040&name=会计凭证')
  await shows('1002 银行存款')
  await screen.getByRole('button', { name: '更多操作' }).click()
  await screen.getByRole('button', { name: '编辑' }).click()
  await screen.getByRole('button', { name: '会计凭证明细1' }).click()
  await screen.getByRole('textbox', { name: '会计科目' }).fill('1001 库存现金')
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('1001 库存现金')
  // The saved entry must replace the former one; both accounts side by side would mean that old
  // entries were kept.
  expect(text()).not.toContain('1002 银行存款')
})

test('the first comment is shown once it is there, and from then on the menu leads to what was said', async () => {
  const { screen, shows, window, orders, goTo } = await openOrders()
  goTo(orders.at(-1)!.id)
  await shows(orders.at(-1)!.number)
  const comment = async () => {
    await screen.getByRole('button', { name: '更多操作' }).click()
    // An exact match is needed, because by default a longer name that contains 评论 would match too.
    await screen.getByRole('button', { name: '评论', exact: true }).click()
  }
  const isInView = () => {
    const { top } = window().document.querySelector('[data-anchor=评论]')!.getBoundingClientRect()
    // The heading must be below the upper edge and at least 100 pixels above the lower one. In a
    // window 800 high, 1 to 699 would do.
    return top > 0 && top < window().innerHeight - 100
  }
  // With no comment yet, the menu entry opens the dialog for writing one.
  await comment()
  await screen.getByRole('textbox', { name: '评论内容' }).fill('客户催货')
  await screen.getByRole('dialog').getByRole('button', { name: '提交' }).click()
  await shows('客户催货')
  await expect.poll(isInView).toBe(true)

  window().document.querySelector('.long-page__scroller')!.scrollTop = 0
  // Has to be out of view first, or the check after the second click would pass without any
  // scrolling.
  await expect.poll(isInView).toBe(false)
  await comment()
  await expect.poll(isInView).toBe(true)
  // Now that a comment exists, the same menu entry scrolls to it and does not open the dialog
  // again.
  await expect.element(screen.getByRole('textbox', { name: '评论内容' })).not.toBeInTheDocument()
})
