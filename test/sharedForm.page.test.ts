/*
 * Opens forms by share link or by address in a running client, fills them in as a person would,
 * and then checks what was really stored. Most tests that use a link get it from `shareForm`,
 * which works as the manager through plain requests, so its `read`, `count`, `change` and
 * `linesOf` look at the server and not at the page. Failures are staged with `prepareReply` and
 * `loseAnswer`, which have to be set up before the tap that sends the request. A held reply is
 * paired with `isAsked` and `releaseReply`, so that the test acts while the request is under way.
 */
import { expect, test } from 'vitest'
import { chooseFiles, clerk, isAsked, loseAnswer, manager, openClient, password, prepareReply, releaseReply } from './client.ts'

/**
 * Goes to the server past the page. Any body, even `{}`, makes it a POST, and without one it is a
 * GET. Neither the status nor an error code is looked at: a refused request shows up as missing
 * `data` in the caller.
 */
const ask = async <Data>(path: string, query: Record<string, string>, body?: object) => {
  const reply = await fetch(`${path}?${new URLSearchParams(query)}`, body ? { method: 'POST', body: JSON.stringify(body) } : {})
  return (await reply.json() as { data: Data }).data
}

interface Form { id: string; name: string; formtype: string; operationtype: string }

/** The manager shares a form; answers the address of its link, and what the manager sees of a record. */
async function shareForm(name: string, entityName: string, entityId = '') {
  // The token is the manager's, and the functions returned below keep it. They can therefore read
  // and change what the visitor in the client may not, whoever is signed in there.
  const { loginToken } = await ask<{ loginToken: string }>('/appLogin/login', { mobilePhone: manager, password, organizationId: '1001' })
  const { data } = await ask<{ data: Form[] }>('/gw/share/GetShareSstting', { loginToken, entityName, formType: 'add,edit,share,pay' })
  // A name that is not among the entity's forms gives undefined here and fails at `form.id`
  // further down.
  const form = data.find(each => each.name === name)!
  // A day is added before the date is taken in UTC. East of UTC the local date may be one ahead of
  // the UTC date, and the result is then today at 23:59, which still lies ahead; otherwise it is
  // tomorrow or later.
  const validityTime = `${new Date(Date.now() + 86_400_000).toISOString().slice(0, 10)} 23:59:00`
  await ask('/gw/share/GetShareToken', { loginToken, entityId, entityName, validityTime, outerformId: form.id, formType: form.formtype, operationtype: form.operationtype })
  const { token } = await ask<{ token: string }>('/gw/sysSetting/GetFormToken', { loginToken })
  type Field = { fieldName: string; fieldValue: string }
  // Asks anew at each call, so `read` and `linesOf` give the record as it is stored at that
  // moment, not as it was when the form was shared.
  const open = (id: string) => ask<{ entityMessage: Field[]; detail: { detailMessages: Field[][] } }>(
    '/gw/genericEntity/GetEntityDataV2', { loginToken, entity: entityName, entityId: id })
  // Turns the server's list of name and value pairs into one object. If a name occurs twice, the
  // later value wins.
  const valuesIn = (fields: Field[]) => Object.fromEntries(fields.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
  const read = async (id: string, field: string) => valuesIn((await open(id)).entityMessage)[field]!
  const linesOf = async (id: string) => (await open(id)).detail.detailMessages.map(valuesIn)
  /** What the manager does to other records. */
  const change = (entity: string, record_id: string, values?: object) =>
    ask(`/gw/customentity/${values ? 'update' : 'delete'}`, { loginToken, entity, record_id }, values ?? {})
  // Records that were there before count as well, so tests compare with a number taken at their
  // start and not with a fixed one.
  const count = async (keyword = '') =>
    (await ask<{ totalData: { totalCount: number }[] }>('/gw/entity/adv-queryZn', { loginToken, entity: entityName, fields: '', keyword }, {})).totalData[0]!.totalCount
  // The address has no `#`: `follow` puts it in front, and assigning to `location.hash` does so by
  // itself. For a form that adds a record `entityId` is usually empty.
  const link = `views/share/applets/loadPage?${new URLSearchParams({ formId: form.id, formToken: token, entityId, oid: '1001' })}`
  return { link, read, count, change, linesOf }
}

/**
 * With this token a request is made as by a visitor who has the link, not as by the manager.
 */
const tokenIn = (link: string) => new URLSearchParams(link.split('?')[1]).get('formToken')!

/** Opens a link as a browser does that was closed before. */
async function follow(client: Awaited<ReturnType<typeof openClient>>, link: string) {
  // The page that is open hears nothing of it: it would go back from an address that is not for its user.
  client.window().history.pushState(null, '', `#${link}`)
  // `pushState` changes the address without a `hashchange` event, so it is the restart that makes
  // the client read the new one.
  await client.restart()
}

/**
 * Plays a finger that moves 300 pixels down, from 100 to 400, on the first element that matches.
 * The event classes are taken from the same window as the element.
 */
function pullDown(phone: Window, selector: string) {
  const { document, Touch, TouchEvent } = phone as Window & typeof globalThis
  const target = document.querySelector(selector)!
  for (const [type, clientY] of [['touchstart', 100], ['touchmove', 400], ['touchend', 400]] as const) {
    target.dispatchEvent(new TouchEvent(type, { touches: [new Touch({ identifier: 0, target, clientY })], bubbles: true, cancelable: true }))
  }
}

/** Tells what somebody has entered with a form. */
const entered = '/gw/share/GetShareFormLogByOpenId'
/**
 * Both replies carry error code 1 and differ in their text alone. The first means that the entry
 * exists, the second tells nothing about it, and the tests below expect the page to keep them
 * apart.
 */
const refusal = { error_code: 1, error_msg: '您已提交过' }
const trouble = { error_code: 1, error_msg: '系统繁忙' }

const customer = '001-100100001'
const order = '005-100100400'

test('sharing says why a form cannot be read, goes on once it can, and asks for a tap where the browser wants one', async () => {
  const { screen, shows, window, isUncovered, text } = await openClient('views/my/my')
  // The two replies are used up in turn: the first when the page opens, the second at the first
  // tap on 分享. The second tap then gets the server's own answer and the form can be shared.
  for (const error_msg of ['系统维护', '系统繁忙']) await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { error_code: 1, error_msg } })
  window().location.hash = '#/views/share/index/index?entity=Account&title=客户&formType=add&configType=add'
  await shows('系统维护')
  const share = screen.getByRole('button', { name: '分享', exact: true })
  await share.click()
  await shows('系统繁忙')
  await share.click()
  await shows('微信好友')

  const shared: string[] = []
  // `push` returns the new length, so the first call gets 1 and fails with `NotAllowedError`, as a
  // browser does that wants a fresh tap. The second gets 2 and fails with `AbortError`, which
  // stands for a user who changed their mind.
  window().navigator.share = async card => {
    // The second time, the user closes the phone's sheet.
    throw new DOMException('', shared.push(card!.url!) === 1 ? 'NotAllowedError' : 'AbortError')
  }
  await screen.getByRole('button', { name: '链接' }).click()
  await shows('链接已生成')
  await screen.getByRole('dialog', { name: '链接已生成' }).getByRole('button', { name: '分享' }).click()
  await isUncovered()
  // Proves two things at once: there were exactly two calls, and the second offered the same
  // address instead of making another link.
  expect(shared).toEqual([shared[0], shared[0]])
  // Closing the sheet is a choice and no failure, so nothing may be reported.
  expect(text()).not.toContain('没有分享成功')
})

test('what was shared and has ended is offered three days, as what is new', async () => {
  const { screen, shows, window } = await openClient('views/my/my')
  // The share ended three days and one minute ago. Three days added to that end would still lie a
  // minute in the past, so the 剩余3天 expected below has to be counted from now.
  const log = { outerformId: '', validityTime: Date.now() - 3 * 86_400_000 - 60_000, isrevoke: false }
  await prepareReply({ path: '/gw/share/GetShareLogByShareId', reply: { error_code: 0, data: log } })
  window().location.hash = '#/views/share/index/index?entity=Account&title=客户&formType=add&configType=edit&shareId=1'
  await shows('分享已过期')
  // The picker is confirmed as it opens, which checks the time it proposes.
  await screen.getByRole('button', { name: '过期时间' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('剩余3天')
})

test('a picture that is cut for a share is there, also when its user went back before it was stored', async () => {
  const { screen, shows, window, goBack } = await openClient('views/my/my')
  window().location.hash = '#/views/share/index/index?entity=Account&title=客户&formType=add&configType=add'
  const shown = () => window().document.querySelector<HTMLImageElement>('.share-settings__picture')!.src
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('更换').click()
  const before = shown()
  // Says what the file chooser will give, so it comes before the tap that opens it. This one
  // cannot be decoded, and the page must say so and let the user choose again.
  chooseFiles(window(), 'broken.png')
  await screen.getByText('从手机相册选择').click()
  await shows('图片无法读取')
  // Cutting needs a picture that can really be decoded, hence the bytes of an existing one.
  const picture = await (await fetch('/client/favicon.png')).blob()
  chooseFiles(window(), new File([picture], 'gate.png', { type: 'image/png' }))
  await button('选择图片').click()
  await screen.getByText('从手机相册选择').click()
  const path = '/gw/file/upload-direct'
  await prepareReply({ path, held: true })
  await button('确定').click()
  // Without this wait the user might go back before the upload has begun, and the case of leaving
  // in the middle of it would not be tested.
  await isAsked(path)
  await goBack()
  await releaseReply(path)
  await shows('“图片裁剪”已完成')
  // The page that started the upload is closed by now, yet its result has to reach the settings
  // page below it.
  expect(shown()).not.toBe(before)
})

test('a customer corrects their data where a colleague is signed in, who stays so', async () => {
  const client = await openClient('', { user: clerk })
  const { link, read } = await shareForm('更正资料', 'Account', customer)
  await follow(client, link)
  const { screen, shows } = client
  await shows('请核对并更正贵公司的资料')
  // Emptying a field is a correction, too: the check at the end expects an empty string in the
  // record, not the former value.
  await screen.getByRole('textbox', { name: '客户简称' }).fill('')
  // As an address book gives it away.
  await screen.getByRole('textbox', { name: '公司电话' }).fill('\u202a0571-88880000\u202c ')
  chooseFiles(client.window(), new File(['ok'], 'gate.png', { type: 'image/png' }))
  const upload = '/gw/file/upload-direct'
  // Keeps the upload open, so that the first tap on 提交 meets a picture that is still on its way
  // and has to be turned down.
  await prepareReply({ path: upload, held: true })
  await screen.getByRole('button', { name: '添加图片' }).click()
  await screen.getByText('从手机相册选择').click()
  await isAsked(upload)
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('请稍等,图片上传中')
  await releaseReply(upload)
  // Waits for a list item that has the picture and no status element any more. Submitting earlier
  // would again run into the request to wait.
  await expect.poll(() => client.window().document.querySelector('li:not(:has([role=status])) img[src$="gate.png"]')).not.toBeNull()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  // The invisible direction marks around the number and the space behind it must be gone from what
  // is stored.
  expect([await read(customer, 'shortName'), await read(customer, 'phone')]).toEqual(['', '0571-88880000'])
  expect(await read(customer, 'c__menmianzhao')).toMatch(/gate\.png$/)
  // Back on an ordinary page, the colleague's own name shows that the link has not replaced their
  // session.
  await follow(client, 'views/my/my')
  await shows('林晓雯')
})

test('a link opens over the sign-in page, and no other record; without a network the form can be tried again', async () => {
  const client = await openClient('', { user: null })
  await client.shows('登录')
  const { link } = await shareForm('更正资料', 'Account', customer)
  await prepareReply({ path: '/gw/entity/GetEntityLayout', status: 503, reply: { error_code: 503, error_msg: 'Service Unavailable' } })
  // Sets the address in the running client instead of restarting it, since the form has to open
  // over the sign-in page that is already there.
  client.window().location.hash = link
  await client.screen.getByRole('button', { name: '重新加载' }).click()
  await client.shows('请核对并更正贵公司的资料')
  // Swaps the record in the address but keeps the token. The id holds digits and a hyphen alone,
  // which `URLSearchParams` leaves as they are, so the plain text is found.
  await follow(client, link.replace(customer, '001-100100002'))
  await client.shows('您没有权限查看')
})

test('a customer adds a product to their order, whose price is not theirs to see, for a place, once although the answer got lost', async () => {
  const client = await openClient('', { user: null })
  const { link, read, linesOf } = await shareForm('核对订单', 'SalesOrder', order)
  // Read as the manager, because the customer's own page does not show prices.
  const before = Number(await read(order, 'total'))
  await follow(client, link)
  const { screen, shows, text } = client
  await shows('交货日期')
  await screen.getByRole('button', { name: '新增一项' }).click()
  await screen.getByRole('button', { name: '选择产品' }).last().click()
  await screen.getByText('伺服电机 YS800-54').click()
  await shows('套')
  // A tap on the heading folds the new line. The unit 套, which came with the product, disappears
  // and so tells that the line is closed.
  await screen.getByText('销售订单明细2').click()
  await expect.poll(text).not.toContain('套')
  // Submitted while the quantity is missing in a folded line. The next step can type into that
  // field only if the page has opened the line again.
  await screen.getByRole('button', { name: '提交' }).click()
  await screen.getByRole('textbox', { name: '数量' }).last().fill('2')
  await screen.getByRole('button', { name: '收货地区' }).last().click()
  for (const name of ['浙江省', '宁波市', '鄞州区']) await screen.getByText(name, { exact: true }).click()
  // The server carries out the update, but the page does not hear of it and has to treat it as a
  // network failure.
  loseAnswer(client.window(), '/gw/entity/updateWithDetail')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('网络连接失败')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  // Two pieces at 1860 make 3720. Had the second tap added the line again, the difference would be
  // 7440.
  expect(Number(await read(order, 'total')) - before).toBe(2 * 1860)
  // The place is stored as the id of a region, not as the names that were tapped.
  expect((await linesOf(order)).at(-1)!.c__shouhuodiqu).toMatch(/^014-/)
})

test('whoever signs up is stored and pays once, also when a colleague corrects it meanwhile, and comes back to their entry', async () => {
  const client = await openClient('', { user: null })
  const { link, count, change, read } = await shareForm('活动报名', 'e__bm')
  const before = await count()
  await follow(client, link)
  const { screen, shows, text } = client
  await shows('欢迎报名')
  await screen.getByRole('textbox', { name: '姓名' }).fill('李雷')
  await screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  // The company's name is asked for only after 企业 has been chosen as the type, so it must not be
  // there yet.
  expect(text()).not.toContain('公司名称')
  await screen.getByText('报名类型').click()
  await screen.getByText('企业', { exact: true }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('textbox', { name: '公司名称' }).fill('海天机电')
  // Nobody pays for an entry that cannot be named.
  await prepareReply({ path: '/gw/customentity/add', reply: { data: null } })
  // The answer to the submission names no record, and the next two questions about earlier entries
  // give none either. The page then knows that something is stored but not what, and may not go on
  // to the payment.
  await prepareReply({ path: '/gw/share/GetShareFormLogByOpenId', times: 2, reply: { data: null } })
  await screen.getByRole('button', { name: '支付并提交' }).click()
  await shows('内容已经保存，但暂时无法读取')
  // The page does not show this id, so the test relies on the number that the server gives to the
  // next record of this entity.
  const entry = '268-100100005'
  await change('e__bm', entry, { c__gongsi: '海天机电有限公司' })
  // By now the server names the entry. The page has to take that one up and go on to the payment,
  // neither storing a second nor sending its older company name over the correction.
  await screen.getByRole('button', { name: '支付并提交' }).click()
  await screen.getByRole('button', { name: '取消支付' }).click()
  await screen.getByRole('button', { name: '支付 ¥199.00' }).click()
  await screen.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: '支付', exact: true }).click()
  await shows('支付成功')
  expect([await count(), await read(entry, 'c__gongsi')]).toEqual([before + 1, '海天机电有限公司'])
  await client.restart()
  await expect.element(screen.getByRole('textbox', { name: '姓名' })).toHaveValue('李雷')
  // `exact` matters: 支付并提交 contains 提交 as well, and that button would mean that an entry already
  // paid for is to be paid again.
  await expect.element(screen.getByRole('button', { name: '提交', exact: true })).toBeVisible()
})

test('a customer changes a quantity, and what a colleague did to the order meanwhile stays', async () => {
  const client = await openClient('', { user: null })
  const id = '005-100100420'
  const { link, linesOf, change } = await shareForm('核对订单', 'SalesOrder', id)
  const before = await linesOf(id)
  await follow(client, link)
  const { screen, shows } = client
  await screen.getByText('伺服电机 YS800-54').click()
  await screen.getByRole('textbox', { name: '数量' }).first().fill('9')
  // The first line gets changed by both sides, the second is deleted by the colleague, and the
  // third lends its product and afterwards moves up into second place.
  const [changed, gone, other] = before.map(line => line.salesOrderDetailId!)
  const news = { productId: before[2]!.productId, c__danjia: '77.00' }
  await change('SalesOrderDetail', changed!, news)
  // Without values `change` deletes the record.
  await change('SalesOrderDetail', gone!)
  // This submission meets both of the colleague's changes. The customer has to confirm them, and
  // it takes another tap on 提交 until the success is reported.
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('气动夹爪 YS500-71已被删除')
  await screen.getByRole('button', { name: '确认' }).click()
  // Nobody orders what they did not see.
  await shows('伺服电机 YS800-54：产品已改为减速机 KT800-37')
  await screen.getByRole('button', { name: '确认' }).last().click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  const after = await linesOf(id)
  // The line holds both sides' work: the customer's quantity of 9 next to the colleague's product
  // and price. Had the page sent the whole line as it was loaded, the latter two would be
  // overwritten.
  expect(after.slice(0, 2)).toMatchObject([{ salesOrderDetailId: changed, c__shuliang: '9', ...news }, { salesOrderDetailId: other }])
  expect(after).toHaveLength(before.length - 1)
})

test('a customer sees what they ordered, and below it the orders that followed', async () => {
  const client = await openClient('', { user: null })
  const { link, read, change } = await shareForm('订单支付', 'SalesOrder', order)
  const [again, other] = ['005-100100001', '005-100100002']
  // One order is tied to the shared one and the other is cut loose, so that the list has something
  // to show and something to leave out.
  await change('SalesOrder', again, { c__yuandingdan: order })
  await change('SalesOrder', other, { c__yuandingdan: '' })
  await follow(client, link)
  const { screen } = client
  await expect.element(screen.getByRole('button', { name: '续订记录' })).toBeVisible()
  // Matches a part of the query and not the path: the ordered lines fail to load while the orders
  // that followed still arrive. One failure must not hide the other part.
  loseAnswer(client.window(), 'entity=SalesOrderDetail')
  await screen.getByRole('button', { name: '续订记录' }).click()
  const number = await read(again, 'c__NOM')
  await client.shows(number)
  await screen.getByRole('button', { name: '重新加载' }).click()
  // `[^]*` also spans line breaks, so this checks the order on the page: first the product that
  // was ordered, then the number of the later order.
  await expect.poll(client.text).toMatch(new RegExp(`气动夹爪 KT700-15[^]*${number}`))
  expect(client.text()).not.toContain(await read(other, 'c__NOM'))
  await change('SalesOrder', other, { c__yuandingdan: order })
  // On refreshing, the lines fail once more. What was loaded before has to stay, while the order
  // tied just now appears in the list.
  loseAnswer(client.window(), 'entity=SalesOrderDetail')
  pullDown(client.window(), '.shared-list .pull-refresh__track')
  await client.shows(await read(other, 'c__NOM'))
  expect(client.text()).toContain('气动夹爪 KT700-15')
})

test('nobody pays an amount that they did not see, or what is paid already', async () => {
  const client = await openClient('', { user: null })
  const { link, read, change, linesOf } = await shareForm('订单支付', 'SalesOrder', order)
  const [line] = await linesOf(order)
  await follow(client, link)
  const { screen, shows, text } = client
  // The name is matched as a part of the label, so this finds the button whatever amount it shows,
  // also after the amount has changed.
  const pay = screen.getByRole('button', { name: '支付 ¥' })
  await expect.element(pay).toBeVisible()
  await change('SalesOrderDetail', line!.salesOrderDetailId!, { c__shuliang: '99' })
  // Taken from the page after the quantity was changed on the server, so it is the outdated
  // amount. From a label such as 支付 ¥1,860.00 it picks 1,860.00.
  const seen = /支付 ¥([\d,.]+)/.exec(text())![1]!
  await pay.click()
  await shows(`应付金额已由 ¥${seen} 变为`)
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(pay).not.toHaveTextContent(seen)
  // Somebody else at the customer's.
  const payment = { moneyTotal: await read(order, 'total'), body: '货款', openId: 'accountant' }
  // The inner request runs first and opens a payment with the link's token but another person's
  // `openId`. Its result is the body of the outer one, which completes that payment. The page has
  // heard nothing of this and still offers the button.
  await ask('/sample/pay', {}, await ask<object>('/gw/wxPay/unifiedOrder', { loginToken: tokenIn(link) }, payment))
  await pay.click()
  await shows('已经支付，无需再次支付')
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.element(pay).not.toBeInTheDocument()
})

test('an entry whose answer got lost is stored once, as it was typed last; another of the same person stays as it is', async () => {
  const client = await openClient('', { user: null })
  const { link, count, read } = await shareForm('客户登记', 'Account')
  const before = await count()
  await follow(client, link)
  const { screen, shows } = client
  await screen.getByRole('textbox', { name: '公司名称' }).fill('苏州新客户')
  await screen.getByRole('textbox', { name: '公司电话' }).fill('0512-88880000')
  // In another tab.
  const author = { loginToken: tokenIn(link), openId: JSON.parse(client.window().localStorage.getItem('openId')!) as string }
  // Stored with the same token and `openId` as the page uses, so the server counts it as this
  // person's. The page must not take it for its own lost entry, although it is the newest one when
  // the page looks.
  const { record_id } = await ask<{ record_id: string }>(
    '/gw/customentity/add', { ...author, entity: 'Account' }, { accountName: '无锡另一家', phone: '0510-88880000' })
  const submit = screen.getByRole('button', { name: '提交' })
  // Here the entry does not arrive at all, unlike the lost answer below, where it does. The page
  // finds out which is the case by asking for what was entered.
  await prepareReply({ path: '/gw/customentity/add', status: 502 })
  await submit.click()
  await shows('没有保存，请再次提交')
  // The first one tells that it is not there so far.
  await prepareReply({ path: entered, delay: 1 })
  // Holds the question that follows the lost answer, which leaves time to type another name while
  // the page is finding out whether the first one has been stored.
  await prepareReply({ path: entered, held: true })
  loseAnswer(client.window(), '/gw/customentity/add')
  await submit.click()
  await isAsked(entered)
  await screen.getByRole('textbox', { name: '公司名称' }).fill('苏州大客户')
  await releaseReply(entered)
  // What arrived is the older text, so reporting a success would hide that the latest change is
  // not stored yet.
  await shows('请再次提交此后的修改')
  await submit.click()
  await shows('提交成功')
  // Two more than before: the one from the other tab and this one. The new name is found once, so
  // the last submission changed the entry instead of adding another.
  expect([await count(), await count('苏州大客户')]).toEqual([before + 2, 1])
  expect(await read(record_id, 'phone')).toBe('0510-88880000')
})

/** A form that people fill in once, and whose server tells them no more than that. */
const onlyOnce = (layouttype: string, entityName: string) =>
  prepareReply({ path: '/gw/entity/adv-queryZn', reply: { data: { data: [{ id: '1', entityName, layouttype, formtype: 'add', operationtype: '1' }] } } })

test.each([['only refuses', refusal], ['names it', undefined]])('a form for one entry sends nothing without an answer, and closes once another tab has sent one, if the server %s', async (_name, reply) => {
  const client = await openClient('', { user: null })
  const { link, count } = await shareForm('满意度调查', 'e__bm')
  // Has to be waiting before the link is opened, since the page learns then what kind of form it
  // has. In the other case the form's own settings stay in force.
  if (reply) await onlyOnce('survey', 'e__bm')
  await follow(client, link)
  const { screen, shows, isUncovered } = client
  await screen.getByRole('textbox', { name: '姓名' }).fill('李雷')
  await screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  await screen.getByText('满意度').last().click()
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()
  const before = await count()
  const submit = screen.getByRole('button', { name: '提交' })
  // Before it sends anything, the page asks whether there is an entry already. If that fails it
  // has to stop, as it might otherwise store a second one.
  await prepareReply({ path: entered, status: 502 })
  await submit.click()
  await shows('请求错误')
  // A reply with an error in it counts as no answer either. Both requests that could tell
  // something are in trouble, and still nothing may be sent.
  await prepareReply({ path: entered, times: 2, reply: trouble })
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: trouble })
  await submit.click()
  await shows('系统繁忙')
  expect(await count()).toBe(before)

  // The client keeps the id as JSON, hence the parsing. With it the entry below belongs to the
  // same person, as if sent from another tab.
  const openId = JSON.parse(client.window().localStorage.getItem('openId')!) as string
  await ask('/gw/customentity/add', { loginToken: tokenIn(link), openId, entity: 'e__bm' }, { c__xingming: '韩梅梅', c__shouji: '13800138000', c__manyidu: '1' })
  if (reply) await prepareReply({ path: entered, times: 2, reply })
  await submit.click()
  await shows('您已提交过')
  await expect.element(submit).not.toBeInTheDocument()
  // The one more is the other tab's entry, and the page has added none of its own.
  expect(await count()).toBe(before + 1)
})

test('whoever may sign up once, and gets no answer, reads that this is done only if it is, and that they cannot pay here', async () => {
  const client = await openClient('', { user: null })
  const { link, count } = await shareForm('活动报名', 'e__bm')
  const before = await count()
  // Comes after `count`, which asks the same path, and before `follow`, so that this reply goes to
  // the page.
  await onlyOnce('enrolment', 'e__bm')
  await follow(client, link)
  const { screen, shows, isUncovered } = client
  await screen.getByRole('textbox', { name: '姓名' }).fill('李雷')
  await screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  await screen.getByText('报名类型').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()
  const submit = screen.getByRole('button', { name: '支付并提交' })
  await prepareReply({ path: '/gw/customentity/add', status: 502 })
  await prepareReply({ path: entered, delay: 1 })
  // The first attempt is not stored, and the question afterwards brings only trouble. The page
  // must not read that as a sign that the entry has arrived.
  await prepareReply({ path: entered, reply: trouble })
  await submit.click()
  await shows('没有保存，请再次提交')
  await prepareReply({ path: entered, delay: 1 })
  // Now the entry is stored and the server refuses from then on, without naming it. The page can
  // tell that it is done, but has no record to take a payment for.
  await prepareReply({ path: entered, times: 9, reply: refusal })
  loseAnswer(client.window(), '/gw/customentity/add')
  await submit.click()
  await shows('提交成功，但无法在此支付')
  expect(await count()).toBe(before + 1)
  await client.restart()
  // After a restart nothing tells whether the money was paid, so the text leaves that open instead
  // of asking for it.
  await shows('您已提交过，如未支付，请与我们联系')
})

test('whoever leaves before they have paid is asked for no money elsewhere, and reads that it is left', async () => {
  const { screen, shows, text, window, isUncovered, goBack } = await openClient('views/home/index', { user: clerk })
  // The home page has to be there first, because going back later must lead to a page of the
  // client.
  await shows('应用')
  window().location.hash = 'views/share/applets/render-index?entityName=e__bm&formtype=add&layouttype=enrolment&operationtype=2'
  await screen.getByRole('textbox', { name: '姓名' }).fill('李雷')
  await screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  await screen.getByText('报名类型').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()
  const path = '/gw/wxPay/unifiedOrder'
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '支付并提交' }).click()
  // The entry is stored by now and the payment is being prepared. Leaving at this very point is
  // what the test is about.
  await isAsked(path)
  await goBack()
  await releaseReply(path)
  // The message names the entry by what was typed into it, since its form is no longer on the
  // screen.
  await shows('“李雷，13800138000”提交成功：还没有支付')
  expect(text()).not.toContain('取消支付')
})

test('who may not read what they entered is done once it has arrived', async () => {
  const client = await openClient('', { user: null })
  const { link, count } = await shareForm('客户登记', 'Account')
  const before = await count()
  await follow(client, link)
  const { screen, shows } = client
  await screen.getByRole('textbox', { name: '公司名称' }).fill('苏州新客户')
  await screen.getByRole('textbox', { name: '公司电话' }).fill('0512-88880000')
  loseAnswer(client.window(), '/gw/customentity/add')
  // Neither the answer to the submission nor the record itself can be had. That the server lists
  // an entry has to be enough for a success.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', times: 9, reply: { error_code: 1, error_msg: '您没有权限查看' } })
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  expect(await count()).toBe(before + 1)
})

test('a colleague fills in a form whose script asks what they entered before', async () => {
  const client = await openClient('', { user: clerk })
  // The script runs in a form that a signed-in colleague opens by its plain address, without a
  // share link and its token. What it asks for must not get in the way of submitting.
  const pageScript = "this.$getPageMethod('getOperateLog')"
  const fields = [['姓名', 'c__xingming'], ['手机', 'c__shouji']].map(([label, __vModel__]) =>
    ({ __config__: { componentType: 'input', sign_id: label, label }, __vModel__, entityName: 'e__bm' }))
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { data: { entityName: '报名', fields, pageScript } } })
  client.window().location.hash = 'views/share/applets/render-index?entityName=e__bm&formtype=add&layouttype=survey&operationtype=3'
  await client.screen.getByRole('textbox', { name: '姓名' }).fill('林晓雯')
  await client.screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  await client.screen.getByRole('button', { name: '提交' }).click()
  await client.shows('提交成功')
})

test('the customer in the address brings their phone number, also when their name is known first', async () => {
  const { screen, window } = await openClient('', { user: clerk })
  const fields = [
    { __config__: { componentType: 'reference', sign_id: '1', label: '客户', entity: 'Account', column: [{ field: 'accountName' }] }, __vModel__: 'c__kehu', entityName: 'e__bfjl' },
    { __config__: { componentType: 'input', sign_id: '2', label: '电话' }, __vModel__: 'c__dianhua', entityName: 'e__bfjl' },
  ]
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { error_code: 0, error_msg: '', data: { entityName: '拜访', fields } } })
  // Half a second of delay makes the customer's name arrive before the rules that say which fields
  // it fills. The phone number has to follow once these are there.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', delay: 500 })
  // `reference_value` names the field that takes the record given as `entityId`, here the customer
  // in a new visit.
  window().location.hash = `views/share/applets/render-index?entityName=e__bfjl&formtype=add&layouttype=visit&reference_value=c__kehu,&entityId=${customer}`
  await expect.element(screen.getByRole('textbox', { name: '电话' })).not.toHaveValue('')
})

test('whoever comes back to correct their order leaves it to the customer to whom a colleague has given it', async () => {
  const client = await openClient('', { user: null })
  // The form adds an order, so the id that goes with it is no order but the customer it is for.
  // The parameter added below puts it into `accountId`.
  const { link, read, change } = await shareForm('在线下单', 'SalesOrder', customer)
  await follow(client, `${link}&reference_value=accountId,`)
  const { screen, shows } = client
  await shows('广州雅鑫机电有限公司')
  await screen.getByText('下单日期').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  // The first is the number expected for the order just stored, the second the customer to whom
  // the colleague gives it.
  const [ordered, other] = ['005-100100421', '001-100102997']
  expect(await read(ordered, 'accountId')).toBe(customer)
  await change('SalesOrder', ordered, { accountId: other })
  await client.restart()
  await shows('杭州远科新能源有限公司')
  await screen.getByRole('textbox', { name: '备注' }).fill('请尽快发货')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  // The address still names the former customer. Filling that in again when the visitor comes back
  // would undo the colleague's change together with the new remark.
  expect([await read(ordered, 'description'), await read(ordered, 'accountId')]).toEqual(['请尽快发货', other])
})

test('whoever gives an order to another customer leaves contact and contract of the former one', async () => {
  const { screen, shows, window } = await openClient('', { user: manager })
  const { read, change } = await shareForm('核对订单', 'SalesOrder', order)
  const before = await read(order, 'accountId')
  // Gives the order a contact and a contract first; otherwise their being empty at the end would
  // prove nothing.
  await change('SalesOrder', order, { contactId: '003-100101193', c__hetong: '216-100101614' })
  const reference = (label: string, __vModel__: string, entity: string, field: string) =>
    ({ __config__: { componentType: 'reference', sign_id: label, label, entity, column: [{ field }] }, __vModel__, entityName: 'SalesOrder' })
  const fields = [reference('客户', 'accountId', 'Account', 'accountName'), reference('联系人', 'contactId', 'Contact', 'contactName'), reference('合同', 'c__hetong', 'e__ht', 'c__hetongmingcheng')]
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { data: { entityName: '订单', fields } } })
  window().location.hash = `views/share/applets/render-index?entityName=SalesOrder&formtype=edit&layouttype=check&operationtype=2&entityId=${order}`
  await screen.getByRole('button', { name: '选择客户' }).click()
  await screen.getByRole('button', { name: '宁波远科五金有限公司' }).click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  // `Promise.all` keeps the order of the fields, so the first value is the customer, which must
  // differ from the former one, and the other two are contact and contract.
  expect(await Promise.all(['accountId', 'contactId', 'c__hetong'].map(field => read(order, field)))).toEqual([expect.not.stringContaining(before), '', ''])
})

test('scripts show and hide a field in the lines that are there, and in those that follow', async () => {
  const { screen, shows, text, window } = await openClient('', { user: clerk })
  // `config` is spread last, so a caller can replace the component type `input`.
  const item = (label: string, __vModel__?: string, config = {}) =>
    ({ __config__: { componentType: 'input', sign_id: label, label, ...config }, __vModel__, entityName: 'SalesOrderDetail' })
  // Handed over as source text, as a form's layout holds it. At the first tap `see` is not false,
  // so the comparison gives false and hides the field. At the second it is false, the comparison
  // gives true and the field is back.
  const onChange = "function () { this.$form.setItemAttributeStrong('单位', 'see', this.$form.getItemByID('单位').data.see === false) }"
  const component = [item('件数', 'c__shuliang'), item('单位', 'c__danwei')]
  const fields = [
    { ...item('切换', undefined, { componentType: 'button' }), onChange },
    item('明细', undefined, { componentType: 'list', tagIcon: 'list', children: [{ type: 'drag', component }] }),
  ]
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { data: { entityName: '订单', hasDetail: 'SalesOrderDetail', fields } } })
  window().location.hash = 'views/share/applets/render-index?entityName=SalesOrder&formtype=add&layouttype=order&operationtype=2'
  // Tapped while there is no line yet. The line added next has to come without the unit, so the
  // setting must be kept for the list and not just for the lines present.
  await screen.getByRole('button', { name: '切换' }).click()
  await screen.getByRole('button', { name: '新增一项' }).click()
  await shows('件数')
  expect(text()).not.toContain('单位')
  await screen.getByRole('button', { name: '切换' }).click()
  await shows('单位')
})

test('once an order is stored, nothing more goes into its lines while its payment is left', async () => {
  const client = await openClient('', { user: manager })
  const quantity = { __config__: { componentType: 'input-number', sign_id: 'quantity', label: '数量' }, __vModel__: 'c__shuliang', entityName: 'SalesOrderDetail' }
  const fields = [
    { __config__: { tagIcon: 'list', componentType: 'list', sign_id: 'lines', label: '明细', children: [{ type: 'drag', component: [quantity] }] } },
    { __config__: { componentType: 'button', button_type: 'pay', sign_id: 'pay', label: '支付' }, __vModel__: 'c__dingjin', __field__: '10' },
  ]
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { data: { entityName: '订单', hasDetail: 'SalesOrderDetail', fields } } })
  client.window().location.hash = `views/share/applets/render-index?entityName=SalesOrder&entityId=${order}&formtype=edit&layouttype=check`
  // Makes sure that lines can be added at first, so that the missing button at the end is due to
  // the order having been stored.
  await expect.element(client.screen.getByRole('button', { name: '新增一项' })).toBeVisible()
  await client.screen.getByRole('button', { name: '支付并提交 ¥10.00' }).click()
  // The label has lost its 并提交: the order is stored and the payment alone is left. Anything typed
  // into the lines now would not be sent, so neither the button nor the field may remain.
  await expect.element(client.screen.getByRole('button', { name: '支付 ¥10.00' })).toBeVisible()
  await expect.element(client.screen.getByRole('button', { name: '新增一项' })).not.toBeInTheDocument()
  await expect.element(client.screen.getByRole('textbox', { name: '数量' })).not.toBeInTheDocument()
})

test('what is typed into a line keeps to its pattern, too, and a line with nothing but a photo waits for that', async () => {
  const { screen, shows, window, goBack } = await openClient('views/home/index', { user: clerk })
  await shows('应用')
  // The pattern is text with its slashes, as a layout brings it. `1.5` fails because of the dot,
  // and the message is shown with the field's label in front.
  const whole = [{ pattern: '/^\\d+$/', message: '只能是整数' }]
  const component = [
    { __config__: { componentType: 'input', sign_id: '1', label: '件数', regList: whole }, __vModel__: 'c__shuliang', entityName: 'SalesOrderDetail' },
    { __config__: { componentType: 'upload', sign_id: '3', label: '照片' }, accept: 'image/*', __vModel__: 'c__tupian', entityName: 'SalesOrderDetail' },
  ]
  const fields = [
    { __config__: { componentType: 'list', tagIcon: 'list', sign_id: '2', label: '明细', children: [{ type: 'drag', component }] } },
  ]
  await prepareReply({ path: '/gw/entity/GetEntityLayout', reply: { data: { entityName: '订单', hasDetail: 'SalesOrderDetail', fields } } })
  window().location.hash = 'views/share/applets/render-index?entityName=SalesOrder&formtype=add&layouttype=order&operationtype=2'
  await screen.getByRole('button', { name: '新增一项' }).click()
  await screen.getByRole('textbox', { name: '件数' }).fill('1.5')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('件数只能是整数')
  // With the number gone, the photo is all that the line has.
  await screen.getByRole('textbox', { name: '件数' }).fill('')
  // The upload fails, so the line has no stored value at all. It must not pass for an empty line
  // that can be left out: submitting has to stop and name the file.
  await prepareReply({ path: '/gw/file/upload-direct', status: 500 })
  chooseFiles(window(), '现场.png')
  await screen.getByRole('button', { name: '添加图片' }).click()
  await screen.getByText('从手机相册选择').click()
  await shows('失败，点击重试')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('有文件没有上传成功')
  // Nor does it get lost without a word.
  await goBack()
  await shows('返回后信息不保存')
})
