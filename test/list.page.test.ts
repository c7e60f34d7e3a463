/*
 * Drives the record lists of the app in a browser, from opening, searching and sorting them to
 * coming back from a record. Each test opens its own client, acts through roles and labels, and
 * waits for texts such as the count of records before it looks further. Replies that are to fail,
 * wait or come late are prepared before the action that asks for them. Where a test needs real
 * values or a change from elsewhere, it calls the request functions directly, past the pages.
 */
import { expect, test } from 'vitest'
import { clerk, frames, isAsked, loseAnswer, openClient, prepareReply, releaseReply, teaShop } from './client.ts'
import { keepOrder } from '@/record/list/orders.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_universalEntityUpdate } from '@/services/universal/records.ts'

/**
 * Gives the address without the leading #/, as openClient takes it; whoever sets the hash puts
 * that in front.
 */
const listOf = (entity: string, name: string) => `views/universal/home/universal-home?entity=${entity}&entityName=${name}`

test('a customer is found by category, search, filter and order, and the list keeps its place', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  async function openCustomers() {
    // The list that closes has the same title.
    await screen.getByText('客户', { exact: true }).first().click()
    // This is the count without any filter, so waiting for it also shows, on the second visit,
    // that no earlier condition is still in force.
    await shows('共2902笔记录')
  }
  const scroller = () => window().document.querySelector('.entity-list .pull-list__scroller')!

  await openCustomers()
  // Four rounds, each of which scrolls to the end and waits until the list has grown by more than
  // 1000 pixels. Without the wait, the next round could measure the old height.
  for (let page = 1; page < 5; page++) {
    const height = scroller().scrollHeight
    scroller().scrollTop = height
    await expect.poll(() => scroller().scrollHeight).toBeGreaterThan(height + 1000)
  }

  await button('重点客户').click()
  await screen.getByRole('searchbox', { name: '搜索' }).fill('科技')
  await button('筛选').click()
  await button('请选择').click()
  await screen.getByRole('button', { name: '周建明' }).click()
  await button('自定义').first().click()
  await button('结束时间').click()
  await button('确认').click()
  await button('确定').click()
  await shows('负责人：周建明')
  await shows('创建时间：自定义')
  await button('排序').click()
  await button('累计成交额').click()
  await button('降序 ↓').click()
  // Reads the amounts in the order in which the cards show them; "1,200.50" becomes 1200.5.
  const amounts = () => [...text().matchAll(/累计成交额\n([\d,.]+)/g)].map(([, amount]) => Number(amount!.replaceAll(',', '')))
  // Each call reads the text anew, so sorting one array leaves the other in page order. More than
  // two amounts are required, since an empty list would pass as sorted.
  await expect.poll(() => amounts().length > 2 && amounts().join() === amounts().sort((a, b) => b - a).join()).toBe(true)

  await button('切换表格').dblClick()
  await shows('所属行业')
  // A position to the side is set so that the way back from the record can be checked for it,
  // along with the filter.
  scroller().scrollLeft = 300
  await screen.getByRole('row').nth(3).click()
  await expect.poll(() => window().location.hash).toContain('#/views/customer/customer-detail?')
  window().history.back()
  await shows('负责人：周建明')
  expect(scroller().scrollLeft).toBe(300)

  // One more step back leaves the list. Opened again from the home page, it must start without the
  // old conditions, whereas coming back from a record keeps them.
  window().history.back()
  await openCustomers()
  expect(text()).not.toContain('负责人：周建明')

  const { data: { data: [customer] } } = await req_advReferenceList('Account', 'phone', 1, [])
  await button('筛选').click()
  await screen.getByRole('textbox', { name: '公司电话' }).fill(String(customer!.phone))
  await button('确定').click()
  await shows('共1笔记录')
})

test('a number finds its contact as phones copy it, in lists and forms, and first what is called just so', async () => {
  const { screen, shows, text, window } = await openClient(listOf('Contact', '联系人'))
  await shows('共1200笔记录')
  const { data: { data: [contact, other, imported] } } = await req_advReferenceList('Contact', 'contactName,mobilePhone', 1, [])
  const number = String(contact!.mobilePhone)
  // Puts the number between invisible direction marks, adds the country code and groups the digits
  // by 3, 4 and 4: 13812345678 becomes +86 138 1234 5678.
  const copied = `\u202a+86 ${number.replace(/^(.{3})(.{4})/, '$1 $2 ')}\u202c`
  const search = screen.getByRole('searchbox', { name: '搜索' })
  await search.fill(copied)
  await shows('全部已加载')
  expect(text()).toContain('共1笔记录')
  expect(text()).toContain(contact!.contactName)

  // Now the same digits are the name of one contact and the phone number of another. The count
  // must still be one, since an exact name goes before a number.
  await req_universalEntityUpdate('Contact', other!.id, { contactName: `86${number}` })
  await search.fill(`86${number}`)
  await shows(`姓名\n86${number}`)
  expect(text()).toContain('共1笔记录')

  // This number is stored with spaces. A search that merely strips them from what was typed would
  // miss it.
  await req_universalEntityUpdate('Contact', imported!.id, { mobilePhone: '139 3625 5319' })
  await search.fill('\u202d139 3625 5319\u202c')
  await shows(`姓名\n${imported!.contactName}`)

  window().location.hash = '#/views/universal/detail/universal-control?entity=SalesOrder&name=销售订单'
  // The field of a form has to understand the copied number as the search of the list does, and
  // offers the contact as a button.
  await screen.getByRole('textbox', { name: '联系人', exact: true }).fill(copied)
  await expect.element(screen.getByRole('button', { name: String(contact!.contactName) })).toBeVisible()
})

test('a guarded list shows and loads nothing before both passwords', async () => {
  const { screen, shows, text, window } = await openClient(listOf('e__xzda', '薪资档案'))
  // Counts requests by the browser's own record of loaded resources, so a question for records
  // shows up even if the page displays nothing of it.
  const requests = () => window().performance.getEntriesByType('resource').filter(({ name }) => /adv-queryZn|gridfilter/.test(name)).length
  const answer = async (name: string, password: string) => {
    await screen.getByRole('textbox', { name }).fill(password)
    // Takes the last button of this label in the document, in case several are there.
    await screen.getByRole('button', { name: '确认' }).last().click()
  }
  await shows('验证模块密码')
  await answer('请输入模块密码', 'wrong')
  await shows('模块密码错误')
  await expect.element(screen.getByRole('textbox', { name: '请输入模块密码' })).toHaveFocus()
  await answer('请输入模块密码', 'Tiv-module-1')
  await shows('验证二级密码')
  // The module password has been accepted by now, but the second one is still due. Neither a
  // request for records nor a field name may have slipped through between the two.
  expect(requests()).toBe(0)
  expect(text()).not.toContain('基本工资')
  await answer('请输入二级密码', 'Tiv-second-1')
  await shows('基本工资')
})

test('a question without an answer shows no records of another one, and can be asked again', async () => {
  // An error inside an ordinary reply. It is used up by the question that fails, so asking again
  // reaches the real records.
  const busy = { path: '/gw/entity/adv-queryZn', reply: { error_code: 1, error_msg: '服务器忙' } }
  const { screen, shows, text, window } = await openClient('views/my/my')
  const askAgain = () => screen.getByRole('button', { name: '重新加载' }).click()
  await shows('我的')
  await prepareReply(busy)
  window().location.hash = `#/${listOf('Contact', '联系人')}`
  await shows('服务器忙')
  await askAgain()
  await shows('共1200笔记录')

  await prepareReply(busy)
  await screen.getByRole('searchbox', { name: '搜索' }).fill('陈丽华')
  await shows('没有加载成功')
  // The label of a phone number would betray cards of the unfiltered list, which must not stand
  // under a search that failed.
  expect(text()).not.toContain('手机\n')
  await askAgain()
  await shows('陈丽华')
})

test('a server that does not answer leaves the user on the list, refused rights lead back', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  const rights = '/gw/entity/EntityCheckPrivileges'
  await shows('我的')
  // A failure of the rights check says nothing about the rights, so the list stays open and can
  // ask again. The refusal prepared further down is a real answer, and confirming it leads back to
  // the contacts.
  await prepareReply({ path: rights, status: 500 })
  window().location.hash = `#/${listOf('Contact', '联系人')}`
  await shows('没有加载成功')
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('共1200笔记录')
  await prepareReply({ path: rights, reply: { error_code: 1, error_msg: '您没有查看权限' } })
  window().location.hash = `#/${listOf('Product', '产品')}`
  await shows('您没有查看权限')
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('共1200笔记录')
})

test('a list that was sorted by a field which the company has removed since shows its records', async () => {
  const { text, shows, window } = await openClient('views/home/index')
  await shows('应用')
  // Stored before the list opens, since the list is to find this order on its way in.
  keepOrder('Account', 'cards', { name: 'c__shanchu', ascending: true })
  window().location.hash = `#/${listOf('Account', '客户')}`
  await shows('共2902笔记录')
  // Neither the arrow of an order nor the name of the field may appear, so the stored order has to
  // be dropped rather than shown without effect.
  expect(text()).not.toMatch(/↑|c__shanchu/)
})

test('the records behind a chart are a list of their own', async () => {
  const filter = { type: 'AND', filters: [{ fieldName: 'accountName', operator: 'cl', value: '科技' }] }
  // The filter travels inside the address as JSON. It is encoded, because characters with a
  // meaning of their own there would break up the parameter.
  const category = encodeURIComponent(JSON.stringify({ filterName: '科技客户', filter }))
  const { shows, text } = await openClient(`${listOf('Account', '客户')}&category=${category}`)
  await shows('共222笔记录')
  expect(text()).toContain('科技客户')
  expect(text()).not.toContain('我负责的')
})

test('a list stays as it was left, and shows what became of its records meanwhile', async () => {
  const { screen, shows, window } = await openClient(listOf('Contact', '联系人'))
  await shows('共1200笔记录')
  // There is room between two cards, where a point would hit none.
  const card = () => [...window().document.querySelectorAll<HTMLElement>('.page:not([aria-hidden]) .record-card')]
    .find(each => each.getBoundingClientRect().bottom > 400)
  // The text of the first card whose lower edge lies more than 400 pixels down serves as a mark of
  // the scroll position. It is undefined while there is no such card.
  const seen = () => card()?.textContent
  const scroller = () => window().document.querySelector('.page:not(.page--hidden) .pull-list__scroller')!
  let [asked, onTheirWay] = [0, 0]
  // Wraps send in the client's window, which has an XMLHttpRequest of its own. The first counter
  // only grows; the second falls again at loadend, which follows success, failure and abort alike.
  const { prototype } = (window() as Window & typeof globalThis).XMLHttpRequest
  const { send } = prototype
  prototype.send = function (body) {
    asked++
    onTheirWay++
    this.addEventListener('loadend', () => { onTheirWay-- })
    send.call(this, body)
  }
  for (let page = 1; page < 4; page++) {
    const height = scroller().scrollHeight
    scroller().scrollTop = height
    await expect.poll(() => scroller().scrollHeight).toBeGreaterThan(height + 1000)
  }
  scroller().scrollTop = 5000
  // Cards take their own height as they come near the screen, and move those below.
  const rests = async () => {
    // The list rests when the same card is there twelve frames later. A missing card does not
    // count, or an empty page would pass for a resting one.
    const before = seen()
    await frames(window(), 12)
    return !!before && seen() === before
  }
  await expect.poll(rests).toBe(true)
  // Taken only once the list rests; earlier, the cards could still move and the mark would not be
  // found again.
  const left = seen()

  window().location.hash = `#/${listOf('Product', '产品')}`
  await shows('共82笔记录')
  // Beside its records, the new list asks for what nobody waits for.
  await expect.poll(async () => {
    // Quiet means that twelve frames bring no new request and none is open. Otherwise a late one
    // of the product list would be counted against the way back.
    const before = asked
    await frames(window(), 12)
    return asked === before && !onTheirWay
  }).toBe(true)
  const before = asked
  window().history.back()
  await expect.poll(seen).toBe(left)
  // No request at all was sent on the way back, so the list was kept and not loaded again.
  expect(asked).toBe(before)

  card()!.click()
  await expect.poll(() => window().location.hash).toContain('entityId=')
  // The parameters stand behind the hash, where location.search does not see them, so they are cut
  // out by hand.
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')
  window().location.hash = `#/views/universal/detail/universal-assignment-share?entity=Contact&id=assignment&ids=${id}`
  await screen.getByRole('button', { name: '分配给 请选择' }).click()
  await screen.getByRole('searchbox').last().fill('单晓红')
  await screen.getByRole('button', { name: '单晓红 13800000022' }).click()
  await screen.getByRole('button', { name: '分配', exact: true }).click()
  await shows('分配成功')
  // The page closes by itself; a step back in the same moment could get lost.
  await expect.poll(() => window().location.hash).toContain('entityId=')
  window().history.back()
  // The expected text is the old one with its end, from the owner's label on, replaced. This also
  // proves that the list stands at the same card and that nothing else in it has changed.
  await expect.poll(seen).toBe(left!.replace(/负责人.*/, '负责人单晓红'))

  // Its customer gets another name.
  const button = (name: string) => screen.getByRole('button', { name })
  // The text of a card runs on without breaks, so the name is what stands between the labels of
  // customer and job.
  const customer = /所属客户(.*)职务/.exec(left!)![1]!
  card()!.click()
  await button(customer).click()
  await expect.element(screen.getByRole('heading', { name: customer })).toBeVisible()
  await button('更多操作').click()
  await button('编辑').click()
  await screen.getByRole('textbox', { name: '客户名称' }).fill('杭州远科控股有限公司')
  await button('保存').click()
  await expect.element(screen.getByRole('heading', { name: '杭州远科控股有限公司' })).toBeVisible()
  // Two steps back follow, and both the contact's page and the card in the list must show the new
  // name without being opened anew.
  window().history.back()
  await expect.element(button('杭州远科控股有限公司')).toBeVisible()
  window().history.back()
  await expect.poll(seen).toContain('所属客户杭州远科控股有限公司')
})

test('an order leaves those to be delivered with its delivery, also when its user has opened the next one before the answer', async () => {
  const { screen, shows, text, window, goBack, isUncovered } = await openClient(listOf('SalesOrder', '销售订单'), { company: teaShop })
  const delivery = '/gw/entity/addWithDetail'
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  // Places count from zero: open(1) takes the second card, open(0) the first.
  const open = (place: number) => window().document.querySelectorAll<HTMLElement>('.record-card')[place]!.click()
  await button('备货中').click()
  await shows('共3笔记录')
  open(1)
  await screen.getByRole('navigation').getByRole('button', { name: '出库单' }).click()
  await button('新增').click()
  await button('选择仓库').click()
  await button('总仓').click()
  await isUncovered()
  // The answer is held back, so the user can leave the form while the delivery is still being
  // saved. It has to be prepared before the click that sends the request.
  await prepareReply({ path: delivery, held: true })
  await button('保存').click()
  await isAsked(delivery)
  await goBack()
  await button('确认').click()
  // Waits until the form is gone, so that the next step back starts from the page below it.
  await expect.element(button('保存')).not.toBeInTheDocument()
  await goBack()
  await shows('共3笔记录')

  open(0)
  await shows('基本信息')
  // The answer arrives while another order is open. Its message appears there, and the list behind
  // has to learn of the delivery all the same.
  await releaseReply(delivery)
  await shows('创建数据成功')
  await goBack()
  await shows('订单金额:7,984.00')
  // The other order is still listed, while the delivered one has to go; polling gives the list
  // time for that.
  await expect.poll(text).not.toContain('上海蓝泰连锁超市')
})

test('a statement whose answer got lost stands in the list when the user is told', async () => {
  const { screen, shows, text, window } = await openClient(listOf('e__gysdzd', '供应商对账单'))
  // Gives NaN while the text has no count, so the first reading waits until one is shown.
  const count = () => Number(/共(\d+)笔记录/.exec(text())?.[1])
  await shows('笔记录')
  const before = count()
  await screen.getByRole('button', { name: '对账单', exact: true }).click()
  await screen.getByRole('button', { name: '对账供应商 请选择' }).click()
  await screen.getByRole('dialog').last().getByRole('button', { name: /厂|公司/ }).nth(1).click()
  // The server carries out the request, and only its answer gets lost. The user is told that it
  // may have taken effect, and the count, higher by one, shows that it did.
  loseAnswer(window(), '/gw/inventory/accountStatementGenerate')
  await screen.getByRole('button', { name: '生成对账单' }).click()
  await shows('操作可能已经生效')
  await expect.poll(count).toBe(before + 1)
})

test('a clerk makes new records only where their role may', async () => {
  const { screen, shows, window } = await openClient(listOf('Contact', '联系人'), { user: clerk })
  const newRecord = screen.getByRole('button', { name: '新增' })
  await expect.element(newRecord).toBeVisible()
  window().location.hash = `#/${listOf('AccountPool', '客户公海')}`
  await shows('所属公海')
  // Looked at only after the page has shown a text of its own; on a page still loading, a missing
  // button would prove nothing.
  expect(newRecord.elements()).toHaveLength(0)

  window().location.hash = '#/views/universal/detail/universal-control?entity=SalesOrder&name=销售订单'
  const pick = (field: string) => screen.getByRole('button', { name: `选择${field}`, exact: true }).click()
  await pick('联系人')
  await expect.element(screen.getByRole('button', { name: '新建联系人' })).toBeVisible()
  // Closes the picker of contacts before that of users is opened.
  window().history.back()
  await pick('负责人')
  await shows('周建明')
  expect(screen.getByRole('button', { name: '新建用户' }).elements()).toHaveLength(0)
})

test('a list that opened on lines leads to the documents that they belong to', async () => {
  const { screen, shows } = await openClient(listOf('SalesOrderDetail', '销售订单明细'))
  await screen.getByRole('button', { name: '主表', exact: true }).click()
  // The count is now that of the orders, no longer of their lines, and the button to go back to
  // the lines has taken the place of the one just used.
  await shows('共420笔记录')
  await expect.element(screen.getByRole('button', { name: '明细', exact: true })).toBeVisible()
})

test('what a closed list still waits for does not come to the next one', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await screen.getByText('销售订单', { exact: true }).click()
  await expect.element(screen.getByRole('button', { name: '明细', exact: true })).toBeVisible()
  // Meant for the request of the next click. The list is left at once, so the answer comes when
  // another list is open.
  await prepareReply({ path: '/gw/entity/entitySetting', delay: 2500 })
  await screen.getByRole('button', { name: '明细', exact: true }).click()
  window().history.back()
  // This list has to wait as well, which leaves time for the late answer of the closed one to show
  // up in it.
  await prepareReply({ path: '/gw/apiGrid/gridSearch', delay: 2500 })
  await screen.getByText('联系人', { exact: true }).click()
  await shows('共1200笔记录')
  await screen.getByRole('button', { name: '筛选' }).click()
  await shows('重置')
  // The order status belongs to the list that was closed. The texts that follow are awaited so
  // that the count is checked once more at the end, when the filter has its own fields.
  expect(text()).not.toContain('订单状态')
  await shows('今日')
  expect(text()).toContain('共1200笔记录')
})
