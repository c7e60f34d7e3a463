/*
 * Works with forms that are drawn from layouts sent by the server, and checks what they show, what
 * they send and what is stored in the end. Some tests use the layouts the server offers, others
 * prepare a small layout of their own and then move the client to the form page. Many tests hold
 * back, lose or spoil single answers to see that a record is neither stored twice nor reported
 * wrongly. Stored results are read through newest, which returns one full record, and found, which
 * returns the hits for a keyword.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { clerk, isAsked, loseAnswer, openClient, prepareReply, releaseReply } from './client.ts'
import { advQuery } from '@/services/advQuery.ts'
import { req_add, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

const forms = 'renderer/views/vehicle/Index'

async function newest(entity: string, keyword = '') {
  // Descending by creation with a page size of one gives the latest record. The search supplies
  // only its id; the fields and lines come from the second request.
  const { data } = await advQuery({ entity, keyword, fields: 'createdOn', page: 1, size: 1, sort: { field: 'createdOn', ascending: false } })
  const record = await req_genericEntityGetEntityData(entity, data.data[0]!.id)
  // Unlike a reader that prefers labels, this keeps raw values, so references appear as keys and
  // choices as codes. A record without details gets an empty list, so its length can always be
  // checked.
  return {
    ...Object.fromEntries(record.data.entityMessage.map(({ fieldName, fieldValue }) => [fieldName, fieldValue])),
    lines: record.data.detail?.detailMessages ?? [],
  } as Record<string, string> & { lines: object[] }
}

const found = async (entity: string, keyword: string) => (await advQuery({ entity, keyword, fields: 'createdOn', page: 1 })).data.data

test('a payment names what is missing, is stored once although its answer got lost, and an equal one from before is another', async () => {
  const { screen, shows, text, isUncovered, window } = await openClient(forms)
  await screen.getByLabelText('摘要').fill('小麦粉货款')
  await screen.getByLabelText('支出金额').fill('1200')
  // The field is absent until a type of expense is confirmed, and then it is required, as the
  // failed submit shows.
  expect(text()).not.toContain('付款期次')
  await screen.getByText('支出类型').click()
  await screen.getByRole('button', { name: '确认' }).click()
  // The picker has to be gone before the next click, which would otherwise land on what still
  // covers the form.
  await isUncovered()
  const submit = screen.getByRole('button', { name: '提交' })
  await submit.click()
  await shows('付款期次必填')

  await screen.getByLabelText('付款期次').fill('2')
  // The server stores the payment but its answer never arrives. The form still has to come to a
  // success message instead of inviting a second submit.
  loseAnswer(window(), '/gw/customentity/add')
  await submit.click()
  await shows('数据添加成功')
  expect(await newest('e__fkjl')).toMatchObject({ c__zhaiyao: '小麦粉货款', c__fukuanqici: '2' })
  await screen.getByRole('button', { name: '继续添加' }).click()
  await expect.element(screen.getByLabelText('摘要')).toHaveValue('')

  // On the user's other phone.
  await req_add('e__fkjl', { c__zhaiyao: '打车费', c__zhichujine: '35' })
  await screen.getByLabelText('摘要').fill('打车费')
  await screen.getByLabelText('支出金额').fill('35')
  // This time the request fails without storing anything, while an equal payment already exists.
  // Taking that one for its own would make the form report a success that never happened.
  await prepareReply({ path: '/gw/customentity/add', status: 502 })
  await submit.click()
  await shows('没有保存，请再次提交')
  await submit.click()
  await shows('数据添加成功')
  // One was added by the direct request and one by the second submit. A single hit would mean that
  // the form had mistaken the older payment for its own.
  expect(await found('e__fkjl', '打车费')).toHaveLength(2)
})

test('an earlier order brings its lines, whose total follows, and the new one has them all, also while answers come without data', async () => {
  const { screen, shows, text, isUncovered } = await openClient(forms)
  await screen.getByRole('button', { name: '下单' }).click()
  await shows('订单明细1')
  // Asked with the first line, and before the order goes out.
  await prepareReply({ path: '/gw/get/entityInfo', times: 2, reply: { data: null } })
  await screen.getByRole('button', { name: '选择客户' }).click()
  await screen.getByText('杭州远科新能源有限公司').click()
  await isUncovered()
  await screen.getByRole('button', { name: '选择参照订单' }).click()
  // The eight digits in the middle are left open, so the order is found by its beginning and its
  // end.
  await screen.getByText(/^XS\d{8}0420$/).click()
  await shows('订单明细10')
  // Returns the figure as text, thousands separators included, which is enough to see whether it
  // changed.
  const total = () => /合计\s+([\d,.]+)/.exec(text())![1]!
  // The total follows the lines with a delay. Reading it while it is still 0.00 would let the
  // later comparison pass for the wrong reason.
  await expect.poll(total).not.toBe('0.00')
  const before = total()
  await screen.getByLabelText('数量').first().fill('50')
  await expect.poll(total).not.toBe(before)

  await screen.getByText('下单日期').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()
  // An answer without data must not count as a success. The user reads that it was incomplete, and
  // the next submit goes on to the choice of an approval.
  await prepareReply({ path: '/gw/entity/addWithDetail', reply: { data: null } })
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('没有收到完整的数据')
  await screen.getByRole('button', { name: '提交' }).click()
  await screen.getByText('订单审批').click()
  await shows('数据添加成功')
  const order = await newest('SalesOrder')
  expect(order).toMatchObject({ c__dingdanzhuangtai: '1' })
  // As many as the form showed when the earlier order was taken over, so no line was dropped on
  // the way.
  expect(order.lines).toHaveLength(10)
})

/** Opens a form that lacks nothing but its changes: a visit to the first customer. */
async function openVisit({ window, screen }: Awaited<ReturnType<typeof openClient>>) {
  // The customer's key is needed because the layout below hands it to the form as a default.
  const [{ id }] = (await advQuery({ entity: 'Account', fields: 'accountName', page: 1, size: 1 })).data.data as [{ id: string }]
  // Each entry becomes an input whose gid, label and field are the same word, so the tests can
  // find it with getByLabelText('c__zhuti').
  const form = Object.entries({ c__zhuti: '回访', c__kehu: id, c__baifangfangshi: '2', c__baifangshijian: '2026-03-05 10:00' })
    .map(([field, defaultvalue]) => ({ type: 'ConfigInput', gid: field, visible: true, label: { text: field }, datasource: { field, defaultvalue } }))
  const datasource = [{ name: 'main', type: 'entity', ismain: true, entityname: 'e__bfjl' }]
  const content = JSON.stringify({ datajson: [{ type: 'ConfigContainerForm', gid: 'form', usesubmit: true, datasource, form }] })
  await prepareReply({ path: '/gw/entity/GetEntityLayoutById', times: 9, reply: { data: { content } } })
  // The layout reply must be waiting before this, since arriving on the page asks for it. Setting
  // the hash adds the # by itself.
  window().location.hash = forms
  await expect.element(screen.getByLabelText('c__zhuti')).toBeVisible()
}

test('whoever goes on while a record is on its way is asked on its own page, or reads that it is saved; keys change nothing', async () => {
  const client = await openClient('views/home/index')
  const { screen, shows, text, window, isUncovered, goBack } = client
  await shows('应用')
  await openVisit(client)
  const path = '/gw/customentity/add'
  // Fills in a subject and returns while the save is still in flight: the answer is held first,
  // then the click sends the request, and isAsked confirms that it went out. The key pressed after
  // that must leave the subject as it was.
  const submit = async (subject: string) => {
    await screen.getByLabelText('c__zhuti').fill(subject)
    await prepareReply({ path, held: true })
    await screen.getByRole('button', { name: '提交' }).click()
    await isAsked(path)
    await userEvent.keyboard('9')
    await expect.element(screen.getByLabelText('c__zhuti')).toHaveValue(subject)
  }
  await submit('看样机')
  window().location.hash = 'views/my/about'
  await releaseReply(path)
  await shows('”添加成功')
  // The message reaches the user on the page they went to, but the question whether to add another
  // record stays with the form. It is found there after going back.
  expect([window().location.hash, text()]).toEqual([expect.stringContaining('about'), expect.not.stringContaining('继续添加')])
  await goBack()
  await screen.getByRole('button', { name: '继续添加' }).click()
  await isUncovered()
  // This is the default from the layout, not 看样机, so a new form has been started.
  await expect.element(screen.getByLabelText('c__zhuti')).toHaveValue('回访')

  await submit('谈价格')
  await goBack()
  // Leaving a form during a save has to be confirmed. After that the form is given up, so its
  // questions may not turn up on the home page, even though the record is saved.
  await screen.getByRole('button', { name: '确认' }).click()
  await releaseReply(path)
  await shows('”添加成功')
  expect([window().location.hash, text()]).toEqual(['#/views/home/index', expect.not.stringMatching(/如需审批|继续添加/)])
  expect(await newest('e__bfjl')).toMatchObject({ c__zhuti: '谈价格', auditState: '0' })
})

test('a record that was corrected while its answer was late is shown to its user, and waits for no approval', async () => {
  const client = await openClient('views/my/my')
  const { screen, shows, text, window } = client
  await openVisit(client)
  await screen.getByLabelText('c__zhuti').fill('回访客户')
  // The first one tells what the user had before.
  const search = '/gw/entity/adv-queryZn'
  // Searches are answered in the order prepared. The first goes through almost at once; the
  // second, which checks after the lost answer whether the record exists, waits until it is
  // released.
  await prepareReply({ path: search, delay: 1 })
  await prepareReply({ path: search, held: true })
  loseAnswer(window(), '/gw/customentity/add')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('正在核对是否已经保存')
  // Changed while the check is running, so the form no longer matches what was sent. The stored
  // record still says 回访客户.
  await screen.getByLabelText('c__zhuti').fill('看样机')
  await releaseReply(search)
  // The usual success message would wrongly cover the correction as well, so the user is offered
  // the stored record to look at.
  await screen.getByRole('button', { name: '查看' }).click()
  await expect.poll(() => window().location.hash).toContain('e__bfjl')
  await shows('回访客户')
  expect(text()).not.toContain('数据添加成功')
  expect(await newest('e__bfjl')).toMatchObject({ c__zhuti: '回访客户', auditState: '' })
})

test('a clerk fills in what the rights leave them, and nothing else', async () => {
  const { screen, shows, text } = await openClient(forms, { user: clerk })
  await screen.getByRole('button', { name: '新客户' }).click()
  await screen.getByRole('tab', { name: '经营情况' }).click()
  await shows('累计成交')
  // A neighbouring field has to be visible first; otherwise the missing credit limit could just
  // mean that the tab has not been drawn yet.
  expect(text()).not.toContain('信用额度')
  await screen.getByLabelText('客户名称').fill('宁波晨光食品有限公司')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('数据添加成功')
  expect(await newest('Account')).toMatchObject({ accountName: '宁波晨光食品有限公司' })
})

test('titles that stand beside their values leave a field of any width the room to type in it', async () => {
  const { screen } = await openClient(forms)
  await screen.getByRole('button', { name: '新客户' }).click()
  // The part of the row that is left to the value: an input of 240 pixels in a field of 360 gives
  // about 0.67. closest climbs from the input to the row around it.
  const share = (label: string) => {
    const value = screen.getByLabelText(label).element()
    return value.clientWidth / value.closest('.form-field')!.clientWidth
  }
  await expect.element(screen.getByLabelText('客户简称')).toBeVisible()
  // The second argument of expect adds the label to a failure, which tells which of the three
  // fields was too narrow.
  for (const label of ['客户名称', '客户简称', '跟进阶段']) expect(share(label), label).toBeGreaterThan(0.6)
  // The upper bound proves that the title still stands beside the input; placed above it, the
  // input would take nearly the whole width.
  expect(share('客户名称')).toBeLessThan(0.72)
})

test('whoever turns the phone signs under their finger, and keeps what they have written', async () => {
  const { screen, settles } = await openClient(forms)
  await screen.getByRole('button', { name: '拜访' }).click()
  await screen.getByRole('button', { name: '签名' }).click()
  const paper = screen.getByLabelText('客户签名').last()
  // Positions are worked out from the size of the element, so it has to stop moving before the
  // first stroke.
  await settles(paper)
  /** Writes across the paper, at this part of its height. */
  async function write(height: number) {
    // Measured anew for each stroke, because turning the phone changes the size. On a paper 500
    // wide the stroke runs from 100 to 400.
    const { clientWidth, clientHeight } = paper.element()
    const at = (width: number) => ({ x: clientWidth * width, y: clientHeight * height })
    await userEvent.dragAndDrop(paper, paper, { sourcePosition: at(0.2), targetPosition: at(0.8) })
  }
  // Reads one pixel at three quarters of the width, which lies inside a stroke from 0.2 to 0.8. It
  // uses the canvas's own width and height, as image data is addressed in bitmap pixels, not in
  // layout pixels. A dark red channel counts as ink; a transparent pixel reads 0 and would count
  // too, so blank paper has to be painted light.
  const isWritten = (height: number) => {
    const canvas = paper.element() as HTMLCanvasElement
    const { data } = canvas.getContext('2d')!.getImageData(canvas.width * 0.75, canvas.height * height, 1, 1)
    return data[0]! < 128
  }
  // Turned while the paper is open, so the stroke must follow the new measures. Turning back
  // afterwards resizes the paper a second time with ink on it.
  await page.viewport(812, 375)
  await write(0.5)
  expect(isWritten(0.5)).toBe(true)
  await page.viewport(375, 812)
  await write(0.8)
  // The stroke from before the turn is still at half height, the new one is where the finger went,
  // and the height nobody touched is blank.
  expect([0.5, 0.8, 0.2].map(isWritten)).toEqual([true, true, false])
})

test('the register of companies fills the fields that the layout names', async () => {
  const { screen, shows } = await openClient(forms)
  await screen.getByRole('button', { name: '拜访' }).click()
  await screen.getByRole('tab', { name: '对方联系方式' }).click()
  await screen.getByLabelText('工商名称').fill('启源')
  await screen.getByRole('button', { name: '查询工商信息' }).click()
  await screen.getByText('杭州启源智能装备有限公司').click()
  await screen.getByRole('button', { name: '使用这些信息' }).click()
  await shows('拜访编号')
  // The search word has been replaced by the full registered name, and the phone was never typed,
  // so both come from the chosen company.
  await expect.element(screen.getByLabelText('工商名称')).toHaveValue('杭州启源智能装备有限公司')
  await expect.element(screen.getByLabelText('电话', { exact: true })).toHaveValue('0571-86990120')
})

test('lines that the server refuses are named, and go out again alone; whoever deletes one that did not arrive has none of it', async () => {
  const { screen, shows, window, isUncovered } = await openClient(forms)
  // Nobody tells what the default department is called.
  await prepareReply({ path: '/gw/user/bizunit-tree', times: 9, reply: { error_code: 1, error_msg: '系统繁忙' } })
  await screen.getByRole('button', { name: '拜访' }).click()
  await screen.getByRole('button', { name: '选择拜访客户' }).click()
  await screen.getByText('杭州远科新能源有限公司').click()
  // This figure belongs to the chosen customer. Waiting for it keeps late answers from arriving in
  // the middle of the typing below.
  await shows('184947.80')
  await screen.getByLabelText('拜访主题').fill('看样机')
  await isUncovered()
  await screen.getByText('拜访时间').click()
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()
  await screen.getByText('出差期间').click()
  await screen.getByRole('button', { name: '确认' }).click()
  // A period asks twice, and the dialog for its end carries a name of its own, which keeps this
  // click from hitting the one for its beginning.
  await screen.getByRole('dialog', { name: '出差期间：结束' }).getByRole('button', { name: '确认' }).click()
  await isUncovered()
  await screen.getByLabelText('姓名').fill('钱多多')
  await screen.getByRole('button', { name: '新增一项' }).click()
  // The second contact gets a phone but no name. The line is therefore not blank, and the server
  // refuses it for the missing name.
  await screen.getByRole('textbox', { name: '手机' }).last().fill('13911113333')
  const submit = screen.getByRole('button', { name: '提交' })
  await submit.click()
  await shows('新联系人2：“姓名”不能为空')
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()

  await screen.getByLabelText('姓名').last().fill('周多余')
  await screen.getByRole('button', { name: '新增一项' }).click()
  await screen.getByLabelText('姓名').last().fill('孙小小')
  // From here on only the requests of the second submit are counted.
  window().performance.clearResourceTimings()
  // Meets the first request of that submit, which is the corrected second contact. The third one
  // after it still goes through.
  await prepareReply({ path: '/gw/customentity/add', status: 502 })
  await submit.click()
  await shows('新联系人2：')
  const sent = window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('/customentity/add'))
  // Two requests, both for contacts: the refused line and the added one. The visit and the first
  // contact arrived with the first submit, and sending them again would double them.
  expect(sent.map(({ name }) => new URL(name).searchParams.get('entity'))).toEqual(['Contact', 'Contact'])
  await screen.getByRole('button', { name: '确认' }).click()
  await isUncovered()

  await screen.getByText('周多余').click()
  await screen.getByRole('button', { name: '删除' }).click()
  await screen.getByRole('dialog').getByRole('button', { name: '确' }).click()
  await isUncovered()
  await submit.click()
  await shows('数据添加成功')
  // The deleted line was never stored, so nothing is left of it, and the one that had arrived was
  // not sent again by the last submit.
  expect(await found('Contact', '孙小小')).toHaveLength(1)
  expect(await found('Contact', '周多余')).toEqual([])
  // The default department was kept by its key, although its name could not be looked up.
  expect(await newest('e__bfjl')).toMatchObject({ c__zhuti: '看样机', c__xiezhubumen: '030-100100006' })
})

test('an element for people whose source names nobody offers all colleagues', async () => {
  const { screen, window, isUncovered } = await openClient('views/my/my')
  const element = (text: string, datasource: object) => ({ type: 'ConfigEmployee', gid: text, visible: true, label: { text }, datasource })
  // The first element has no source at all, the second points to the record's own entity. Neither
  // says where people come from, so both have to fall back to all colleagues.
  const form = [element('跟进人', {}), element('陪同人', { datasource: 'main', field: 'c__genjinren' })]
  const datasource = [{ name: 'main', type: 'entity', ismain: true, entityname: 'e__bfjl' }]
  const content = JSON.stringify({ datajson: [{ type: 'ConfigContainerForm', gid: 'form', datasource, form }] })
  await prepareReply({ path: '/gw/entity/GetEntityLayoutById', times: 9, reply: { data: { content } } })
  window().location.hash = forms
  for (const name of ['跟进人', '陪同人']) {
    await screen.getByRole('button', { name: `选择${name}` }).click()
    await screen.getByText('林晓雯').click()
    // Without exact, the label 跟进人 would also match the button 选择跟进人.
    await expect.element(screen.getByLabelText(name, { exact: true })).toHaveValue('林晓雯')
    await isUncovered()
  }
})

test('a default customer who is given by name brings what belongs to them, and nobody reads that they are gone', async () => {
  const { screen, text, window } = await openClient('views/my/my')
  const form = [
    { type: 'ConfigReference', gid: 'customer', visible: true, label: { text: '客户' }, datasource: { field: 'c__kehu', datasource: 'customers', defaultvalue: '杭州远科新能源有限公司' } },
    { type: 'ConfigInput', gid: 'phone', visible: true, label: { text: '电话' }, datasource: { field: 'c__dianhua' } },
  ]
  // The default above is a name, not a key. The second source says how to resolve it: match
  // accountName in Account, and use accountId as the key.
  const datasource = [
    { name: 'main', type: 'entity', ismain: true, entityname: 'e__bfjl' },
    { name: 'customers', type: 'entity', entityname: 'Account', fieldname: 'accountName', showfield: 'accountName', primarykey: 'accountId' },
  ]
  const content = JSON.stringify({ datajson: [{ type: 'ConfigContainerForm', gid: 'form', datasource, form }] })
  await prepareReply({ path: '/gw/entity/GetEntityLayoutById', times: 9, reply: { data: { content } } })
  // The slow searches leave the customer unresolved for a while, the time in which the form might
  // wrongly call them gone.
  await prepareReply({ path: '/gw/entity/adv-queryZn', times: 2, delay: 400 })
  window().location.hash = forms
  await expect.element(screen.getByLabelText('电话')).not.toHaveValue('')
  expect(text()).not.toContain('不存在')
})

test('what is known of a chosen customer stands in elements of every kind and is saved so, without an approval that the company does not use', async () => {
  const { screen, shows, isUncovered, window } = await openClient('views/my/my')
  // Links an element to the record of Account whose accountId equals the value of the element
  // customer, and takes the field showfield from it.
  const ofCustomer = (showfield: string) =>
    ({ linkdata: { entity: 'Account', conditions: [{ componentid: 'customer', entityfield: 'accountId' }], showfield, triggerTiming: [1] } })
  // The link or source passed as more is merged into datasource beside the field, so one helper
  // serves elements of every type.
  const element = (type: string, gid: string, label: string, field: string, more: object) =>
    ({ type, gid, visible: true, label: { text: label }, datasource: { field, ...more } })
  const form = [
    element('ConfigReference', 'customer', '拜访客户', 'c__kehu', { datasource: 'customers' }),
    element('ConfigEmployee', 'owner', '跟进人', 'c__genjinren', ofCustomer('owningUser')),
    element('ConfigDepartment', 'unit', '协助部门', 'c__xiezhubumen', ofCustomer('owningBusinessUnit')),
    element('ConfigLocation', 'place', '拜访地点', 'c__baifangdidian', ofCustomer('c__dizhi')),
    ...Object.entries({ c__zhuti: '回访', c__baifangfangshi: '2', c__baifangshijian: '2026-03-05 10:00' })
      .map(([field, defaultvalue]) => element('ConfigInput', field, field, field, { defaultvalue })),
  ]
  const datasource = [
    { name: 'main', type: 'entity', ismain: true, entityname: 'e__bfjl' },
    { name: 'customers', type: 'entity', entityname: 'Account', fieldname: 'accountName', showfield: 'accountName', primarykey: 'accountId' },
  ]
  const content = JSON.stringify({ datajson: [{ type: 'ConfigContainerForm', gid: 'form', usesubmit: true, datasource, form }] })
  await prepareReply({ path: '/gw/entity/GetEntityLayoutById', times: 9, reply: { data: { content } } })
  const setting = '/gw/entity/entitySetting'
  // Says that this company uses no approvals, so the save below must end without asking for one.
  await prepareReply({ path: setting, reply: { data: { isUseAuditFlow: false } } })
  // Once when they are chosen, and twice for the first save.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', times: 3, status: 502 })
  window().location.hash = forms
  await screen.getByRole('button', { name: '选择拜访客户' }).click()
  await screen.getByText('杭州远科新能源有限公司').click()
  await expect.element(screen.getByLabelText('跟进人', { exact: true })).toHaveValue('韩梅')
  await screen.getByRole('button', { name: '提交' }).click()
  // With the mappings still failing, the first submit stops at a dialog about the customer. Going
  // back from it leaves the form as it was, and the second submit succeeds.
  await screen.getByRole('dialog', { name: '拜访客户' }).getByRole('button', { name: '返回' }).click()
  await isUncovered()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('数据添加成功')
  const { c__genjinren, c__xiezhubumen, c__baifangdidian, auditState } = await newest('e__bfjl')
  expect(auditState).toBe('')
  // The elements show names such as 韩梅, but the record has to receive keys. Only their beginnings
  // are checked.
  expect([c__genjinren, c__xiezhubumen]).toEqual([expect.stringMatching(/^027-/), expect.stringMatching(/^030-/)])
  // An address, two dollar signs and then the coordinates. A place copied from the customer must
  // keep this whole form, not just the readable address.
  expect(c__baifangdidian).toMatch(/^杭州市滨江大道428号\$\$120\.[\d,.]+$/)

  // Then the company switches it on. The next form learns that as it opens: its save does not wait for it.
  const phone = window() as Window & typeof globalThis
  const sixMinutes = 6 * 60_000
  // Only the client's clock runs ahead, by 360000 ms, so that a setting it remembers is due to be
  // read again. The Date.now called inside is the test's own; replacing that one would make it
  // call itself forever.
  phone.Date.now = () => Date.now() + sixMinutes
  // Without a reply of its own this leaves the answer to the server and lets isAsked notice the
  // request.
  await prepareReply({ path: setting })
  await screen.getByRole('button', { name: '继续添加' }).click()
  await isAsked(setting)
  // Any further request for the setting would now hang. That the save still finishes shows that it
  // uses what was learned when the form opened.
  await prepareReply({ path: setting, held: true })
  await screen.getByRole('button', { name: '选择拜访客户' }).click()
  await screen.getByText('杭州远科新能源有限公司').click()
  await expect.element(screen.getByLabelText('跟进人', { exact: true })).toHaveValue('韩梅')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('数据添加成功')
  expect((await newest('e__bfjl')).auditState).not.toBe('')
})

test('defaults are read by their names; categories, departments and areas are chosen level by level', async () => {
  const { screen, shows, text, isUncovered } = await openClient(forms)
  await screen.getByRole('button', { name: '拜访' }).click()
  // The default department appears by its name before anything has been chosen.
  await shows('技术服务部')
  await screen.getByText('关注产品分类').click()
  await screen.getByText('机械传动').click()
  await screen.getByText('减速机').click()
  // A category shows its whole path, joined by >, whereas the department chosen below shows its
  // last level alone.
  await shows('机械传动>减速机')
  await isUncovered()
  await screen.getByText('协助部门').click()
  await screen.getByText('销售中心').click()
  await screen.getByText('华东销售部').click()
  await expect.poll(text).toMatch(/协助部门\s+华东销售部/)
  await isUncovered()
  await screen.getByText('拜访地区').click()
  // The choice may end at the province; 确定 accepts it without a city or district.
  await screen.getByText('浙江省').click()
  await screen.getByRole('button', { name: '确定' }).click()
  await expect.poll(text).toMatch(/拜访地区\s+浙江省/)
})

test('forms stand as the user arranged them, and new ones behind', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await shows('应用')
  const chosen = (layoutId: string, state?: unknown) => ({ layoutId, layoutName: layoutId, layoutIcon: '', state })
  // Three cases in one list: a form that no longer exists, one that was hidden with the state '0',
  // and one without a state, which counts as shown.
  const rememberContext = [chosen('gone', 1), chosen('drawn-order', '0'), chosen('drawn-customer')]
  await prepareReply({ path: '/gw/userrememberlayout/getUserRememberlayout', reply: { error_code: 0, error_msg: '', data: [{ rememberContext }] } })
  window().location.hash = `#/${forms}`
  await shows('客户名称')
  // match returns the names in the order in which they stand on the page. The remembered form
  // comes first under its remembered name, and 付款 and 拜访, which the arrangement does not know,
  // follow. The hidden order is missing under both of its names, and so is the form that is gone.
  const tabs = text().match(/drawn-customer|drawn-order|gone|付款|拜访|下单/g)
  expect(tabs).toEqual(['drawn-customer', '付款', '拜访'])

  // Whoever has hidden all of them finds the way back.
  await screen.getByRole('button', { name: '设置' }).click()
  // Each switch is on at first, so one click hides its form; three clicks leave none.
  for (const form of ['drawn-customer', '付款', '拜访']) await screen.getByRole('switch', { name: `显示${form}` }).click()
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('暂无布局')
  await screen.getByRole('button', { name: '设置' }).click()
  // The settings open again from the empty page, which would otherwise be a dead end.
  await shows('长按拖动可调整顺序')
})
