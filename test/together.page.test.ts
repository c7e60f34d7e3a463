/*
 * Saves forms and approvals in a real browser against a prepared server while a second person
 * changes the same records or the answer gets lost. The tests open a form, type into it, write to
 * the server directly with the req_ functions as the colleague would, then save and compare what
 * is stored with what both people wanted. Order matters throughout: what is stored before a form
 * opens is the state it starts from, what is stored afterwards is the colleague's change. Replies
 * are lost, held or replaced by path, and have to be arranged before the request goes out. A save
 * that resolves to null has left something undone in its form; otherwise it gives the id of the
 * record and whether it was created or updated.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { clerk, isAsked, loseAnswer, manager, prepareReply, releaseReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { type DocumentValue, type FieldFile, plainText } from '@/fields/control.ts'
import { entriesIn, entryOf } from '@/fields/serialNumbers/entries.ts'
import { keepPage, navigateBack, pause } from '@/platform/index.ts'
import { createApproval } from '@/record/approval/approval.ts'
import { customer } from '@/record/families/customer.ts'
import { trade } from '@/record/families/trade/index.ts'
import { universal } from '@/record/families/universal.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_add, req_detelt, req_genericEntityGetEntityData, req_universalEntityUpdate, req_updateWithDetail } from '@/services/universal/records.ts'
import { getSerialNumber } from '@/services/universal/trade.ts'

/**
 * Many tests share this stored order. They count on it having at least two lines and two attached
 * files, and on its first line having a product, so test data that changes must keep these.
 */
const order = '005-100100420'

// The promise is returned so that vitest waits for it before the test starts. Tests that need
// another user or shop call startAfresh again themselves, as their first step.
beforeEach(() => startAfresh(manager))

/**
 * Turns the server's list of name and value pairs into one object. If a name came twice the later
 * value would win, and a field without a value becomes undefined.
 */
const valuesIn = (fields: { fieldName: string; fieldValue?: string }[]) => Object.fromEntries(fields.map(field => [field.fieldName, field.fieldValue]))

/**
 * Asks the server itself, past any open form, so that it shows what is really stored. An entity
 * without details gets an empty list of lines. The cast promises a string for whatever name is
 * asked, though a field may be missing, which is why callers use defaults or an exclamation mark.
 */
async function read(id: string, entity = 'SalesOrder') {
  const { data } = await req_genericEntityGetEntityData(entity, id)
  return { ...valuesIn(data.entityMessage), lines: (data.detail?.detailMessages ?? []).map(valuesIn) } as Record<string, string> & { lines: Record<string, string>[] }
}

/**
 * Tests take this list before and after a save and filter out the known ids, which leaves the
 * records that were made meanwhile. That shows a record stored twice, which the result of the save
 * alone would not.
 */
const idsOf = async (entity: string) => (await req_advReferenceList(entity, 'createdOn', 1, [])).data.data.map(({ id }) => id)

/** The server saves, but its answer does not arrive. */
function saveUnanswered(form: OpenForm, path: string) {
  // The loss has to be arranged before save sends its request. Only requests to this path are
  // meant, so the others that a save makes, such as its checks and readings, still get their
  // answers.
  loseAnswer(window, path)
  return form.save()
}

/** The same, with what happens before the client learns that. */
async function saveSlowly(form: OpenForm, path: string, meanwhile: () => unknown) {
  // The steps depend on each other: the reply is held before the save begins, and meanwhile runs
  // once the request has arrived. By then the server has stored the record, as callers read it
  // there. Releasing the reply lets the client go on, and it then finds the answer lost. Without
  // the wait for isAsked, meanwhile could run before the request went out, and its changes would
  // become part of the save.
  await prepareReply({ path, held: true })
  const saving = saveUnanswered(form, path)
  await isAsked(path)
  await meanwhile()
  await releaseReply(path)
  return saving
}

test.each([true, false])('a save without an answer has stored a price in the server\'s words, and a discount that was set back by hand (page closed: %s)', async isClosed => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order, isSecond: true })
  // Takes a customer by its price list, 战略价, instead of by a fixed id. Without such a customer in
  // the test data the destructuring throws here, before the form is touched.
  const { id } = (await req_advReferenceList('Account', 'c__jiagebiao', 1, [])).data.data.find(({ c__jiagebiao }) => c__jiagebiao === '战略价')!
  form.change({ field: 'accountId' }, { g_value: '新选择', g_fieldValue: id }, { cause: 'chosen' })
  // The choice of a customer may still set other fields of the order. The discount and the price
  // are typed after that has settled, so that they are the last word of the user.
  await form.settle()
  form.change({ field: 'c__youhui' }, '0')
  // The server may write a number differently from how it was typed, for example with decimals. To
  // recognise its own save, the client has to compare values and not the text.
  form.change({ field: 'c__danjia', line: form.lines.list[0]!.key }, '900')
  // The save is not awaited here, because keepPage below needs the promise while it is still
  // pending. In one of the two runs the user leaves the page before the answer is released.
  const saving = saveSlowly(form, '/gw/entity/updateWithDetail', () => {
    if (isClosed) navigateBack()
    // The colleague's description makes the stored order differ from what the form knows in one
    // more field. The save has to be recognised all the same by the fields that it sent itself.
    return req_universalEntityUpdate('SalesOrder', order, { description: '同事写的' })
  })
  expect(await keepPage(form.page!, saving)).toMatchObject({ id: order })
})

test('an equal contact from before is not the lost one, and stays as it is', async () => {
  const { accountId = '' } = await read(order)
  const contact = { contactName: '沈若兰', accountId }
  // The equal contact is stored before the entry of the form begins. The next test stores one
  // after that moment, and there it counts as the saved one. The order of these two steps is the
  // whole difference between the tests.
  await req_add('Contact', contact)
  const form = await openForm('Contact')
  form.change({ field: 'contactName' }, contact.contactName)
  form.change({ field: 'accountId' }, { g_value: '客户', g_fieldValue: accountId })
  await form.entry.begin()
  await prepareReply({ path: '/gw/customentity/add', status: 502 })
  // Name and customer fit the earlier contact, yet the failed save must not take it for its own.
  // It gives null, and the form stays open for another attempt.
  expect(await form.save()).toBeNull()
  form.change({ field: 'jobTitle' }, '采购经理')
  expect(await form.save()).toMatchObject({ how: 'created' })
  const { data } = await req_advReferenceList('Contact', 'contactName,jobTitle', 1, [])
  // Both contacts have the same name, so the job title tells them apart. Had the save taken over
  // the earlier contact, there would be a single entry here, with the new title. Sorting makes the
  // comparison independent of the order in which the server lists them.
  expect(data.data.filter(({ contactName }) => contactName === contact.contactName).map(({ jobTitle }) => jobTitle).sort()).toEqual(['', '采购经理'])
})

/**
 * Gives the error both as HTTP status and in the body. Two of the tests look for the text of
 * error_msg in the dialog, so it must stay the same in both places.
 */
const outOfTime = { status: 504, reply: { error_code: 504, error_msg: 'Gateway Time-out' } }

test('a contact that was stored behind a proxy that did not wait for it is there once', async () => {
  const { accountId = '' } = await read(order)
  const form = await openForm('Contact')
  form.change({ field: 'contactName' }, '沈若兰')
  form.change({ field: 'accountId' }, { g_value: '客户', g_fieldValue: accountId })
  await form.entry.begin()
  const path = '/gw/customentity/add'
  await prepareReply({ path, held: true, ...outOfTime })
  const saving = form.save()
  // The form's own request must have arrived before the next line stores the contact. That request
  // has then taken the held 504, and the direct call plays the part of the server that finishes
  // its work behind the proxy.
  await isAsked(path)
  await req_add('Contact', { contactName: '沈若兰', accountId })
  await releaseReply(path)
  expect(await saving).toMatchObject({ how: 'created' })
})

test('a new contact that a server in trouble did not store goes out again, after its user has read what the server said', async () => {
  const form = await openForm('Contact')
  form.change({ field: 'contactName' }, '沈若兰')
  form.change({ field: 'accountId' }, { g_value: '客户', g_fieldValue: (await read(order)).accountId })
  await form.entry.begin()
  // One prepared reply serves one request. The first save gets the 504, and the second one below
  // reaches the working server without anything having to be reset.
  await prepareReply({ path: '/gw/customentity/add', ...outOfTime })
  expect(await form.save()).toBeNull()
  await expect.element(page.getByRole('dialog', { name: '创建数据失败' })).toHaveTextContent('Gateway Time-out')
  // The user has to close the message before saving again. The contact is still in the form, so
  // nothing is typed anew between the two saves.
  await page.getByRole('button', { name: '确认' }).click()
  expect(await form.save()).toMatchObject({ how: 'created' })
})

test('a change that a server in trouble did not store stays in its form, and its user reads what the server said', async () => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  form.change({ field: 'description' }, '加急')
  await prepareReply({ path: '/gw/entity/updateWithDetail', ...outOfTime })
  expect(await form.save()).toBeNull()
  await expect.element(page.getByRole('dialog', { name: '还有修改没有保存' })).toHaveTextContent('Gateway Time-out')
  await page.getByRole('button', { name: '确认' }).click()
  expect(await form.save()).toMatchObject({ how: 'updated' })
})

test('what two people change in one order stays, and what one deletes is gone', async () => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const before = await read(order)
  // Two lines with two parts to play: the colleague deletes the first, and the user changes the
  // second. The form is already open when that happens, so it still holds the deleted line.
  const [gone, kept] = form.lines.list
  // The colleague's fields are other ones than those the user changes below. A save that sent the
  // whole order as the form knows it would put the old values back.
  await req_universalEntityUpdate('SalesOrder', order, { c__youhui: '7', description: '同事写的' })
  await req_detelt('SalesOrderDetail', gone!.id)
  form.change({ field: 'c__jiaohuoriqi' }, '2027-03-01')
  form.change({ field: 'c__shuliang', line: kept!.key }, '5')
  expect(await form.save()).toMatchObject({ id: order, how: 'updated' })

  const after = await read(order)
  expect(after).toMatchObject({ c__youhui: '7', description: '同事写的', c__jiaohuoriqi: '2027-03-01' })
  // Exactly one line fewer means that the save did not bring the deleted line back from the form.
  // The user had not touched that line, so the save goes through without a question, unlike in the
  // test where a changed line was deleted.
  expect(after.lines).toHaveLength(before.lines.length - 1)
  expect(after.lines).toContainEqual(expect.objectContaining({ salesOrderDetailId: kept!.id, c__shuliang: '5' }))
})

test('a save reads only those lines again that its user changed, or that a save without an answer may have changed', async () => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const [line, other] = form.lines.list
  const number = { field: 'c__shuliang', line: line!.key }
  // Counts the readings of records during one save by the browser's own list of network requests.
  // The list is cleared first, because it also holds the requests from opening the form and from
  // earlier saves.
  async function readings() {
    performance.clearResourceTimings()
    expect(await form.save()).not.toBeNull()
    return performance.getEntriesByType('resource').filter(({ name }) => name.includes('GetEntityDataV2')).length
  }
  await req_universalEntityUpdate('SalesOrderDetail', other!.id, { c__danjia: '77.00' })
  form.change({ field: 'description' }, '加急')
  // Only the description was changed, so one reading has to do, whatever the number of lines. The
  // colleague's price in another line must survive although that line is not read again.
  expect(await readings()).toBe(1)
  expect((await read(order)).lines[1]).toMatchObject({ c__danjia: '77.00' })
  form.change(number, '99')
  loseAnswer(window, '/gw/entity/updateWithDetail')
  // The lost answer forces the client to look at what the server has stored, which raises the
  // count from 1 to 5. Whoever changes how a save reads its records has to work out both numbers
  // again.
  expect(await readings()).toBe(5)
})

test('a price that changed twice within one second stays, though the order shows nothing of that', async () => {
  // This copy of the order is taken before the colleague's change and is served twice, once when
  // the form opens and once during the save. Its lines are the old ones, too, so the form gets no
  // sign that a price has changed.
  const { data } = await req_genericEntityGetEntityData('SalesOrder', order)
  // The second is not over.
  data.entityMessage.find(({ fieldName }) => fieldName === 'modifiedOn')!.fieldValue = '2099-01-01 00:00:00'
  const answerTheSame = () => prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data } })
  await answerTheSame()
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  await req_universalEntityUpdate('SalesOrderDetail', form.lines.list[1]!.id, { c__danjia: '77.00' })
  form.change({ field: 'description' }, '加急')
  // The reply prepared earlier was used up by opening the form, so the save needs one of its own.
  // It comes after the colleague's direct write and tells the client the same old state.
  await answerTheSame()
  expect(await form.save()).not.toBeNull()
  // As the client could not know about the new price, it can survive only if the save leaves out
  // the lines that its user did not change.
  expect((await read(order)).lines[1]).toMatchObject({ c__danjia: '77.00' })
})

test('two people add a photo each, one of them while the other is asked about doubles, and one takes another away', async () => {
  const store = (c__tupian: string) => req_universalEntityUpdate('SalesOrder', order, { c__tupian })
  // Sets the common starting point before the form opens. From 3 and 6, one colleague takes 3
  // away, the user adds 12, and another adds 9 while the question is open. What must remain is 6,
  // 9 and 12.
  await store('shop/3.svg|shop/6.svg')
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  await store('shop/6.svg')
  const photos = form.control({ field: 'c__tupian' })!.g_value as FieldFile[]
  form.change({ field: 'c__tupian' }, { g_value: [...photos, { address: '', path: 'shop/12.svg' }] })
  // The prepared check reports a double but allows the save, which makes the form offer the button
  // 继续保存. The save waits for that click, so it is kept as a promise and not awaited before.
  await prepareReply({ path: '/gw/checking/checkRepeat', reply: { data: { isRepeat: true, save: true, repeatData: { title: {}, data: [] } } } })
  const saving = form.save()
  await expect.element(page.getByRole('button', { name: '继续保存' })).toBeVisible()
  // This write falls between the check and the actual storing. A save that had merged the photos
  // before asking would overwrite number 9 here.
  await store('shop/6.svg|shop/9.svg')
  await page.getByRole('button', { name: '继续保存' }).click()
  expect(await saving).toMatchObject({ how: 'updated' })
  // The order of the photos is left open, so both sides are sorted. As text, 12 comes before 6.
  expect((await read(order)).c__tupian!.split('|').sort()).toEqual(['shop/12.svg', 'shop/6.svg', 'shop/9.svg'])
})

test('of the minutes of a visit, one writes the text while others label them and add a photo', async () => {
  const { id } = (await req_advReferenceList('e__bfjl', 'c__zhuti', 1, [])).data.data[0]!
  const minutes = async () => JSON.parse((await read(id, 'e__bfjl')).c__jiyao!) as { content: string; tags: string; pictures: { g_fieldValue: string } }
  // The whole field is one JSON text, so a write replaces all of it. It starts from the values in
  // before, and a later call has to repeat what an earlier one added, as the tags below show. The
  // constant before is declared on the next line, which works because write is first called after
  // that.
  const write = (more: object) => req_universalEntityUpdate('e__bfjl', id, { c__jiyao: JSON.stringify({ ...before, ...more }) })
  const before = await minutes()
  await write({ tags: '重要' })
  const form = await openForm('e__bfjl', { purpose: 'edit', id })
  await write({ content: '同事写的', tags: '重要,跟进', pictures: { g_fieldValue: 'shop/3.svg' } })
  const held = form.control({ field: 'c__jiyao' })!.g_value as DocumentValue
  // The form opened with the label 重要, the colleague has since added 跟进, and the user now has only
  // 报价. Taken as changes, that is one label removed and one added, so 跟进 and 报价 are left. The text
  // and the picture, which the user did not touch, come from the colleague.
  form.change({ field: 'c__jiyao' }, { g_value: { ...held, labels: ['报价'] } })
  expect(await form.save()).toMatchObject({ how: 'updated' })
  expect(await minutes()).toMatchObject({ content: '同事写的', tags: '跟进,报价', pictures: { g_fieldValue: 'shop/3.svg' } })
})

test('what a colleague changes while the user reads a question stays, too', async () => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const [gone, other] = form.lines.list
  form.change({ field: 'c__shuliang', line: gone!.key }, '5')
  // The user has changed this very line, so the input would be lost without a word. That is why
  // the save stops for a notice here, which it does not do for an untouched line.
  await req_detelt('SalesOrderDetail', gone!.id)
  const saving = form.save()
  await expect.element(page.getByText('销售订单明细1已被同事删除')).toBeVisible()
  // The price changes while the notice is open, after the client has looked at the order. The save
  // that goes on after the click must not send the price it knew before the question.
  await req_universalEntityUpdate('SalesOrderDetail', other!.id, { c__danjia: '77.00' })
  await page.getByRole('dialog', { name: '提醒' }).getByRole('button').click()
  expect(await saving).toMatchObject({ how: 'updated' })
  expect((await read(order)).lines).toContainEqual(expect.objectContaining({ salesOrderDetailId: other!.id, c__danjia: '77.00' }))
})

/** A line of a stock-out that counts serial numbers, and which ones it has by now. */
async function lineWithNumbers(isOnly = false) {
  const documents = (await req_advReferenceList('e__ckjl', 'createdOn', 1, [])).data.data
  const stored = await Promise.all(documents.map(async ({ id }) => ({ id, ...await read(id, 'e__ckjl') })))
  // The flag must match exactly: false asks for a document with several lines and does not accept
  // one with a single line. If the test data has no fitting document, this line throws.
  const { id, lines } = stored.find(document => document.lines.some(({ serialData }) => serialData) && (document.lines.length === 1) === isOnly)!
  const line = lines.find(({ serialData }) => serialData)!
  // Reads the document again at each call and finds the line by its id, so the result is the
  // present state and does not depend on the order of the lines.
  const numbers = async () => entriesIn((await read(id, 'e__ckjl')).lines.find(({ c__ckjlmxId }) => c__ckjlmxId === line.c__ckjlmxId)!.serialData).map(({ serialName }) => serialName)
  return { id, line, numbers }
}

test('numbers that a colleague replaced stay so, though document and line say nothing of that', async () => {
  const { id, line: { c__ckjlmxId = '', serialData }, numbers } = await lineWithNumbers(true)
  // Kept from before the colleague's change and given to the save below as its reading. Document
  // and line then look untouched, and nothing in them tells that the numbers are others by now.
  const { data } = await req_genericEntityGetEntityData('e__ckjl', id)
  const form = await openForm('e__ckjl', { purpose: 'edit', id })
  // The method with returns a copy in which one entry is replaced, and leaves the parsed list as
  // it was. It throws if the list is empty, so the line needs at least one number.
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, { serialData: JSON.stringify(entriesIn(serialData).with(0, entryOf('同事换的'))) })
  form.change({ field: 'c__beizhu' }, '加急')
  // Prepared after the form has opened, so that the reading during the save gets this reply and
  // not the one that fills the form.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data } })
  expect(await form.save()).not.toBeNull()
  expect(await numbers()).toContain('同事换的')
})

/** Those of an only line come with the layout. */
test.each([false, true])('serial numbers of two people: those that one replaced stay replaced, and those that one chose stay chosen (in an only line: %s)', async isOnly => {
  const { id, line: { c__ckjlmxId = '', serialData = '' }, numbers } = await lineWithNumbers(isOnly)
  const entries = entriesIn(serialData)
  const renamed = (index: number, name: string) => JSON.stringify(entries.with(index, entryOf(name)))
  const open = async () => {
    const form = await openForm('e__ckjl', { purpose: 'edit', id })
    // Lines in a form are addressed by a key of the form, not by their stored id. The id serves to
    // find the same line again that the colleague changes.
    return { form, quantity: { field: 'c__shuliang', line: form.lines.list.find(line => line.id === c__ckjlmxId)!.key } }
  }
  const before = await numbers()

  // First half: the colleague replaces a number while the user writes a remark on the document.
  // The user's save must not carry the numbers along that the form loaded earlier.
  const { form: remark } = await open()
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, { serialData: renamed(0, '同事换的') })
  remark.change({ field: 'c__beizhu' }, '加急')
  expect(await remark.save()).not.toBeNull()
  expect(await numbers()).toEqual(before.with(0, '同事换的'))
  // Puts the original numbers back, so that the second form starts from the state that before and
  // entries describe.
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, { serialData })

  const { form, quantity } = await open()
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, { c__danwei: '4' })
  const fewer = entries.slice(1)
  // Quantity and serial numbers go into the form as one change, since the quantity is the count of
  // the numbers. With three numbers stored, the user drops the first and the quantity becomes 2.
  form.change(quantity, { g_value: String(fewer.length), g_fieldValue: String(fewer.length), serialData: JSON.stringify(fewer) })
  expect(await form.save()).not.toBeNull()
  expect(await numbers()).toEqual(before.slice(1))
  // The colleague changed another field of the same line. The numbers of the user and that field
  // must both be stored, so the merge works by field and not by line.
  expect((await read(id, 'e__ckjl')).lines).toContainEqual(expect.objectContaining({ c__ckjlmxId, c__danwei: '4' }))
})

test('serial numbers belong to a product: none come along when one person replaces it and another the numbers', async () => {
  const { id, line: { c__ckjlmxId = '', c__chanpin = '' }, numbers: names } = await lineWithNumbers()
  const inStock = async (productId: string) =>
    (await getSerialNumber({ serialName: '', productId, page: 0, pageSize: 5 })).data.serialData.map(({ serialName }) => entryOf(serialName))
  const { data: { data: products } } = await req_advReferenceList('Product', 'createdOn', 1, [])
  // Looks up the stock of every other product in the list, because not all products have serial
  // numbers. The first one that has some becomes the replacement.
  const others = await Promise.all(products.filter(product => product.id !== c__chanpin).map(async product => ({ ...product, numbers: await inStock(product.id) })))
  const other = others.find(({ numbers }) => numbers.length)!
  const [mine, theirs] = [await inStock(c__chanpin), other.numbers]
  // Keeps quantity and numbers in agreement for the colleague's direct writes, as choose does for
  // those of the user.
  const counted = (numbers: readonly object[]) => ({ c__shuliang: String(numbers.length), serialData: JSON.stringify(numbers) })
  const open = async () => {
    const form = await openForm('e__ckjl', { purpose: 'edit', id })
    const { key: line } = form.lines.list.find(each => each.id === c__ckjlmxId)!
    const choose = (numbers: readonly object[]) => form.change({ field: 'c__shuliang', line }, { ...plainText(String(numbers.length)), serialData: JSON.stringify(numbers) })
    return { form, line, choose }
  }

  const replaces = await open()
  // First round: the colleague picks two numbers of the old product while the user replaces the
  // product. The user's product wins, and the two numbers go, since they belong to the old one.
  // One number of the new product must remain, not three.
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, counted(mine.slice(0, 2)))
  replaces.form.change({ field: 'c__chanpin', line: replaces.line }, { g_value: '另一个产品', g_fieldValue: other.id }, { cause: 'chosen' })
  // Waits until the change of product has had its effects on the line. Numbers chosen earlier
  // could be cleared or replaced by them.
  await replaces.form.settle()
  replaces.choose(theirs.slice(0, 1))
  expect(await saveTold(replaces.form, '出库单明细1的产品以您的为准，同事填写的数量没有保留')).not.toBeNull()
  expect(await names()).toEqual([theirs[0]!.serialName])

  const counts = await open()
  // Second round with the parts exchanged: the line now has the other product, and the colleague
  // sets the first one again with two of its numbers. The user's three numbers belong to a product
  // that is no longer there, so the colleague's two must remain.
  await req_universalEntityUpdate('e__ckjlmx', c__ckjlmxId, { c__chanpin, ...counted(mine.slice(0, 2)) })
  counts.choose(theirs.slice(0, 3))
  expect(await saveTold(counts.form, '出库单明细1的产品已被同事更换')).not.toBeNull()
  expect(await names()).toEqual(mine.slice(0, 2).map(({ serialName }) => serialName))
})

/** Saves a form whose user has to read something first. */
async function saveTold(form: OpenForm, text: string) {
  // The save cannot finish until somebody closes the notice, so awaiting it here would block the
  // test for good. If no notice with this text appears, the next expectation fails.
  const saving = form.save()
  await expect.element(page.getByText(text)).toBeVisible()
  // The last one may still be leaving.
  await page.getByRole('dialog', { name: '提醒' }).filter({ hasText: text }).getByRole('button').click()
  return saving
}

test('what belongs to the customer of an order goes with it, whoever of two people saves last', async () => {
  const { accountId: former = '', contactId: contact = '', lines } = await read(order)
  // Leaves out the present customer, so that choosing the new one is a real change. The contact
  // below is picked in the same way.
  const [[customer], [contract]] = await Promise.all([idsOf('Account').then(ids => ids.filter(id => id !== former)), idsOf('e__ht')])
  const [colleague] = (await idsOf('Contact')).filter(id => id !== contact)
  const change = (values: Record<string, string>) => req_universalEntityUpdate('SalesOrder', order, values)
  const choose = (form: OpenForm, field: string, id = '') => form.change({ field }, { g_value: '新选择', g_fieldValue: id }, { cause: 'chosen' })

  // First round: the user replaces the customer while the colleague enters a contract and adds a
  // line. The contract belonged to the former customer and goes, but the colleague's line stays,
  // and the notice names both.
  const replaces = await openForm('SalesOrder', { purpose: 'edit', id: order })
  choose(replaces, 'accountId', customer)
  const added = { productId: lines[0]!.productId!, c__shuliang: '1', c__danjia: '5' }
  await req_updateWithDetail('SalesOrder', order, { entityData: { c__hetong: contract! }, detailData: [added] })
  expect(await saveTold(replaces, '客户以您的为准，同事填写的合同没有保留\n同事新增的1条明细仍然保留')).not.toBeNull()
  expect(await read(order)).toMatchObject({ accountId: customer, c__hetong: '' })

  // Second round, on top of the first: the order now has the new customer. The colleague sets the
  // former one again, which makes the user's contact and contract unfit, so these two are dropped
  // and the colleague's values stay.
  const chooses = await openForm('SalesOrder', { purpose: 'edit', id: order })
  choose(chooses, 'contactId', colleague)
  choose(chooses, 'c__hetong', contract)
  await change({ accountId: former, contactId: contact })
  expect(await saveTold(chooses, '客户已被同事更换，您填写的联系人、合同没有保存')).not.toBeNull()
  expect(await read(order)).toMatchObject({ accountId: former, contactId: contact, c__hetong: '' })
})

test('files that people add to an order stay, whoever chose its contract, and a contract that gives way takes its own along', async () => {
  // Each of the two contracts has to have exactly one file, because its field is compared below as
  // a single entry, without being split.
  const [first, second] = await Promise.all((await idsOf('e__ht')).slice(0, 2).map(async id => ({ id, file: (await read(id, 'e__ht')).c__fujian! })))
  const [signed, added] = (await read(order)).c__fujian!.split('|||')
  const store = (values: Record<string, string>) => req_universalEntityUpdate('SalesOrder', order, values)
  const files = async () => (await read(order)).c__fujian!.split('|||').sort()
  const open = async (contract: string) => {
    const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
    form.change({ field: 'c__hetong' }, { g_value: '合同', g_fieldValue: contract }, { cause: 'chosen' })
    await form.settle()
    return form
  }
  // First round: the order starts with the first contract, its file and a signed one. The user
  // chooses the second contract, and the colleague adds a file. In the end the file of the second
  // contract has taken the place of the first one's, and the two files that people added are still
  // there.
  await store({ c__hetong: first!.id, c__fujian: [first!.file, signed].join('|||') })
  const stays = await open(second!.id)
  await store({ c__fujian: [first!.file, signed, added].join('|||') })
  expect(await stays.save()).not.toBeNull()
  expect(await files()).toEqual([second!.file, signed, added].sort())

  // Second round: the user chooses the first contract, but the colleague moves the order to
  // another customer. The contract gives way, and the file that came into the form with it must
  // not stay behind, so the signed one is alone.
  const goes = await open(first!.id)
  await store({ accountId: '001-100102922', c__hetong: '', c__fujian: signed! })
  expect(await saveTold(goes, '客户已被同事更换，您填写的合同没有保存')).not.toBeNull()
  expect(await files()).toEqual([signed])
})

test('the lines of an order do not go to another customer, whom a colleague chose meanwhile', async () => {
  const [[id = ''], customers, { data: products }] = await Promise.all([
    idsOf('e__ckjl'), idsOf('Account'), req_advReferenceList('Product', 'c__guanlifangshi', 1, []),
  ])
  const { c__kehu: accountId = '', c__dingdan, lines } = await read(id, 'e__ckjl')
  const sold = (await idsOf('SalesOrder')).find(each => each !== c__dingdan)!
  // Gives the other order the customer of the stock document, so that the user can choose it
  // without a conflict. The conflict arises later, when the colleague changes the customer.
  await req_universalEntityUpdate('SalesOrder', sold, { accountId })
  const form = await openForm('e__ckjl', { purpose: 'edit', id })
  const choose = (field: string, g_fieldValue: string, line?: string) => {
    form.change({ field, line }, { g_value: '新选择', g_fieldValue }, { cause: 'chosen' })
    return form.settle()
  }
  await choose('c__dingdan', sold)
  // Lines without an id are not stored yet, which here are those that the chosen order has
  // brought. One of them is enough for the test, and the others are removed.
  const [brought, ...others] = form.lines.list.filter(line => !line.id)
  // The method is handed over by itself and also receives index and list from forEach. This works
  // only as long as remove needs no object before the dot and ignores further arguments.
  others.forEach(form.lines.remove)
  await choose('c__chanpin', products.data.find(({ c__guanlifangshi }) => c__guanlifangshi === '普通')!.id, brought!.key)
  form.change({ field: 'c__shuliang', line: brought!.key }, '1')

  const other = { c__kehu: customers.find(each => each !== accountId)!, c__dingdan: '' }
  await req_universalEntityUpdate('e__ckjl', id, other)
  expect(await saveTold(form, '客户已被同事更换，您填写的销售订单没有保存')).toMatchObject({ how: 'updated' })
  const after = await read(id, 'e__ckjl')
  expect(after).toMatchObject(other)
  // The same number of lines as before the form opened: the line brought by the order went when
  // the order itself gave way, although the user had edited it.
  expect(after.lines).toHaveLength(lines.length)
})

test('who takes back a change while its answer is missing finds it taken back with the next save', async () => {
  const { description = '', lines: [line] } = await read(order)
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const number = { field: 'c__shuliang', line: form.lines.list[0]!.key }
  form.change({ field: 'description' }, '写错了')
  form.change(number, '99')
  // The server has stored 写错了 and 99 while the user types the old values again. For the form they
  // equal what it loaded, yet they differ from what is stored. The save gives null to show that
  // something is left to do, and the next one has to send the old values as a change.
  expect(await saveSlowly(form, '/gw/entity/updateWithDetail', () => {
    form.change({ field: 'description' }, description)
    form.change(number, line!.c__shuliang!)
  })).toBeNull()
  expect(await form.save()).toMatchObject({ how: 'updated' })
  const after = await read(order)
  expect([after.description, after.lines[0]!.c__shuliang]).toEqual([description, line!.c__shuliang])
})

test.each(['document', 'step'])('a %s leaves the prices that its user may write, but not read', async kind => {
  await startAfresh(clerk, teaShop)
  const { data: { data: orders } } = await req_advReferenceList('e__cgdd', 'c__shouhuozhuangtai', 1, [])
  const { id } = orders.find(({ c__shouhuozhuangtai }) => c__shouhuozhuangtai === '待核对')!
  const before = await read(id, 'e__cgdd')
  // A document is opened without a step, and spreading undefined into the options below adds
  // nothing. With a step, its own properties come later in the object and take precedence over
  // purpose and id.
  const { step } = kind === 'step' ? await loadStep({ flowStepId: 'check', entity: 'e__cgdd', entityId: id }) : {}
  const form = await openForm('e__cgdd', { family: trade, purpose: 'edit', id, ...step, step })
  // The copy of a line has no price yet.
  const copy = form.lines.copy(form.lines.list[0]!)
  // The form cannot show this user the prices, so a stored line must pass without one, while a new
  // line must not. The copy is removed before the next save.
  expect(await form.save()).toBeNull()
  form.lines.remove(copy)
  form.change({ field: 'c__beizhu' }, '已核对')
  form.change({ field: 'c__shuliang', line: form.lines.list[0]!.key }, String(Number(before.lines[0]!.c__shuliang) * 2))
  expect(await form.save()).toMatchObject({ how: 'updated' })
  const after = await read(id, 'e__cgdd')
  expect(after.c__beizhu).toBe('已核对')
  // The price itself cannot be read here, so the amount stands in for it. Twice the quantity must
  // give twice the amount, which fails if the save has emptied or changed the price. The
  // comparison leaves room for rounding.
  expect(Number(after.lines[0]!.c__jine)).toBeCloseTo(Number(before.lines[0]!.c__jine) * 2)
  expect(after.lines[1]).toMatchObject({ c__jine: before.lines[1]!.c__jine })
})

test('however often the answer gets lost, there is one order with each line once', async () => {
  // Taken before the first save, so that any second order made by a repeated request would show up
  // in the comparison below.
  const known = await idsOf('SalesOrder')
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  const count = form.lines.list.length
  // The server keeps two decimals of it.
  form.change({ field: 'c__danjia', line: form.lines.list[0]!.key }, '3.3333')
  // Who goes on typing stays in the form.
  expect(await saveSlowly(form, '/gw/entity/addWithDetail', () => {
    form.change({ field: 'description' }, '加急')
    form.lines.copy(form.lines.list[0]!)
  })).toBeNull()
  // The second save goes to the path for updates, so the client has found the order that it
  // created without an answer. This answer gets lost as well, and the line copied meanwhile still
  // has to be stored once.
  const saved = await saveUnanswered(form, '/gw/entity/updateWithDetail')

  const made = (await idsOf('SalesOrder')).filter(id => !known.includes(id))
  expect(made).toEqual([saved!.id])
  expect(await read(saved!.id)).toMatchObject({ description: '加急' })
  // The lines of the copied order plus the one that was added during the first save. A repeated
  // request would add more.
  expect((await read(saved!.id)).lines).toHaveLength(count + 1)
})

test('what is typed while a save is being checked is stored, and whoever takes a later change back is done', async () => {
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  const path = '/gw/checking/checkRepeat'
  await prepareReply({ path, held: true })
  // Not awaited, because the save first stops at the held check, and saveSlowly is waiting for the
  // request after it. Awaiting it before the check is released would leave both waiting for each
  // other.
  const saving = saveSlowly(form, '/gw/entity/addWithDetail', () => form.change({ field: 'description' }, '再改'))
  await isAsked(path)
  // Typed before the order itself is sent, so this text still goes along with the save. The text
  // 再改 comes after the request has left, and therefore the save ends with null.
  form.change({ field: 'description' }, '加急')
  await releaseReply(path)
  expect(await saving).toBeNull()
  expect(await read(form.storedId)).toMatchObject({ description: '加急' })
  // The form now agrees with what is stored, so there is nothing left to send. The save still
  // reports the order as created, because that is what happened in this form.
  form.change({ field: 'description' }, '加急')
  expect(await form.save()).toEqual({ id: form.storedId, how: 'created' })
})

test('an order and its line that a colleague corrects before the client sees them are there once, and stay corrected', async () => {
  const known = await idsOf('SalesOrder')
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  let id = ''
  let lines: Record<string, string>[] = []
  const saving = saveSlowly(form, '/gw/entity/addWithDetail', async () => {
    id = (await req_advReferenceList('SalesOrder', 'createdOn', 1, [])).data.data.map(each => each.id).find(each => !known.includes(each))!
    ;({ lines } = await read(id))
    // Times such as modifiedOn are written in whole seconds. The pause makes the colleague's
    // corrections fall into a later second than the creation of the order.
    await pause(1000)
    await req_universalEntityUpdate('SalesOrder', id, { description: '同事写的' })
    await req_universalEntityUpdate('SalesOrderDetail', lines[0]!.salesOrderDetailId!, { c__shuliang: '999' })
    form.change({ field: 'c__youhui' }, '7')
  })
  // The stored order no longer equals what the form sent, so the client cannot decide alone and
  // asks whether it is the same one. The save waits for this answer.
  await page.getByRole('button', { name: '是同一条' }).click()
  expect(await saving).toBeNull()
  expect(await form.save()).toMatchObject({ id })
  expect((await idsOf('SalesOrder')).filter(each => !known.includes(each))).toEqual([id])
  const after = await read(id)
  // The user typed the discount after the request had left, so it comes with the second save. The
  // pattern accepts 7 as well as a form with decimals.
  expect(after).toMatchObject({ description: '同事写的', c__youhui: expect.stringMatching(/^7/) })
  // Compares all quantities in their order. The colleague's 999 must stay in the first line, and
  // an added or doubled line would make the list longer.
  expect(after.lines.map(line => Number(line.c__shuliang))).toEqual([999, ...lines.slice(1).map(line => Number(line.c__shuliang))])
})

test('a new line that a colleague corrects before the client sees it is there once, and stays corrected', async () => {
  const { lines } = await read(order)
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  form.change({ field: 'c__shuliang', line: form.lines.copy(form.lines.list[0]!).key }, '7')
  let line: Record<string, string> = {}
  expect(await saveSlowly(form, '/gw/entity/updateWithDetail', async () => {
    // The new line is the one whose id was not there before. It can be found at this point because
    // the server has stored it while the reply is still held.
    line = (await read(order)).lines.find(({ salesOrderDetailId: id }) => !lines.some(each => each.salesOrderDetailId === id))!
    await req_universalEntityUpdate('SalesOrderDetail', line.salesOrderDetailId!, { c__shuliang: '9' })
  })).not.toBeNull()
  const after = (await read(order)).lines
  // One line more, not two, and with the colleague's 9 instead of the 7 that was sent. The client
  // has to recognise its line although the quantity no longer fits.
  expect([after.length, Number(after.find(({ salesOrderDetailId: id }) => id === line.salesOrderDetailId)!.c__shuliang)]).toEqual([lines.length + 1, 9])
})

test('a new line whose answer got lost is gone once its user deletes it, however often that fails', async () => {
  const { lines } = await read(order)
  const form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  const copy = form.lines.copy(form.lines.list[0]!)
  // Makes a deletion fail with an error, in addition to the one below whose answer gets lost.
  // After two saves that give null, the third has to finish the deletion, or find that it is done.
  await prepareReply({ path: '/gw/customentity/delete', status: 502 })
  expect(await saveSlowly(form, '/gw/entity/updateWithDetail', () => form.lines.remove(copy))).toBeNull()
  expect(await saveUnanswered(form, '/gw/customentity/delete')).toBeNull()
  expect(await form.save()).not.toBeNull()
  expect((await read(order)).lines).toHaveLength(lines.length)
})

test('an order that is overwritten has each new line once, also when the answer got lost', async () => {
  const before = await read(order)
  const form = await openForm('SalesOrder', { purpose: 'copy', id: order })
  form.change({ field: 'description' }, '覆盖')
  const field = { fieldName: 'salesOrderId', fieldLabel: '订单', value: order }
  // The reply offers a stored order for overwriting and names it by its id field. After the click
  // the new form writes to that order, which is why the lost answer is arranged for the update
  // path.
  await prepareReply({ path: '/gw/checking/checkRepeat', reply: { data: { isRepeat: true, cover: true, repeatData: { title: {}, data: [{ rrb: { fields: [field] } }] } } } })
  const saving = saveUnanswered(form, '/gw/entity/updateWithDetail')
  await page.getByRole('button', { name: '覆盖此数据' }).click()
  expect(await saving).toEqual({ id: order, how: 'updated' })

  const after = await read(order)
  expect(after).toMatchObject({ accountId: before.accountId, description: '覆盖' })
  // The lines of the form are added to those of the order. With 3 lines there must be 6 in the
  // end, while sending them again after the lost answer would make 9.
  expect(after.lines).toHaveLength(before.lines.length * 2)
})

test('a customer that is overwritten keeps what nobody filled in, also when the answer got lost', async () => {
  const [id = ''] = await idsOf('Account')
  const customerNow = async () => valuesIn((await req_genericEntityGetEntityData('Account', id)).data.entityMessage)
  const before = await customerNow()
  const form = await openForm('Account', { family: customer })
  // Only the name and the short name are filled in, and the name is the one already stored. All
  // other fields of this new form are empty and must not wipe out those of the customer.
  form.change({ field: 'accountName' }, before.accountName!)
  form.change({ field: 'shortName' }, '新简称')
  const field = { fieldName: 'accountId', fieldLabel: '客户', value: id }
  await prepareReply({ path: '/gw/checking/checkRepeat', reply: { data: { isRepeat: true, cover: true, repeatData: { title: {}, data: [{ rrb: { fields: [field] } }] } } } })
  const saving = saveUnanswered(form, '/gw/customentity/update')
  // The sheet of the last test may still be leaving.
  await page.getByRole('button', { name: '覆盖此数据' }).last().click()
  expect(await saving).toEqual({ id, how: 'updated' })
  // Compares the complete record, so that a single emptied field makes the test fail. Who changed
  // it and when may differ, since the save itself sets these.
  expect(await customerNow()).toEqual({ ...before, shortName: '新简称', modifiedBy: expect.any(String), modifiedOn: expect.any(String) })
})

test('a stock document whose save got no answer has its new line once, and keeps what a colleague changed in another', async () => {
  await startAfresh(manager, teaShop)
  const { data: { data: orders } } = await req_advReferenceList('e__cgdd', 'createdOn', 1, [])
  const { id } = orders[0]!
  const form = await openForm('e__cgdd', { family: trade, purpose: 'edit', id })
  const before = await read(id, 'e__cgdd')
  const { id: line } = form.lines.list[0]!
  // Changed after the form has opened, so the copy that the next line makes still carries the old
  // quantity. The save must store that copy without putting the old quantity back into the
  // original line.
  await req_universalEntityUpdate(form.lines.entity, line, { c__shuliang: '7' })
  form.lines.copy(form.lines.list[0]!)
  expect(await saveUnanswered(form, '/gw/entity/updateWithDetail')).toMatchObject({ id })
  const after = await read(id, 'e__cgdd')
  expect(after.lines).toHaveLength(before.lines.length + 1)
  expect(after.lines).toContainEqual(expect.objectContaining({ c__shuliang: '7' }))
})

test('a stock document, which nobody can change, is done once it is stored, whatever was typed since', async () => {
  await startAfresh(manager, teaShop)
  const { data: { data: warehouses } } = await req_advReferenceList('e__ck', 'c__mingcheng', 1, [])
  const form = await openForm('e__ckjl', { family: trade, parent: { field: 'c__dingdan', id: '005-100200040', idField: 'orderId' } })
  // The lines come from the order given as parent, and the first of them is needed below, so the
  // form has to settle first.
  await form.settle()
  const { key: line } = form.lines.list[0]!
  form.change({ field: 'c__cangku', line }, { g_value: '总仓', g_fieldValue: warehouses.find(({ c__mingcheng }) => c__mingcheng === '总仓')!.id })
  form.change({ field: 'c__shuliang', line }, '1')
  // In other forms, typing during a save leads to null and a second save. A stored document of
  // this kind cannot be changed any more, so the user gets a notice and the save ends as created.
  const saving = saveSlowly(form, '/gw/entity/addWithDetail', () => form.change({ field: 'c__beizhu' }, '加急'))
  await page.getByRole('button', { name: '知道了' }).click()
  expect(await saving).toMatchObject({ how: 'created' })
})

test('a customer whose save got no answer, or one without an id, is found again', async () => {
  const known = await idsOf('Account')
  // Two ways to stay without an id: the answer does not arrive, or it arrives with null in its
  // place. The names differ, so that the second customer cannot be mistaken for the first.
  for (const [name, lose] of [
    ['杭州新客户一', () => loseAnswer(window, '/gw/customentity/add')],
    ['杭州新客户二', () => prepareReply({ path: '/gw/customentity/add', reply: { data: null } })],
  ] as const) {
    const form = await openForm('Account', { family: customer })
    form.change({ field: 'accountName' }, name)
    await lose()
    const saved = await form.save()
    expect(await req_genericEntityGetEntityData('Account', saved!.id).then(({ data }) => valuesIn(data.entityMessage))).toMatchObject({ accountName: name })
  }
  expect((await idsOf('Account')).filter(id => !known.includes(id))).toHaveLength(2)
})

test('a step keeps the price that a colleague changed, and does without the line that one deleted', async () => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const open = orders.filter(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')
  // Needs an order with at least three lines, because one is deleted, one gets a new price and one
  // a new quantity.
  const { id, lines } = (await Promise.all(open.map(async order => ({ id: order.id, ...await read(order.id) })))).find(each => each.lines.length > 2)!
  const [gone, priced, counted] = lines.map(line => line.salesOrderDetailId!)
  const { step } = await loadStep({ flowStepId: 'confirm', entity: 'SalesOrder', entityId: id })
  // The step says which entity its form is for and brings the options for opening it. The form
  // opens before the colleague's two writes, so it starts with all lines and the old price.
  const form = await openForm(step!.entity, { ...step, step })
  await req_detelt('SalesOrderDetail', gone!)
  await req_universalEntityUpdate('SalesOrderDetail', priced!, { c__danjia: '77.00' })
  form.change({ field: 'c__shuliang', line: form.lines.list.find(line => line.id === counted)!.key }, '5')
  expect(await form.save()).toMatchObject({ how: 'updated' })
  const after = await read(id)
  expect(after.lines).toHaveLength(lines.length - 1)
  expect(after.lines).toEqual(expect.arrayContaining([
    expect.objectContaining({ salesOrderDetailId: priced, c__danjia: '77.00' }),
    expect.objectContaining({ salesOrderDetailId: counted, c__shuliang: '5' }),
  ]))
})

test.each([
  ['confirms the order', 'confirm', 'description'],
  ['makes a payment, one of several', 'pay', 'actualAmount'],
])('a step that %s is not sent twice', async (_what, flowStepId, field) => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const { id } = orders.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  const { step } = await loadStep({ flowStepId, entity: 'SalesOrder', entityId: id })
  const form = await openForm(step!.entity, { ...step, step })
  await form.settle()
  form.change({ field }, '12')
  // Payments are counted because a step that is sent twice would leave two of them. Paying must
  // add exactly one, and confirming the order none.
  const known = await idsOf('ReturnMoneyRecord')
  expect(await saveUnanswered(form, '/gw/workFlow/dealWorkFlow')).not.toBeNull()
  expect((await idsOf('ReturnMoneyRecord')).filter(payment => !known.includes(payment))).toHaveLength(flowStepId === 'pay' ? 1 : 0)
})

test('a payment that a step makes is there once, as it was typed last', async () => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'c__dingdanzhuangtai', 1, [])
  const { id } = orders.find(({ c__dingdanzhuangtai }) => c__dingdanzhuangtai === '待确认')!
  const { step } = await loadStep({ flowStepId: 'pay', entity: 'SalesOrder', entityId: id })
  const form = await openForm(step!.entity, { ...step, step })
  await form.settle()
  form.change({ field: 'actualAmount' }, '12')
  const known = await idsOf('ReturnMoneyRecord')
  // The server has made a payment of 12 when the user types 13. The next save must correct this
  // payment and not make another, and it still reports it as created.
  expect(await saveSlowly(form, '/gw/workFlow/dealWorkFlow', () => form.change({ field: 'actualAmount' }, '13'))).toBeNull()
  expect(await form.save()).toMatchObject({ how: 'created' })
  const made = (await idsOf('ReturnMoneyRecord')).filter(payment => !known.includes(payment))
  expect(made).toHaveLength(1)
  expect(Number((await read(made[0]!, 'ReturnMoneyRecord')).actualAmount)).toBe(13)
})

test('a decision whose answer got lost is looked for until somebody knows, and made once', async () => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'auditState', 1, [])
  const approval = createApproval('SalesOrder', orders.find(({ auditState }) => auditState === '审核提交')!.id, universal.approval)
  await approval.load()
  // The length is copied out now, since approval.load below reads the history anew. One entry more
  // tells that the decision was made, and made once.
  const { length } = approval.flow!.his
  // Names a person who is awaited now as the next one, so the approval awaits the same user again
  // after the decision. That state alone would not tell whether the decision went through.
  const { userId } = approval.last!.nextAuditers![0]!
  loseAnswer(window, '/gw/auditFlow/doAudit')
  // It is read before the decision, and the first look after that gets lost, too.
  for (const status of [200, 502]) await prepareReply({ path: '/gw/auditFlow/GetAuditFlowV2', status })
  expect(await approval.decide({
    state: 1, remark: '同意', nextAuditers: userId, attachments: '', photos: '', transferAuditors: '', end_audit: false, backId: '',
  })).toBe('成功')
  await approval.load()
  expect(approval.flow!.his).toHaveLength(length + 1)
  expect(approval.awaitsUser).toBe(true)
})

test('a decision goes out although the page reads the approval again meanwhile', async () => {
  const { data: { data: orders } } = await req_advReferenceList('SalesOrder', 'auditState', 1, [])
  const approval = createApproval('SalesOrder', orders.find(({ auditState }) => auditState === '审核提交')!.id, universal.approval)
  await approval.load()
  const path = '/gw/auditFlow/GetAuditFlowV2'
  // Prepared after the first load, so that the held reply belongs to the reading that decide does
  // before it sends anything. The second load then begins while that reading is still open.
  await prepareReply({ path, held: true })
  const deciding = approval.decide({
    state: 1, remark: '同意', nextAuditers: '', attachments: '', photos: '', transferAuditors: '', end_audit: false, backId: '',
  })
  await isAsked(path)
  const reading = approval.load()
  await releaseReply(path)
  expect(await deciding).toBe('成功')
  // Waits for the second reading as well, so that its request does not run on into the next test.
  await reading
})
