/*
 * Fills in whole forms in a browser as a user would and checks the page, the address or the stored
 * record afterwards. Each test opens the home page, waits for a text on it and only then enters a
 * form by setting the address hash. Answers of the server are made to fail, wait or come late
 * before the step that asks for them. What was stored is read through the request functions, so
 * those checks do not rest on what a form displays.
 */
import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { chooseFiles, isTappedAtChange, openClient, prepareReply, releaseReply } from './client.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/**
 * What is passed as more is appended as it stands and has to begin with an ampersand:
 * '&entityId=7' for Product ends in name=Product&entityId=7.
 */
const formOf = (entity: string, more = '') => `#/views/universal/detail/universal-control?entity=${entity}&name=${entity}${more}`

/** The stored values of a product, by field. */
async function productOf(id: string) {
  const { data: { entityMessage } } = await req_genericEntityGetEntityData('Product', id)
  return Object.fromEntries(entityMessage.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
}

test('a product is typed, kept while nothing can be saved, saved once, and changed', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  window().location.hash = formOf('Product')
  const save = screen.getByRole('button', { name: '保存' })
  await save.click()
  await shows('“产品名称”不能为空')

  await screen.getByLabelText('产品名称').fill('激光雷达 LD-9')
  await screen.getByLabelText('标准单价').fill('1299.5')
  // A failed save must not cost the input: the name is still in its field, and the same button
  // serves for the next attempt.
  await prepareReply({ path: '/gw/customentity/add', status: 500 })
  await save.click()
  await shows('没有保存，请再次提交')
  await expect.element(screen.getByLabelText('产品名称')).toHaveValue('激光雷达 LD-9')
  // The reply is held so that going back happens while the save is under way. Nobody may be asked
  // then whether to drop the input, and the result is still announced once the reply is released.
  await prepareReply({ path: '/gw/customentity/add', held: true })
  await save.click()
  await shows('正在提交')
  await goBack()
  await releaseReply('/gw/customentity/add')
  await shows('创建数据成功')
  expect(text()).not.toContain('返回后信息不保存')
  await shows('建档')
  await shows('1,299.5')
  // The address now belongs to the page of the new record, which is the only place where the test
  // learns its id.
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!

  // Forgets the requests made so far, so that the list below holds only what opening the form for
  // editing loads.
  window().performance.clearResourceTimings()
  window().location.hash = formOf('Product', `&entityId=${id}`)
  await screen.getByLabelText('规格型号').fill('LD-9')
  // The layout stood on the page below already. Colleagues may have changed the record since: it is read anew, once.
  const asked = window().performance.getEntriesByType('resource').map(({ name }) => name)
  expect(asked.filter(name => /mobileLayout|GetEntityData/.test(name))).toEqual([expect.stringContaining('GetEntityData')])
  await save.click()
  await shows('更新数据成功')
  // Whoever is faster than the page below does not start from what it was.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', delay: 3000 })
  // The browser is back only a moment after the form has left; until then this is its address already.
  await expect.poll(() => window().location.hash).not.toContain('universal-control')
  window().location.hash = formOf('Product', `&entityId=${id}`)
  await expect.element(screen.getByLabelText('规格型号')).toHaveValue('LD-9')
  // The typed 1299.5 is stored with two decimals as 1299.50, although the page displayed it as
  // 1,299.5.
  expect(await productOf(id)).toMatchObject({ productName: '激光雷达 LD-9', price: '1299.50', c__guige: 'LD-9' })
})

test('who enters a product twice can overwrite the first with what they typed', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const { data } = await req_advReferenceList('Product', 'productName', 1, [])
  // The newest are in approval already.
  const { id } = data.data.at(-1)!
  // Taken before the form opens, as the comparison at the end needs the fields that overwriting
  // must leave alone.
  const before = await productOf(id)
  window().location.hash = formOf('Product')
  await screen.getByLabelText('产品名称').fill(before.productName!)
  await screen.getByLabelText('标准单价').fill('7700')
  await screen.getByRole('button', { name: '保存' }).click()
  await screen.getByRole('button', { name: '覆盖此数据' }).click()
  await shows('只有负责人和创建人可以提交审批')
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('更新数据成功')
  // These change with the save, so only their presence is checked. The other expected figure
  // follows from the typed price: 8701.00 is 1.13 times 7700.
  const modified = { modifiedBy: expect.anything(), modifiedOn: expect.anything(), c__maoli: expect.anything() }
  expect(await productOf(id)).toEqual({ ...before, ...modified, price: '7700.00', c__hanshuidanjia: '8701.00' })
})

test('a contact belongs to a customer that is found by typing, and whoever misses one makes it on the way', async () => {
  const { screen, shows, text, window, leaveDuring } = await openClient('views/home/index')
  await shows('销售订单')
  window().location.hash = formOf('Contact')
  const customer = screen.getByRole('textbox', { name: '所属客户' })
  const name = screen.getByRole('textbox', { name: '姓名' })
  await name.click()
  // In Safari, the key that ends a word comes after it.
  name.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true }))
  // The key code 229 marks a key that the input method still deals with. Such an Enter must leave
  // the focus where it is, while the plain one that follows moves it on to the customer.
  await expect.element(name).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(customer).toHaveFocus()
  await expect.element(customer).toHaveValue('')
  await customer.fill('科技')
  await expect.element(screen.getByRole('button', { name: '科技' }).first()).toBeVisible()
  // The watch has to start before the text changes, so its promise is kept here and awaited only
  // after the list was asked to change.
  const isLateTapTaken = isTappedAtChange(window(), '.aided-value li button')
  await customer.fill('远科')
  expect(await isLateTapTaken).toBe(false)
  // A text and Enter choose no record, even if the text fits one: the field asks for a choice
  // until a button of the list is tapped.
  await customer.fill('远科集团')
  await userEvent.keyboard('{Enter}')
  await shows('请选择“所属客户”')
  await screen.getByRole('button', { name: '佛山远科集团有限公司' }).click()
  // Where nobody types, the name stands as a text.
  await expect.element(customer).not.toHaveFocus()
  await shows('佛山远科集团有限公司')
  await customer.fill('没有这个')
  await shows('没有找到“没有这个”')
  // Typing in another field takes the focus away from the customer, whose text without a match
  // then gives way to the name chosen before.
  await screen.getByRole('textbox', { name: '姓名' }).fill('程一诺')
  await expect.element(customer).toHaveValue('佛山远科集团有限公司')

  // One picker opens, also for those who tap twice.
  await screen.getByRole('button', { name: '选择所属客户' }).dblClick()
  // With two pickers open there would be two buttons of this name, and the click would fail as
  // ambiguous.
  await screen.getByRole('button', { name: '新建客户' }).click()
  await screen.getByLabelText('客户名称').fill('桐庐远帆仪表厂')
  const address = screen.getByRole('textbox', { name: '公司地址' })
  await address.fill('城南街道18号')
  // Where the phone has no reception.
  window().navigator.geolocation.getCurrentPosition = (_found, fail) => fail?.({ code: 2 } as GeolocationPositionError)
  // The replaced function calls only the failure callback, with code 2 for a position that is
  // unavailable. The typed address has to survive that.
  await screen.getByRole('button', { name: '当前位置' }).click()
  await shows('没有获取到当前位置')
  await expect.element(address).toHaveValue('城南街道18号')
  await screen.getByRole('button', { name: '保存' }).click()
  // The saved customer is chosen in the contact form underneath, which has kept the name typed
  // before.
  await expect.element(customer).toHaveValue('桐庐远帆仪表厂')
  await expect.element(screen.getByRole('textbox', { name: '姓名' })).toHaveValue('程一诺')

  // Whoever does not wait for that reads that it is stored.
  await screen.getByRole('button', { name: '选择所属客户' }).click()
  await screen.getByRole('button', { name: '新建客户' }).click()
  await screen.getByLabelText('客户名称').fill('淳安水泵厂')
  await leaveDuring('/gw/customentity/add', () => screen.getByRole('button', { name: '保存' }).click())
  await expect.poll(text).toMatch(/“淳安水泵厂.*”创建数据成功/)

  // The contact is saved with the customer made first. The second one was stored after its form
  // had been left, and must not replace that choice.
  await screen.getByRole('button', { name: '保存' }).click()
  await expect.poll(() => window().location.hash).toContain('universal-detail')
  await shows('桐庐远帆仪表厂')
})

test('a record that a script withholds is not found by typing either', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await shows('应用')
  // Takes the number of the first order in the given state; the test relies on there being at
  // least one for each state it asks for.
  const orderIn = async (state: string) => {
    const { data } = await req_advReferenceList('SalesOrder', 'c__NOM', 1, [{ fieldName: 'c__dingdanzhuangtai', operator: '=', value: state }])
    return String(data.data[0]!.c__NOM)
  }
  const [open, cancelled] = [await orderIn('2'), await orderIn('5')]
  window().location.hash = formOf('e__ckjl')
  const order = screen.getByRole('textbox', { name: '销售订单' })
  // The scripts of a form may come after it: what was found before them is looked for again.
  await expect.poll(async () => {
    // Emptying the field first makes the same number a new input, so each round of the poll
    // searches again. The second that follows leaves time for the answer before the page is read.
    await order.fill('')
    await order.fill(cancelled)
    await new Promise(resolve => setTimeout(resolve, 1000))
    return text()
  }).toContain(`没有找到“${cancelled}”`)
  // The order in the other state is still found, which shows that the script narrows the search
  // rather than emptying it.
  await order.fill(open)
  await screen.getByRole('button', { name: open }).click()
  await expect.element(order).toHaveValue(open)
})

test('a picker that was opened at once offers only what the choice before it leaves', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await shows('应用')
  const { data: { data: [mine, ...others] } } = await req_advReferenceList('Contact', 'contactName,accountId', 1, [])
  // The contact must belong to somebody else, since it is the one that has to vanish from the list
  // once the customer counts.
  const other = others.find(({ accountId }) => accountId !== mine!.accountId)!
  window().location.hash = formOf('SalesOrder')
  const customer = screen.getByRole('textbox', { name: '客户', exact: true })
  await customer.fill(String(mine!.accountId))
  const found = screen.getByRole('button', { name: String(mine!.accountId) })
  // A new form first asks the same about its owner's department.
  await expect.element(found).toBeVisible()
  // While this answer is held, the picker opens with contacts of other customers, too. Releasing
  // it has to narrow the list that is already on the screen.
  await prepareReply({ path: '/gw/entity/GetEntityCascade', held: true })
  await found.click()
  await screen.getByRole('button', { name: '选择联系人' }).click()
  await shows(String(other.contactName))
  await releaseReply('/gw/entity/GetEntityCascade')
  await expect.poll(text).not.toContain(other.contactName)
  await shows(String(mine!.contactName))
})

test('a visit is not saved without a file that belongs to it, and keeps whom and what its report mentions', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  await shows('销售订单')
  window().location.hash = formOf('e__bfjl')
  await screen.getByLabelText('拜访主题').fill('样机演示')
  const customer = screen.getByRole('textbox', { name: '拜访客户' })
  await customer.fill('没有这个')
  await shows('没有找到“没有这个”')
  // What lies below an open list hears the tap that closes it.
  await screen.getByLabelText('拜访地区').click()
  for (const name of ['浙江省', '杭州市', '西湖区']) await screen.getByRole('button', { name }).last().click()
  await customer.fill('远科集团')
  await screen.getByRole('button', { name: '佛山远科集团有限公司' }).click()
  await screen.getByRole('button', { name: '需求调研' }).click()
  await screen.getByRole('button', { name: '产品演示' }).click()

  await screen.getByRole('textbox', { name: '会议纪要' }).fill('请跟进 ')
  await screen.getByRole('button', { name: '提醒同事' }).click()
  await screen.getByRole('checkbox').nth(1).click()
  await screen.getByRole('button', { name: '完成（1）' }).click()
  await screen.getByRole('button', { name: '提醒同事' }).click()
  // The first choice is still ticked when the list opens again, so this tap takes it away and the
  // next one sets another. The count is therefore 1 and not 2, and the text ends up with a single
  // mention.
  await screen.getByRole('checkbox').nth(1).click()
  await screen.getByRole('checkbox').nth(2).click()
  await screen.getByRole('button', { name: '完成（1）' }).click()
  await screen.getByRole('button', { name: '标签' }).click()
  await screen.getByRole('button', { name: '紧急' }).click()

  chooseFiles(window(), '报价.txt', '图纸.txt')
  // Only one of the two uploads gets this answer, so the form holds a finished file beside a
  // failed one.
  await prepareReply({ path: '/gw/file/upload-direct', status: 500 })
  await screen.getByRole('button', { name: '添加附件' }).first().click()
  // Both have come to an end, one in vain; until then, the form asks to wait.
  for (const end of ['失败，点击重试', '2B']) await shows(end)
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('有文件没有上传成功，请重试或删除')
  // Tapping the failed file uploads it again without choosing it anew, and the refusal disappears
  // by itself once both are done.
  await screen.getByText('失败，点击重试').click()
  for (const name of ['报价.txt', '图纸.txt']) await shows(`${name}\n2B`)
  await expect.poll(text).not.toContain('有文件没有上传成功')
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('样机演示')

  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  const { data: { entityMessage } } = await req_genericEntityGetEntityData('e__bfjl', id)
  const valueOf = (name: string) => entityMessage.find(({ fieldName }) => fieldName === name)
  // The purposes were tapped the other way round, so the stored order is not that of the taps.
  expect(valueOf('c__baifangmudi')!.fieldValue).toBe('产品演示,需求调研')
  expect(valueOf('c__yangpintiaoma')!.fieldValue).toMatch(/^\d+$/)
  // Text, tags and files of the report are kept together in this field. The pattern below allows
  // exactly one mention after the typed words, and the files stay in the order in which they were
  // chosen, although one needed a second attempt.
  const { content, tags, files } = valueOf('c__jiyao')!.follow_OA!
  expect([content, tags]).toEqual([expect.stringMatching(/^请跟进 @\S+ $/), '紧急'])
  expect(files!.fieldValue).toMatch(/报价\.txt\|\|\|.*图纸\.txt/)
  expect(valueOf('c__baifangdiqu')!.fieldValue).toBe('浙江省,杭州市,西湖区')
})

test('what was read out of a text fills the next form of its kind, with the records that it names', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const { data: { data: [customer] } } = await req_advReferenceList('Account', 'accountName', 1, [])
  const { data: { data: [product] } } = await req_advReferenceList('Product', 'productName', 1, [{ fieldName: 'c__zhuangtai', operator: '=', value: '1' }])
  const item = (fieldName: string, fieldValue: unknown) => ({ fieldName, fieldValue })
  // The customer is given by name, the product by id and the contact by a name that nobody has,
  // which must not keep the other items from being filled in.
  const read = (entityName: string) => localStorage.setItem('ai-form-data', JSON.stringify({
    entityName,
    mainData: [
      item('accountId', customer!.accountName), item('contactId', '没有这个人'), item('c__jiesuanfangshi', '货到付款'), item('description', '尽快发货'),
      item('c__tupian', [{ params: { urlForSave: 'shop/1.svg' } }]),
    ],
    detailData: [[item('productId', product!.id), item('c__shuliang', 12)], [item('c__danwei', 1)]],
  }))

  read('SalesOrder')
  window().location.hash = formOf('SalesOrder')
  await expect.element(screen.getByLabelText('客户', { exact: true })).toHaveValue(customer!.accountName)
  await expect.element(screen.getByLabelText('备注')).toHaveValue('尽快发货')
  await expect.element(screen.getByLabelText('产品', { exact: true }).first()).toHaveValue(product!.productName)
  await expect.element(screen.getByRole('textbox', { name: '数量' }).first()).toHaveValue('12')
  await shows('货到付款')
  // What was read serves one form only and is gone once that form has taken it.
  expect(localStorage.getItem('ai-form-data')).toBeNull()

  // Data of another entity must not fill an order, but is removed all the same and so cannot turn
  // up in a later form.
  read('Product')
  // The extra parameter makes the address differ from the present one; setting the same hash again
  // would open nothing.
  window().location.hash = formOf('SalesOrder', '&again=1')
  await expect.poll(() => localStorage.getItem('ai-form-data')).toBeNull()
  await expect.element(screen.getByLabelText('备注').last()).toHaveValue('')
})
