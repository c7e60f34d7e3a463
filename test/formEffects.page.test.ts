/*
 * Works on open forms directly instead of tapping through their pages: values enter through change
 * with a cause, settle waits for what follows from them, and control gives the field to look at.
 * Replies are prepared before the change that asks for them, so that a test can lose, hold, delay
 * or replace an answer at a known moment. Stored records are altered and read back through the
 * request functions. Much of it is about which values give way when a customer or contract
 * changes, and which belong to the user and stay.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import { isAsked, manager, prepareReply, releaseReply, startAfresh } from './client.ts'
import { openForm } from './openForm.ts'
import type { FieldFile } from '@/fields/control.ts'
import { findRecords } from '@/fields/reference/findRecords.ts'
import { entriesIn } from '@/fields/serialNumbers/entries.ts'
import { isChanged } from '@/form/controls.ts'
import type { Place } from '@/form/form.ts'
import { lineId } from '@/form/storedLines.ts'
import { enterRead } from '@/record/form/aiFormData.ts'
import { customer as customerFamily } from '@/record/families/customer.ts'
import { trade } from '@/record/families/trade/index.ts'
import { universal } from '@/record/families/universal.ts'
import { pause } from '@/platform/index.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { wordsIn } from '@/record/form/saveForm.ts'
import { withNumbers } from '@/record/form/serialNumbers.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { req_detelt, req_genericEntityGetEntityData, req_universalEntityUpdate, req_updateWithDetail } from '@/services/universal/records.ts'
import { getTime } from '@/utils/dates.ts'

// The result is returned so that vitest waits for it, if it is a promise, before the test begins.
beforeEach(() => startAfresh(manager))

/**
 * For a reference, g_value is the name to show and g_fieldValue the id that counts. Where a test
 * looks only at the id, it passes any text as the name.
 */
const customer = { g_value: '杭州云昌电子有限公司', g_fieldValue: '001-100102923' }
/**
 * Several tests count on the ten lines of this order: a stock-out made from it has 10 lines, and a
 * copy has 11 after a scan.
 */
const orderWithLines = { g_value: '订单', g_fieldValue: '005-100100420' }

/**
 * Without a line, the fields of the head are meant. A field that the form does not have gives
 * undefined instead of an error, which the test with the field 'missing' relies on.
 */
const shown = (form: OpenForm, line: string | undefined, ...fields: string[]) => fields.map(field => form.control({ field, line })?.g_value)
/**
 * Marks the value as picked from a list; a change without a cause stands for typing.
 */
const choose = (form: OpenForm, place: Place, value: { g_value: string; g_fieldValue: string }) => form.change(place, value, { cause: 'chosen' })
/** Waits until the form has heard so many answers of a path; `performance` forgot the earlier ones. */
async function hears(path: string, count: number) {
  // The count has to match exactly, so a request too many that is already there lets the poll run
  // out. An entry says only that the answer has arrived, so the pause gives the form time to take
  // it in.
  await expect.poll(() => performance.getEntriesByType('resource').filter(({ name }) => name.includes(path)).length).toBe(count)
  await pause(50)
}
/**
 * Reads the first page without a filter. Several fields may be named, separated by commas, and
 * each row carries its id as well.
 */
const recordsOf = async (entity: string, field: string) => (await req_advReferenceList(entity, field, 1, [])).data.data

test('a customer brings contact and prices and narrows the contracts, until there is another', async () => {
  const form = await openForm('SalesOrder')
  const offered = () => form.control({ field: 'c__hetong' })!.referenceFilterCondition?.filters
  choose(form, { field: 'accountId' }, customer)
  await expect.poll(() => shown(form, undefined, 'contactId', 'c__jiagebiao', 'c__youhui')).toEqual(['林立新', '协议价', '5'])
  expect(offered()).toEqual([{ fieldName: 'accountId', operator: '=', value: customer.g_fieldValue }])

  // The same customer chosen again is no other customer, so the contract has to stay.
  choose(form, { field: 'c__hetong' }, { g_value: '合同', g_fieldValue: 'h1' })
  choose(form, { field: 'accountId' }, customer)
  await expect.poll(() => shown(form, undefined, 'c__hetong')).toEqual(['合同'])
  // The first answer comes after the second, and is out of date.
  const other = (await recordsOf('Account', 'accountName')).find(({ id }) => id !== customer.g_fieldValue)!
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', delay: 600 })
  choose(form, { field: 'accountId' }, { g_value: '另一家', g_fieldValue: other.id })
  choose(form, { field: 'accountId' }, { g_value: '', g_fieldValue: '' })
  await expect.poll(offered).toBeUndefined()
  // This outlasts the 600 ms of the delayed answer: if that were still taken, the contact of the
  // other customer would show by now. Contact and contract have gone with the customer, while the
  // price list that the customer brought stays.
  await new Promise(resolve => setTimeout(resolve, 700))
  expect(shown(form, undefined, 'accountId', 'contactId', 'c__hetong', 'c__jiagebiao')).toEqual(['', '', '', '协议价'])
})

// The second column is the customer chosen first; after it, both rows choose 001-100102922. The
// first row thus passes through an empty customer, the second chooses the same new one twice.
test.each([
  ['is taken out before another one comes', ''],
  ['is replaced by two quick taps on another one', '001-100102922'],
])('the contract of a customer who %s goes with its file, and what the user has added stays', async (_how, next) => {
  const form = await openForm('SalesOrder')
  const files = () => (form.control({ field: 'c__fujian' })!.g_value as FieldFile[]).map(({ path }) => path)
  const [contract] = await recordsOf('e__ht', 'c__hetongmingcheng')
  choose(form, { field: 'accountId' }, customer)
  choose(form, { field: 'c__hetong' }, { g_value: '合同', g_fieldValue: contract!.id })
  await expect.poll(files).toHaveLength(1)
  const added = { address: 'own.pdf', path: 'own.pdf' }
  form.change({ field: 'c__fujian' }, { g_value: [...form.control({ field: 'c__fujian' })!.g_value as FieldFile[], added] }, { cause: 'chosen' })
  // Nothing is awaited between the two choices. In the second row the later tap finds the new
  // customer in place already, and must not make the form forget that the contract belongs to the
  // one before.
  for (const id of [next, '001-100102922']) choose(form, { field: 'accountId' }, { g_value: id, g_fieldValue: id })
  await form.settle()
  expect([...shown(form, undefined, 'c__hetong'), files()]).toEqual(['', ['own.pdf']])
})

/**
 * Gives the stored fields by name. A field without a value becomes an empty string, so that
 * results can be split and compared as texts.
 */
const stored = async (entity: string, id: string) =>
  Object.fromEntries((await req_genericEntityGetEntityData(entity, id)).data.entityMessage.map(({ fieldName, fieldValue = '' }) => [fieldName, fieldValue]))

/**
 * Builds the answer about a record that tells nothing but its customers: an empty string stands
 * for nobody, and several ids are separated by commas.
 */
const whose = (fieldValue: string) => ({ reply: { data: { entityMessage: [{ fieldName: 'accountId', fieldValue }] } } })

// The numbers are positions in the list of contracts, and undefined takes the contract out. The
// optional third entry replaces the second answer about what a record fills in.
test.each<[string, readonly (number | undefined)[], lost?: object]>([
  ['another one', [1]],
  ['another one, also if the first answer about the former one got lost', [1], { status: 502 }],
  ['another one after it was taken out', [undefined, 1]],
  ['the second of two quick choices', [2, 1]],
  ['one without a file', [3]],
])('in a stored order, the file of its contract gives way to that of %s; what people have added stays', async (_which, choices, lost) => {
  const contracts = await recordsOf('e__ht', 'c__hetongmingcheng')
  const fileOf = async (contract: number) => (await stored('e__ht', contracts[contract]!.id)).c__fujian!
  // Contract 3 loses its file for the row about a contract without one; choosing it must still
  // remove the file of the contract before.
  await req_universalEntityUpdate('e__ht', contracts[3]!.id, { c__fujian: '' })
  // Several files are stored as one text with ||| between them. The first is the order's own
  // signed one, to which the file of contract 0 is added below as if that contract had brought it.
  const [signed] = (await stored('SalesOrder', orderWithLines.g_fieldValue)).c__fujian!.split('|||')
  const before = { c__hetong: contracts[0]!.id, c__fujian: `${signed}|||${await fileOf(0)}` }
  expect(await req_universalEntityUpdate('SalesOrder', orderWithLines.g_fieldValue, before)).toMatchObject({ success: true })
  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  // An empty object leaves its answer as it is but uses up one turn, so the 502 meets the second
  // question and not the first.
  for (const answer of lost ? [{}, lost] : []) await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', ...answer })
  // Only an emptied contract is waited for. In the row [2, 1] both choices are therefore made
  // before an answer can be in, and the file of contract 2 must not remain.
  for (const choice of choices) {
    const id = choice === undefined ? '' : contracts[choice]!.id
    choose(form, { field: 'c__hetong' }, { g_value: id, g_fieldValue: id })
    if (!id) await form.settle()
  }
  const files = () => form.control({ field: 'c__fujian' })!.g_value as FieldFile[]
  form.change({ field: 'c__fujian' }, { g_value: [...files(), { address: 'own.pdf', path: 'own.pdf' }] }, { cause: 'chosen' })
  await form.settle()
  // The file of the last choice comes first, then the signed one, then the user's. For contract 3
  // the first entry is an empty string, which the filter drops.
  expect(files().map(({ path }) => path)).toEqual([await fileOf(choices.at(-1)!), signed, 'own.pdf'].filter(Boolean))
})

// A number in steps chooses the contract at that position and -1 takes it out; a text is a
// customer, empty for none, or one of the two projects. The fourth entry lists the files expected
// at the end in their order, with numbers for the files of contracts. The last one is the contract
// expected to be chosen, and without it the field must be empty.
test.each<['copied' | 'stored', string, steps: (string | number)[], left: ('signed' | 'own' | number)[], contract?: number]>([
  ['copied', 'go with their customer', ['001-100102994'], ['own']],
  ['copied', 'go with their customer, and the next one\'s contract comes', ['001-100102997', '001-100102994', 2], [2, 'own'], 2],
  ['copied', 'come back with their customer, as does their contract', ['001-100102994', '001-100102999', '001-100102997'], ['signed', 1, 'own'], 1],
  ['copied', 'do not come back beside another contract', ['001-100102994', '', 0, '001-100102997'], [0, 'own'], 0],
  ['copied', 'stay, but for that of the contract, if that alone is another one', [0], [0, 'signed', 'own'], 0],
  ['stored', 'stay, but for that of the contract, which goes with its customer', ['001-100102994'], ['signed', 'own']],
  ['stored', 'stay, but for that of the contract, which goes if that is taken out', [-1], ['signed', 'own']],
  ['stored', 'come back with their customer, as does their contract', ['001-100102994', '', '001-100102997'], [1, 'signed', 'own'], 1],
  ['copied', 'come back with their customer, whose contract does not if the other one\'s was chosen', ['001-100102994', 2, '001-100102997'], ['signed', 1, 'own']],
  ['copied', 'come back with their customer also if the other one\'s contract was chosen first', ['001-100102994', '', 2, '001-100102997'], ['signed', 1, 'own']],
  ['copied', 'are there once if the first contract is chosen before its customer', ['001-100102994', '', 1, '001-100102997'], ['signed', 1, 'own'], 1],
  ['copied', 'know their contract also after the other one\'s was chosen', ['001-100102994', 2, '001-100102997', 0], [0, 'signed', 'own'], 0],
  ['stored', 'know their contract also after it came back', ['001-100102994', '001-100102997', 0], [0, 'signed', 'own'], 0],
  ['stored', 'stay with their customer if a wrong project empties the contract', ['wrong', 'right'], ['signed', 1, 'own']],
  ['stored', 'stay, but for that of the contract, which goes with its customer also if a project had emptied it', ['wrong', '001-100102994'], ['signed', 'own']],
  ['stored', 'give way to those of another contract also if a project had emptied the first', ['wrong', 0], [0, 'signed', 'own'], 0],
  ['stored', 'are there once if the first contract was chosen again before its customer', ['', 1, '001-100102994', '001-100102997'], [1, 'signed', 'own'], 1],
  ['stored', 'come back with a contract that was chosen again', ['wrong', 1, '001-100102994', '001-100102997'], [1, 'signed', 'own'], 1],
])('the files of a %s order %s; what was added stays', async (which, _how, steps, left, contract) => {
  // The steps and results above refer to these positions. The order starts with contract 1, whose
  // customer is 001-100102997: leaving that customer and returning to it brings the contract back
  // in the third row.
  const contracts = ['216-100101615', '216-100101616', '216-100101612']
  const fileOf = async (id: string) => (await stored('e__ht', id)).c__fujian!
  const [signed] = (await stored('SalesOrder', orderWithLines.g_fieldValue)).c__fujian!.split('|||')
  // Sets a known start whatever the order held before: contract 1 together with the signed file
  // and the file of that contract.
  await req_universalEntityUpdate('SalesOrder', orderWithLines.g_fieldValue, { c__hetong: contracts[1]!, c__fujian: `${signed}|||${await fileOf(contracts[1]!)}` })
  const form = await openForm('SalesOrder', { purpose: which === 'copied' ? 'copy' : 'edit', id: orderWithLines.g_fieldValue })
  await form.settle()
  const files = () => form.control({ field: 'c__fujian' })!.g_value as FieldFile[]
  form.change({ field: 'c__fujian' }, { g_value: [...files(), { address: 'own.pdf', path: 'own.pdf' }] }, { cause: 'chosen' })
  // The first answer about the contract gets lost.
  if (which === 'stored') for (const answer of [{}, { status: 502 }]) await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', ...answer })
  // The price list plays the project here. Only rows with a 'wrong' step make it narrow the
  // contracts, so in the others a choice of customer or contract is the only thing at work.
  const project = form.control({ field: 'c__jiagebiao' })!
  // Right is what the order already has, and wrong is the first other record that can be found.
  const projects = { right: project.g_fieldValue!, wrong: (await recordsOf('e__jgb', 'c__mingcheng')).find(({ id }) => id !== project.g_fieldValue)!.id }
  // As if it decided which contracts are offered.
  if (steps.includes('wrong')) project.narrows = [{ associateField: 'c__hetong', relationField: 'c__xiangmu' }]
  // Each step comes to rest before the next one, so these rows are about the order of the choices
  // and not about answers that overtake each other.
  for (const step of steps) {
    // There is no contract at position -1, so that step yields an empty id and takes the contract
    // out.
    const [field, id] = typeof step === 'number' ? ['c__hetong', contracts[step] ?? '']
      : step === 'right' || step === 'wrong' ? [project.name, projects[step]] : ['accountId', step]
    choose(form, { field }, { g_value: id, g_fieldValue: id })
    await form.settle()
  }
  const expected = await Promise.all(left.map(each => typeof each === 'number' ? fileOf(contracts[each]!) : { signed, own: 'own.pdf' }[each]))
  expect(files().map(({ path }) => path)).toEqual(expected)
  // The pictures share the fate of the signed file: all three are there where it stays or comes
  // back, and none where it has gone with the customer.
  expect(form.control({ field: 'c__tupian' })!.g_value).toHaveLength(left.includes('signed') ? 3 : 0)
  expect(form.control({ field: 'c__hetong' })!.g_fieldValue).toBe(contract === undefined ? '' : contracts[contract])
})

test('a stored order keeps the file of a contract that belongs to the next customer, too', async () => {
  const contract = '216-100101616'
  const { c__fujian: file = '' } = await stored('e__ht', contract)
  // The contract is moved to the next customer before the form opens, so that choosing this
  // customer later is no reason to drop it.
  expect(await req_universalEntityUpdate('e__ht', contract, { accountId: '001-100102994' })).toMatchObject({ success: true })
  await req_universalEntityUpdate('SalesOrder', orderWithLines.g_fieldValue, { c__hetong: contract, c__fujian: file })
  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  // The customer is taken out first, then the same contract is chosen again, and only then comes
  // the customer to whom it belongs now.
  for (const [field, id] of [['accountId', ''], ['c__hetong', contract], ['accountId', '001-100102994']] as const) {
    choose(form, { field }, { g_value: id, g_fieldValue: id })
    await form.settle()
  }
  expect(form.control({ field: 'c__hetong' })!.g_fieldValue).toBe(contract)
  // An array has to match in length, too, so a file that was added a second time would fail here.
  expect(form.control({ field: 'c__fujian' })!.g_value).toMatchObject([{ path: file }])
})

// The last column says whether the dealer is a required field; the customer has to be told from
// the dealer in both cases.
test.each([
  ['SalesOrder', 'accountId', 'c__tupian', true],
  ['e__bfjl', 'c__kehu', 'c__xianchangzhaopian', false],
])('the pictures of a copy go with its customer, not with the dealer above (%s)', async (entity, field, pictures, req) => {
  const [{ id }] = await recordsOf(entity, 'owningUser') as [{ id: string }]
  const [{ data: layout }, { data }] = await Promise.all([req_apiLayoutMobileLayout(entity, id), req_genericEntityGetEntityData(entity, id)])
  // Finds the row of the customer and puts a renamed copy of its cell in front. The form then has
  // two references to the same kind of record, and the first of them is not the one that the
  // pictures belong to.
  const { cells } = layout.areas.flatMap(({ rows }) => rows).find(row => row.cells.some(({ name }) => name === field))!
  cells.unshift({ ...cells.find(({ name }) => name === field)!, name: 'c__jingxiaoshang', label: '经销商', req })
  data.entityMessage.push({ fieldName: 'c__jingxiaoshang', label: '经销商', fieldValue: '001-100102999' })
  Object.assign(data.entityMessage.find(({ fieldName }) => fieldName === pictures)!, { label: 'a.png', fieldValue: 'a.png' })
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data: layout } })
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data } })
  const copy = await openForm(entity, { purpose: 'copy', id })
  const left = []
  // The dealer changes first and must leave the picture; the customer changes next and takes it
  // along. Both states are collected, so the expected list reads: one picture, then none.
  for (const changed of ['c__jingxiaoshang', field]) {
    choose(copy, { field: changed }, { g_value: '另一家', g_fieldValue: '001-100102994' })
    await copy.settle()
    left.push(copy.control({ field: pictures })!.g_value)
  }
  expect(left).toEqual([[expect.objectContaining({ path: 'a.png' })], []])
})

test.each(['edit', 'copy'] as const)('who returns to the first customer finds no phone number of the other one\'s contact (%s)', async purpose => {
  const form = await openForm('SalesOrder', { purpose, id: orderWithLines.g_fieldValue, family: trade })
  await form.settle()
  // The list is built before the first round, so its second entry still reads the original
  // customer. The rounds lead to another customer with 137 and back to the first one with 138.
  for (const [account, phone] of [[customer.g_fieldValue, '137'], [form.control({ field: 'accountId' })!.g_fieldValue!, '138']] as const) {
    // The customer fills in nothing, their contact does.
    for (const data of [[], [{ destName: 'description', destValue: phone, destLabel: phone }]]) {
      // The empty answer is prepared first, since the customer is asked about before the contact
      // who follows from them.
      await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { data } })
    }
    choose(form, { field: 'accountId' }, { g_value: '客户', g_fieldValue: account })
    await form.settle()
    expect(shown(form, undefined, 'description')).toEqual([phone])
  }
})

test('a copy starts without the records that are gone, and with those that merely have no name', async () => {
  const { accountId, contactId, c__jiagebiao } = await stored('SalesOrder', orderWithLines.g_fieldValue)
  const contract = '216-100101615'
  await req_universalEntityUpdate('SalesOrder', orderWithLines.g_fieldValue, { c__hetong: contract })
  // Contact and price list are deleted while the order still names them. The contract exists, but
  // the answer below gives it an empty label, so that a missing name alone cannot count as a
  // deleted record.
  for (const [entity, id] of [['Contact', contactId], ['e__jgb', c__jiagebiao]] as const) expect(await req_detelt(entity, id!)).toMatchObject({ success: true })
  const { data } = await req_genericEntityGetEntityData('SalesOrder', orderWithLines.g_fieldValue)
  data.entityMessage.find(({ fieldName }) => fieldName === 'c__hetong')!.label = ''
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data } })
  const copy = await openForm('SalesOrder', { purpose: 'copy', id: orderWithLines.g_fieldValue })
  expect(['accountId', 'contactId', 'c__hetong', 'c__jiagebiao'].map(field => copy.control({ field })!.g_fieldValue)).toEqual([accountId, '', contract, ''])
  // The copy has to be fit for saving after the two references were emptied, not merely look
  // right.
  expect(await copy.save()).toMatchObject({ how: 'created' })

  const [visit] = await recordsOf('e__bfjl', 'c__zhuti')
  const [present, nameless] = await recordsOf('User', 'userName')
  const { data: visited } = await req_genericEntityGetEntityData('e__bfjl', visit!.id)
  // The last two have no label, but only 'gone' has no record either. The field joins its ids with
  // commas, so that one must drop out of the middle and leave the other two.
  const people = [[present!.id, '王芳'], ['gone', ''], [nameless!.id, '']].map(([fieldValue, label]) => ({ fieldValue, label }))
  Object.assign(visited.entityMessage.find(({ fieldName }) => fieldName === 'c__tongxingren')!, { fieldValues: people })
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data: visited } })
  const again = await openForm('e__bfjl', { purpose: 'copy', id: visit!.id })
  expect(again.control({ field: 'c__tongxingren' })!.g_fieldValue).toBe(`${present!.id},${nameless!.id}`)
})

// The answer is what the form hears about the customer of contact and contract, and the last
// column tells whether they may stay. Only a customer who is known and is another one removes
// them; doubt or failure does not.
test.each<[string, object, boolean]>([
  ['they belong to them', {}, true],
  ['they belong to nobody yet', whose(''), true],
  ['they belong to several', whose('001-100102922,001-100102996'), true],
  ['nobody can say whose they are', { status: 500 }, true],
  ['they belong to somebody else', whose('001-100102922'), false],
])('contact and contract that were chosen before their customer go only if they are known to be another one\'s (%s)', async (_whose, answer, stay) => {
  const form = await openForm('SalesOrder')
  // The third id is the contact that the new customer brings. It takes the place of the chosen one
  // where that belongs to somebody else, while the contract is merely emptied.
  const [contract, contact, first] = ['216-100101614', '003-100101193', '003-100101194']
  choose(form, { field: 'contactId' }, { g_value: '联系人', g_fieldValue: contact })
  choose(form, { field: 'c__hetong' }, { g_value: '合同', g_fieldValue: contract })
  await form.settle()
  // The answer holds for up to nine reads, so contact and contract both get it, as do repeated
  // attempts.
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', times: 9, ...answer })
  choose(form, { field: 'accountId' }, { g_value: '客户', g_fieldValue: '001-100102996' })
  await form.settle()
  expect(['contactId', 'c__hetong'].map(field => form.control({ field })!.g_fieldValue)).toEqual(stay ? [contact, contract] : [first, ''])
  // Checking the owners must not hold up the rest: the customer still brings a price list, and no
  // question is left open even where the server failed.
  expect(shown(form, undefined, 'c__jiagebiao')).not.toEqual([''])
  expect(form.outdated()).toEqual([])
})

test('a contact that was chosen first stays also where the server proposes another one apart from what the customer narrows', async () => {
  const form = await openForm('SalesOrder')
  const [contact, first] = ['003-100101193', '003-100101194']
  // The first entry proposes a contact outright and the second only says that the customer narrows
  // the contacts. The proposal alone is no sign that the contact chosen before belongs to somebody
  // else.
  const cascade = [{ mainField: 'contactId', result: [{ id: first, name: '另一位' }] }, { associateField: 'contactId', relationField: 'accountId' }]
  choose(form, { field: 'contactId' }, { g_value: '联系人', g_fieldValue: contact })
  await form.settle()
  await prepareReply({ path: '/gw/entity/GetEntityCascade', reply: { data: { value: '', cascade } } })
  choose(form, { field: 'accountId' }, { g_value: '客户', g_fieldValue: '001-100102996' })
  await form.settle()
  expect(form.control({ field: 'contactId' })!.g_fieldValue).toBe(contact)
})

test('a contact is still there if a wrong customer is put right before the phone knows whose contact that is', async () => {
  const form = await openForm('SalesOrder')
  const [contact, path] = ['003-100101193', '/gw/genericEntity/GetEntityDataV2']
  choose(form, { field: 'contactId' }, { g_value: '联系人', g_fieldValue: contact })
  await form.settle()
  // Holds the answer that tells whose contact this is, so that the wrong customer is replaced
  // before the form can judge the contact.
  await prepareReply({ path, held: true })
  choose(form, { field: 'accountId' }, { g_value: '另一家', g_fieldValue: '001-100102997' })
  await isAsked(path)
  choose(form, { field: 'accountId' }, { g_value: '客户', g_fieldValue: '001-100102996' })
  // Waits for the answer about the customer alone, as the read of the contact is still held. When
  // that is released, the right customer is already in place, and the late answer must not be
  // weighed against the wrong one.
  await form.answered('reference undefined accountId')
  await releaseReply(path)
  await form.settle()
  expect(form.control({ field: 'contactId' })!.g_fieldValue).toBe(contact)
})

test('a contact who brings their customer stays, whoever is the first one there', async () => {
  const form = await openForm('SalesOrder', { family: trade })
  await form.settle()
  const [contact, account] = ['003-100101193', '001-100102996']
  // Choosing this customer by hand brings another contact, as the test about contacts chosen
  // before their customer shows. Here the customer comes from the contact, who must not be
  // replaced in return.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { data: [{ destName: 'accountId', destValue: account, destLabel: '客户' }] } })
  choose(form, { field: 'contactId' }, { g_value: '联系人', g_fieldValue: contact })
  await form.settle()
  expect(['contactId', 'accountId'].map(field => form.control({ field })!.g_fieldValue)).toEqual([contact, account])
})

test('lines that come with what a record fills in stay if it has no others', async () => {
  const form = await openForm('SalesOrder')
  await form.settle()
  // A record can bring lines along with its own answer. The separate question about lines is
  // answered with none, which must not clear the one that has just come.
  const details = [[{ destName: 'c__shuliang', destValue: '3', destLabel: '3' }]]
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { data: [{ destName: '', destValue: '', destLabel: '', details }] } })
  await prepareReply({ path: '/gw/entity/initEntityDetailData', reply: { data: [] } })
  choose(form, { field: 'c__hetong' }, { g_value: '合同', g_fieldValue: (await recordsOf('e__ht', 'c__hetongmingcheng'))[0]!.id })
  await form.settle()
  // Exactly one line is expected, so no blank line may remain beside the brought one.
  expect(form.lines.list.map(({ controls }) => controls.find(({ name }) => name === 'c__shuliang')!.g_value)).toEqual(['3'])
})

test('a record that brings another customer takes the contact of the one before', async () => {
  const form = await openForm('SalesOrder')
  choose(form, { field: 'accountId' }, customer)
  await expect.poll(() => shown(form, undefined, 'contactId', 'c__youhui')).toEqual(['林立新', '5'])
  const other = (await recordsOf('Account', 'accountName')).find(({ id }) => id !== customer.g_fieldValue)!
  const brings = (...data: object[]) => prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { error_code: 0, data } })
  const account = (destValue: string) => ({ destName: 'accountId', destValue, destLabel: '客户' })
  await brings(account(other.id))
  // The price list brings another customer without naming a contact, so the contact of the former
  // customer goes and nobody takes the empty place.
  choose(form, { field: 'c__jiagebiao' }, { g_value: '价格表', g_fieldValue: 'p1' })
  await expect.poll(() => shown(form, undefined, 'contactId')).toEqual([''])
  // The contact stands before the customer in this answer. If the change of customer cleared the
  // contact afterwards, the name that came with it would be lost.
  await brings({ destName: 'contactId', destValue: 'c1', destLabel: '王芳' }, account(customer.g_fieldValue))
  choose(form, { field: 'c__jiagebiao' }, { g_value: '价格表', g_fieldValue: 'p2' })
  await form.save()
  expect(shown(form, undefined, 'contactId')).toEqual(['王芳'])
})

test('a payment stays with the customer on whose page it begins, also where the answer about them names nobody', async () => {
  const form = await openForm('ReturnMoneyRecord')
  // Its owner has been asked about by then.
  await form.settle()
  // The server names the customer field, but with an empty value. Taken literally, that would wipe
  // out the customer from whose page the payment was begun.
  await prepareReply({ path: '/gw/entity/initEntityMainData', reply: { data: { data: { accountId: { destName: 'accountId', destValue: '' } } } } })
  performance.clearResourceTimings()
  form.change({ field: 'accountId' }, customer, { cause: 'parent' })
  await hears('initEntityMainData', 1)
  expect(shown(form, undefined, 'accountId')).toEqual([customer.g_value])
})

// One question is lost in each row, and the last column is what the contact shows until it is
// asked again. Without the fill-in answer the new contact still comes, whereas without the cascade
// the field stays empty.
test.each([
  ['GetEntityFieldMappingManager', 1, '高文静'],
  ['GetEntityCascade', 1, ''],
])('what a customer means for the form is asked for again when %s got lost', async (question, times, meanwhile) => {
  const form = await openForm('SalesOrder')
  choose(form, { field: 'accountId' }, customer)
  await expect.poll(() => shown(form, undefined, 'contactId')).toEqual(['林立新'])
  const other = (await recordsOf('Account', 'accountName')).find(({ id }) => id !== customer.g_fieldValue)!
  // The price list is emptied first, so that finding it filled after the save proves that the
  // answer about the new customer was taken in.
  form.change({ field: 'c__jiagebiao' }, { g_value: '', g_fieldValue: '' }, { cause: 'chosen' })
  await form.settle()
  await prepareReply({ path: `/gw/entity/${question}`, times, status: 502 })
  performance.clearResourceTimings()
  choose(form, { field: 'accountId' }, { g_value: '另一家', g_fieldValue: other.id })
  await hears(question, times)
  await expect.poll(() => shown(form, undefined, 'contactId')).toEqual([meanwhile])
  // The save repeats what got lost. Its own result does not matter here, only what the form holds
  // afterwards.
  await form.save()
  expect(shown(form, undefined, 'contactId', 'c__jiagebiao')).toEqual(['高文静', '协议价'])
  expect(form.control({ field: 'c__hetong' })!.referenceFilterCondition?.filters).toMatchObject([{ value: other.id }])
})

// The third column is what the save gives: null for whoever goes back, an updated order for
// whoever goes on without an answer.
test.each([
  ['返回', 3, null],
  ['仍然继续', 99, { how: 'updated' }],
])('whoever gets no answer about another customer is asked before the order goes out (%s)', async (decision, times, saved) => {
  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  const other = (await recordsOf('Account', 'accountName')).find(({ id }) => id !== form.control({ field: 'accountId' })!.g_fieldValue)!
  // Three lost answers run out, so a second save after going back finds the server answering and
  // needs no dialog. Ninety-nine last for the whole test, so going on is the only way to save
  // there.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', times, status: 502 })
  choose(form, { field: 'accountId' }, { g_value: '另一家', g_fieldValue: other.id })
  // Not awaited yet, because the save ends only after the dialog was answered, and that happens on
  // the next line.
  const saving = form.save()
  await page.getByRole('dialog', { name: '客户' }).getByRole('button', { name: decision }).click()
  expect(await saving).toEqual(saved && expect.objectContaining(saved))
  if (!saved) expect(await form.save()).toMatchObject({ how: 'updated' })
})

test('what the user types while a record is asked about stays', async () => {
  const form = await openForm('SalesOrder')
  // The user types after about 100 ms and the answer comes after 300. It would bring a 5 for this
  // field, so the 12 shows that newer input wins, while the price list of the same answer is still
  // accepted.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', delay: 300 })
  choose(form, { field: 'accountId' }, customer)
  await new Promise(resolve => setTimeout(resolve, 100))
  form.change({ field: 'c__youhui' }, '12')
  await expect.poll(() => shown(form, undefined, 'c__jiagebiao', 'c__youhui')).toEqual(['协议价', '12'])
})

test('a layout that was changed in the meantime leaves what the user entered', async () => {
  // Opened once so that the layout is known already. The form opened below can then be filled in
  // at once, while the changed layout is still a second away.
  await openForm('SalesOrder')
  const { data } = await req_apiLayoutMobileLayout('SalesOrder', '', '')
  data.areas[0]!.title = '订单信息'
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', delay: 1000, reply: { data } })
  const form = await openForm('SalesOrder')
  choose(form, { field: 'accountId' }, customer)
  await expect.poll(() => shown(form, undefined, 'c__youhui')).toEqual(['5'])
  form.change({ field: 'c__youhui' }, '12')
  // A picture whose upload is running has no path yet. It has to stay in the form, as the fields
  // are exchanged before the upload has ended.
  const photos = [{ address: 'blob:1', path: '', upload: 'running' as const }]
  form.change({ field: 'c__tupian' }, { g_value: photos }, { cause: 'chosen' })
  await expect.poll(() => form.sections[0]!.title).toBe('订单信息')
  // The new title shows that the layout has arrived. The extra wait would reveal an effect that
  // fills in the fields once more and overwrites the 12 with the customer's 5.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(shown(form, undefined, 'accountId', 'c__youhui', 'c__tupian')).toEqual([customer.g_value, '12', photos])
})

test('a form that could not be saved has the fields that its company demands by now, also if another form has read them first', async () => {
  const path = '/gw/layout/mobileLayoutV2'
  const [form, { data }] = await Promise.all([openForm('SalesOrder'), req_apiLayoutMobileLayout('SalesOrder', '', '')])
  const line = form.lines.list[0]!.key
  // A value in the head, one in a line and an opened section are three things that a change of
  // layout could lose; each is checked at the end.
  form.change({ field: 'c__youhui' }, '12')
  form.change({ field: 'c__shuliang', line }, '3')
  form.sections[2]!.isOpen = true
  // Borrows the first cell under a new name and adds it to the head as well as to the lines, since
  // both have to gain the field.
  const cell = { ...data.areas[0]!.rows[0]!.cells[0]!, name: 'c__tongyima', label: '统一信用码' }
  for (const { rows } of [data.areas[0]!, data.hasDetail!.detailInfoAreas[0]!]) rows.push({ cells: [cell] })
  await prepareReply({ path, times: 2, reply: { data } })
  // This form takes up the new layout first. The other one must still notice, after its save was
  // refused, that its own fields lack the new one.
  const other = await openForm('SalesOrder', { isSecond: true })
  await expect.poll(() => other.control({ field: 'c__tongyima' })).toBeDefined()
  expect(await form.save()).toBeNull()
  await expect.poll(() => form.control({ field: 'c__tongyima' })).toBeDefined()
  expect(form.control({ field: 'c__tongyima', line })).toBeDefined()
  expect([...shown(form, undefined, 'c__youhui'), ...shown(form, line, 'c__shuliang')]).toEqual(['12', '3'])
  expect(form.sections[2]!.isOpen).toBe(true)
})

test('what a record brings reads as if it were stored there', async () => {
  const form = await openForm('e__bfjl')
  // Each row is a field, the value and label a server sends, and what the form must show. An
  // option turns from 2 into its name, a percentage loses its sign, a place loses the coordinates
  // behind $$, and pictures are split at the bar. A field that the form does not have is passed
  // over.
  const brought: [field: string, value: string, label: string, shown: unknown][] = [
    ['c__zhuti', '回访', '', '回访'],
    ['c__baifangfangshi', '2', '2', '电话拜访'],
    ['c__baifangmudi', '产品演示,合同谈判', '', '产品演示,合同谈判'],
    ['c__tongxingren', 'u1,u2', '王芳,李雷', '王芳,李雷'],
    ['c__chengjiaokeneng', '29', '29%', '29'],
    ['c__baifangdidian', '西湖,1号$$120.1,30.2', '西湖,1号', '西湖,1号'],
    ['c__jiyao', '见面谈', '', expect.objectContaining({ content: '见面谈' })],
    ['c__xianchangzhaopian', 'a.png|b.png', 'a.png|b.png', ['a.png', 'b.png', 'own.png'].map(path => expect.objectContaining({ path }))],
    ['missing', '1', '', undefined],
  ]
  const data = brought.map(([destName, destValue, destLabel]) => ({ destName, destValue, destLabel }))
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', times: 9, reply: { data } })
  // The user's own picture is there first, and the brought ones are put before it: a.png, b.png,
  // own.png.
  form.change({ field: 'c__xianchangzhaopian' }, { g_value: [{ address: 'blob:1', path: 'own.png' }] }, { cause: 'chosen' })
  choose(form, { field: 'c__kehu' }, customer)
  await expect.poll(() => shown(form, undefined, ...brought.map(([field]) => field))).toEqual(brought.map(([, , , value]) => value))
})

test.each(['edit', 'copy'] as const)('to %s, a stored record opens with its values; its references narrow what others offer', async purpose => {
  const { data: { entityMessage } } = await req_genericEntityGetEntityData('SalesOrder', orderWithLines.g_fieldValue)
  const stored = (name: string) => entityMessage.find(({ fieldName }) => fieldName === name)!.fieldValue
  const form = await openForm('SalesOrder', { purpose, id: orderWithLines.g_fieldValue })
  await expect.poll(() => form.control({ field: 'c__hetong' })!.referenceFilterCondition?.filters).toMatchObject([{ value: stored('accountId') }])
  await new Promise(resolve => setTimeout(resolve, 500))
  // Collects the names of filled fields that differ from the record, so a failure says which ones
  // they are. Empty fields are skipped. The wait before this gives late effects time to do their
  // damage.
  expect(form.controls().filter(({ name, g_fieldValue }) => g_fieldValue && g_fieldValue !== stored(name)).map(({ name }) => name)).toEqual([])
})

test('an order brings its lines into a stock-out, whose script fills the batches', async () => {
  const form = await openForm('e__ckjl')
  const products = () => form.lines.list.map(({ key }) => shown(form, key, 'c__chanpin')[0])
  // A blank line is added by hand to show that blank lines do not remain: exactly ten lines are
  // expected once the order has brought its own.
  form.lines.add()
  choose(form, { field: 'c__dingdan' }, orderWithLines)
  await expect.poll(products).toHaveLength(10)
  expect(shown(form, undefined, 'c__kehu')).not.toEqual([''])
  // Not each product needs a batch, so it is enough that the script has filled at least one.
  await expect.poll(() => form.lines.list.map(({ key }) => shown(form, key, 'c__pihao')[0]).filter(Boolean)).not.toEqual([])
  const { key: line } = form.lines.list[0]!
  expect(form.control({ field: 'c__pihao', line })!.referenceFilterCondition?.filters).toMatchObject([{ fieldName: 'c__chanpin' }])
  // The picture is that of the product, wherever it comes from.
  for (const { id } of (await recordsOf('e__ck', 'c__mingcheng')).slice(0, 2)) {
    choose(form, { field: 'c__cangku', line }, { g_value: '仓库', g_fieldValue: id })
    await form.settle()
  }
  // Both warehouses have been chosen one after the other by now. A picture added anew with each
  // answer would make this more than one.
  expect(form.control({ field: 'c__tupian', line })!.g_value).toHaveLength(1)

  const orders = await recordsOf('SalesOrder', 'c__NOM')
  // The lines of another order replace the ten instead of joining them, which the lower count
  // shows.
  choose(form, { field: 'c__dingdan' }, { g_value: '另一张', g_fieldValue: orders.find(({ id }) => id !== orderWithLines.g_fieldValue)!.id })
  await expect.poll(() => form.lines.list.length).toBeLessThan(5)

  const customers = await recordsOf('Account', 'accountName')
  const present = form.control({ field: 'c__kehu' })!.g_fieldValue
  // Another customer cannot keep the goods of this order, so the lines go altogether.
  choose(form, { field: 'c__kehu' }, { g_value: '另一家', g_fieldValue: customers.find(({ id }) => id !== present)!.id })
  await expect.poll(() => form.lines.list.length).toBe(0)
})

test('scripts that come late, and what follows from them, leave what the user has entered meanwhile', async () => {
  const script = (field: string, scriptContent: string) => ({ dynamicScriptId: `SalesOrder.${field}`, triggerType: 'change', scriptContent })
  // One change of the order date sets three fields, the last being the customer, who brings a
  // price list and a discount in turn. The test thus covers the script's own values and what
  // follows from them.
  const masterModels = [script('orderDate', `setValue('description', '加急'); setValue('c__jiaohuoriqi', '2026-03-15'); setValue('accountId', '${customer.g_fieldValue}')`)]
  await prepareReply({ path: '/gw/dynamicScript/query', held: true, reply: { data: { masterModels, detailModels: [] } } })
  const form = await openForm('SalesOrder')
  const fields = () => shown(form, undefined, 'description', 'c__jiaohuoriqi', 'c__jiagebiao', 'c__youhui')
  // The order of these four matters. The description is typed before the date that sets off the
  // script, so the script may replace it. The delivery date and the discount come after it and
  // must stay, although the script would set the 15th and the customer would bring 5.
  form.change({ field: 'description' }, '自提')
  form.change({ field: 'orderDate' }, '2026-03-01')
  form.change({ field: 'c__jiaohuoriqi' }, '2026-03-05')
  form.change({ field: 'c__youhui' }, '12')
  await releaseReply('/gw/dynamicScript/query')
  await expect.poll(fields).toEqual(['加急', '2026-03-05', '协议价', '12'])
  // Now the script is there and runs at once, so the values are read without waiting. This change
  // is newer than the typed delivery date, which therefore gives way to the 15th.
  form.change({ field: 'orderDate' }, '2026-03-02')
  expect(fields()).toEqual(['加急', '2026-03-15', '协议价', '12'])
})

test('what the user types while the records that a text names are looked up stays', async () => {
  const form = await openForm('SalesOrder')
  const items = { accountId: customer.g_value, description: '加急', c__youhui: '7' }
  // The promise is kept and not awaited, so that the next line types while the customer is still
  // being looked up by name.
  const filled = enterRead(form, Object.entries(items).map(([fieldName, fieldValue]) => ({ fieldName, fieldValue })))
  form.change({ field: 'description' }, '自提')
  await filled
  // The typed description wins over the one read from the text, and the 7 from the text wins over
  // the 5 that this customer would bring.
  expect(shown(form, undefined, ...Object.keys(items))).toEqual([customer.g_value, '自提', '7'])
})

test('the amount of a line follows quantity, price and the discount of the order', async () => {
  const form = await openForm('SalesOrder')
  const [{ key: first }, { key: second }] = [form.lines.add(), form.lines.add()]
  for (const [line, price] of [[first, '100'], [second, '10']] as const) {
    form.change({ field: 'c__danjia', line }, price)
    form.change({ field: 'c__shuliang', line }, '3')
  }
  // Read as numbers, since the form writes amounts with two decimals.
  const amounts = () => [first, second].map(line => Number(shown(form, line, 'c__jine')[0]))
  await expect.poll(amounts).toEqual([300, 30])
  // The discount is a percentage of the whole order and so reaches both lines: 300 less 10 percent
  // is 270, and 30 becomes 27.
  form.change({ field: 'c__youhui' }, '10')
  await expect.poll(amounts).toEqual([270, 27])
})

test('what counts with a field that the user does not see is left to the server', async () => {
  const [visit] = await recordsOf('e__bfjl', 'c__zhuti')
  const { data } = await req_apiLayoutMobileLayout('e__bfjl', visit!.id)
  // Takes the probability out of the layout only, so the expected income lacks one of the fields
  // it is worked out from.
  for (const { rows } of data.areas) for (const row of rows) row.cells = row.cells.filter(({ name }) => name !== 'c__chengjiaokeneng')
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data } })
  const form = await openForm('e__bfjl', { purpose: 'edit', id: visit!.id })
  form.change({ field: 'c__yujijine' }, '5000')
  await form.settle()
  // An amount worked out without the missing field would be wrong. The field stays empty and says
  // that it is filled in after saving.
  expect(form.control({ field: 'c__yuqishouru' })).toMatchObject({ g_value: '', desc: '保存后自动生成' })
})

test('an amount that the user types while the server works it out stays, until something else changes it', async () => {
  const form = await openForm('SalesOrder')
  const { key: line } = form.lines.list[0] ?? form.lines.add()
  form.change({ field: 'c__danjia', line }, '10')
  form.change({ field: 'c__shuliang', line }, '3')
  await form.settle()
  expect(shown(form, line, 'c__jine')).toEqual(['30.00'])
  // Holds the answer for a quantity of 4, which would make the amount 40.00, until the user has
  // typed another amount.
  await prepareReply({ path: '/gw/formula/execute', held: true })
  form.change({ field: 'c__shuliang', line }, '4')
  await isAsked('/gw/formula/execute')
  form.change({ field: 'c__jine', line }, '39')
  await releaseReply('/gw/formula/execute')
  await form.settle()
  // The typed 39 stays as it was entered. Only the next change of quantity has the amount worked
  // out again, and 5 times 10 gives 50.00.
  expect(shown(form, line, 'c__jine')).toEqual(['39'])
  form.change({ field: 'c__shuliang', line }, '5')
  await form.settle()
  expect(shown(form, line, 'c__jine')).toEqual(['50.00'])
})

test('an amount that the server could not work out follows as soon as it can', async () => {
  const form = await openForm('SalesOrder')
  const { key: line } = form.lines.add()
  form.change({ field: 'c__danjia', line }, '100')
  const amount = () => Number(shown(form, line, 'c__jine')[0])
  // Each round loses one answer and then gives the form a different reason to ask again: first the
  // phone is online once more, then somebody saves. The result of that save does not matter, as
  // only the amount is watched.
  for (const [quantity, cause] of [['3', () => dispatchEvent(new Event('online'))], ['4', () => void form.save()]] as const) {
    const before = amount()
    await prepareReply({ path: '/gw/formula/execute', status: 502 })
    performance.clearResourceTimings()
    form.change({ field: 'c__shuliang', line }, quantity)
    await hears('/gw/formula/execute', 1)
    // A lost answer leaves the former amount in place: in the second round that is still 300,
    // until the save turns it into 400.
    expect(amount()).toBe(before)
    cause()
    await expect.poll(amount).toBe(100 * Number(quantity))
  }
})

test('a save waits for what the last change sets off', async () => {
  const copy = await openForm('SalesOrder', { purpose: 'copy', id: orderWithLines.g_fieldValue })
  // Nobody saw yet that a rule hides a required field.
  await nextTick()
  expect(await copy.save()).toMatchObject({ how: 'created' })

  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  choose(form, { field: 'accountId' }, customer)
  // Nothing is awaited between choice and save, so the save itself has to wait for the contact and
  // price list of the new customer. Otherwise the order would go out with those of the former one.
  await form.save()
  expect(shown(form, undefined, 'contactId', 'c__jiagebiao')).toEqual(['林立新', '协议价'])
})

test('a save ends without the lines of a long order, and they go on coming', async () => {
  const { g_fieldValue: id } = orderWithLines
  const { data: { detail } } = await req_genericEntityGetEntityData('SalesOrder', id)
  // The stored lines are named by their ids so that the update keeps them. The 20 new ones have an
  // empty id and make the order long enough to be read in more than one go.
  const stored = detail!.detailMessages.map(line => ({ id: lineId(line) }))
  const productId = detail!.detailMessages[0]!.find(({ fieldName }) => fieldName === 'productId')!.fieldValue!
  const added = Array.from({ length: 20 }, () => ({ id: '', productId, c__shuliang: '1', c__danjia: '10' }))
  await req_updateWithDetail('SalesOrder', id, { entityData: {}, detailData: [...stored, ...added] })
  const reading = '/gw/genericEntity/GetEntityDataV2'
  // The first reply passes unchanged and the following five are held, so the form opens with some
  // of its lines while the rest are still on their way.
  await prepareReply({ path: reading })
  await prepareReply({ path: reading, times: 5, held: true })
  const form = await openForm('SalesOrder', { purpose: 'edit', id })
  const worked = vi.fn()
  // This work yields its function only once all lines have been read, and so tells later whether
  // reading went on.
  form.plan('all lines', 0, async () => await form.hasRead() ? worked : null)
  await isAsked(reading)
  // With the browser offline, the save ends with null instead of waiting. It must not give up the
  // reading as well: the planned work still has to run, and once the network is back the order can
  // be saved.
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await releaseReply(reading)
  expect(await form.save()).toBeNull()
  network.mockRestore()
  await expect.poll(() => worked.mock.calls).toHaveLength(1)
  expect(await form.save()).toMatchObject({ how: 'updated' })
})

test('an answer that nobody understands keeps no form from being saved', async () => {
  // The error is expected, so it is kept out of the log and counted instead. The spy is taken back
  // at the end of the test.
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  // A picture field expects a text, and an object in its place makes taking in the answer fail.
  // That failure is logged and must not leave the form waiting for an answer that has in fact
  // come.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { data: [{ destName: 'c__tupian', destValue: {} }] } })
  choose(form, { field: 'accountId' }, customer)
  expect(await form.save()).toMatchObject({ how: 'updated' })
  expect(failures).toHaveBeenCalled()
  failures.mockRestore()
})

test('an order is named by the amount of its line, but not by that of one among several', async () => {
  const form = await openForm('SalesOrder', { purpose: 'copy', id: '005-100100412' })
  const day = getTime(8)
  expect(wordsIn(form)).toBe(`苏州天杰商贸有限公司，2,232.00，${day}`)
  // With a copy of the line there are two, and the amount of one would be misleading, so it drops
  // out from between customer and day.
  form.lines.copy(form.lines.list[0]!)
  expect(wordsIn(form)).toContain(`苏州天杰商贸有限公司，${day}`)
  const changed = await openForm('SalesOrder', { purpose: 'edit', id: '005-100100412' })
  // The amount follows the change before the words are read: twice 2,232.00 is 4,464.00.
  changed.change({ field: 'c__shuliang', line: changed.lines.list[0]!.key }, '2')
  await changed.settle()
  expect(wordsIn(changed)).toBe(`苏州天杰商贸有限公司，4,464.00，${day}`)
})

test('rules hide and refuse', async () => {
  const form = await openForm('SalesOrder', { purpose: 'copy', id: orderWithLines.g_fieldValue })
  // The control is fetched once and watched from then on, so rules have to change this very object
  // and not put another in its place.
  const reason = form.control({ field: 'c__quxiaoyuanyin' })!
  await expect.poll(() => reason.hidden).toBe(true)
  form.change({ field: 'c__dingdanzhuangtai' }, '5')
  await expect.poll(() => reason.hidden).toBe(false)
  form.change({ field: 'c__dingdanzhuangtai' }, '1')
  await expect.poll(() => reason.hidden).toBe(true)

  const quantity = { field: 'c__shuliang', line: form.lines.list[1]!.key }
  form.change(quantity, '-1')
  expect(await form.save()).toBeNull()
  await expect.poll(() => document.body.innerText).toContain('第2条明细：数量须大于0')
  form.change(quantity, '2')
  expect(await form.save()).toMatchObject({ how: 'created' })
})

test.each(['new', 'edit', 'copy'] as const)('a form opens as the rules want it (%s); the next one does at once what they did, until they say something else', async purpose => {
  const open = () => openForm('SalesOrder', { purpose, id: purpose === 'new' ? '' : orderWithLines.g_fieldValue })
  // Collects one field of the head and one from each open line. Closed lines are left out, as the
  // test asks only about what is in view.
  const reached = ({ lines, control }: OpenForm) =>
    [control({ field: 'c__quxiaoyuanyin' }), ...lines.list.flatMap(({ key, isOpen }) => isOpen ? control({ field: 'c__caijian', line: key }) : [])]
  // The set reduces the fields to the answers that occur: a single true means that all are hidden,
  // and a mixture would give two entries.
  const isHidden = (form: OpenForm) => [...new Set(reached(form).map(field => !!field!.hidden))]
  expect(isHidden(await open())).toEqual([true])

  // From here on the rules answer that none applies, but only once they are released. Until then
  // the new form has to hide what the rules hid in the form before; afterwards it must show those
  // fields again.
  await prepareReply({ path: '/gw/layoutRules/verify', times: 99, held: true, reply: { data: [] } })
  const form = await open()
  expect(isHidden(form)).toEqual([true])
  await releaseReply('/gw/layoutRules/verify')
  await expect.poll(() => isHidden(form)).toEqual([false])
})

// The last column is how many questions the ten lines need. One is enough where they agree in what
// the rule reads; ten are needed if a line lacks such a field or if the field it is compared with
// differs.
test.each([
  ['look the same to its rules once', { filters: [{ fieldName: 'c__shuliang' }] }, 1],
  ['lack what its rules read one by one', { filters: [{ fieldName: 'c__yijiaofu' }] }, 10],
  ['differ in what a field is compared with one by one', { children: [{ filters: [{ fieldName: 'c__shuliang', value: '{c__danjia}' }] }] }, 10],
])('a save asks about lines that %s', async (_which, conditions, questions) => {
  const rule = { layoutRuleId: 'r', type: 0, conditions, actions: [] }
  await prepareReply({ path: '/gw/layoutRules/query', times: 2, reply: { data: [rule] } })
  const form = await openForm('SalesOrder', { purpose: 'edit', id: orderWithLines.g_fieldValue })
  // All lines get the quantity 5, but prices from 1 to 10. A rule on the quantity alone sees equal
  // lines, while one that compares it with the price sees ten different ones.
  for (const [index, { key: line }] of form.lines.list.entries()) {
    form.change({ field: 'c__shuliang', line }, '5')
    form.change({ field: 'c__danjia', line }, String(index + 1))
  }
  await form.settle()
  performance.clearResourceTimings()
  await form.save()
  // The order has rules, too.
  await hears('/gw/layoutRules/verify', 1 + questions)
})

test('what the rules of a save demand, that save already lacks, also if they got lost at first', async () => {
  // The rule demands a short name once a name is there. The first save must therefore end with
  // null although the form did not know of the demand when it opened.
  const rule = { layoutRuleId: 'r', type: 0, conditions: { filters: [{ fieldName: 'accountName' }] }, actions: [{ type: 'require', impactFields: ['shortName'] }] }
  // The rules themselves get lost at first and have to be fetched again. A save that went on
  // without them would create the customer without a short name.
  await prepareReply({ path: '/gw/layoutRules/query', status: 502 })
  await prepareReply({ path: '/gw/layoutRules/query', reply: { data: [rule] } })
  await prepareReply({ path: '/gw/layoutRules/verify', times: 2, reply: { data: ['r'] } })
  const form = await openForm('Account', { family: customerFamily })
  await form.settle()
  form.change({ field: 'accountName' }, '杭州新城贸易有限公司')
  expect(await form.save()).toBeNull()
  form.change({ field: 'shortName' }, '新城')
  expect(await form.save()).toMatchObject({ how: 'created' })
})

test('scripts read and set values; those that fail or loop leave the form alone', async () => {
  const failures = vi.spyOn(console, 'error').mockImplementation(() => {})
  const scriptContent = `
    setValue('description', getValue('orderDate') + getMxList().length + getMxList()[0].c__shuliang.type)
    setMxValue(0, 'c__shuliang', 4)
    setValue('missing', 1)
    setValue('c__jiaohuoriqi', '2030-01-01')
    getMxValue(7, 'c__shuliang')
    setValue('description', '')`
  const masterModels = [{ dynamicScriptId: 'SalesOrder.orderDate', triggerType: 'change', scriptContent }]
  await prepareReply({ path: '/gw/dynamicScript/query', reply: { data: { masterModels } } })
  const form = await openForm('SalesOrder')
  const { key: line } = form.lines.list[0]!
  await expect.poll(() => shown(form, undefined, 'c__jiaohuoriqi')).toEqual(['2030-01-01'])
  // It belongs to what the form started with, not to what the user put in.
  expect(isChanged(form.control({ field: 'c__jiaohuoriqi' })!)).toBe(false)
  form.change({ field: 'orderDate' }, '2026-05-01')
  expect(shown(form, undefined, 'description')).toEqual(['2026-05-011decimal'])
  expect(shown(form, line, 'c__shuliang')).toEqual(['4'])
  expect(failures).toHaveBeenCalledWith('脚本执行错误', expect.anything())
  failures.mockRestore()
})

test('what a script makes of a copied line is news to a stored record', async () => {
  // The script belongs to the product of a line but writes into a field of the head, so copying a
  // line changes the document itself and counts as the user's doing.
  const detailModels = [{ dynamicScriptId: 'e__ckjlmx.c__chanpin', triggerType: 'change', scriptContent: `setValue('c__beizhu', getMxList().length + '行')` }]
  await prepareReply({ path: '/gw/dynamicScript/query', reply: { data: { detailModels } } })
  const [document] = await recordsOf('e__ckjl', 'c__danhao')
  const form = await openForm('e__ckjl', { purpose: 'edit', id: document!.id })
  // The script may arrive after the form is open. Copying is repeated in each round until one of
  // the copies finds it in place.
  await expect.poll(() => {
    form.lines.copy(form.lines.list[0]!)
    return isChanged(form.control({ field: 'c__beizhu' })!)
  }).toBe(true)
})

// The same condition is given once as an object and once as a text. Both must come out alike: a
// pattern between percent signs turns into the operator cl with the bare value XS.
test.each([
  `setCondition({ type: 'AND', filters: [{ fieldName: 'c__NOM', operator: 'cl', value: 'XS' }, { fieldName: 'c__NOM', operator: '<>', value: '0' }] })`,
  `setMxCondition("(c__NOM like '%XS%') and (c__NOM <> '0')")`,
])('%s narrows what a field offers until it is closed', async scriptContent => {
  const masterModels = [{ dynamicScriptId: 'e__ckjl.c__dingdan', triggerType: 'open', scriptContent }]
  await prepareReply({ path: '/gw/dynamicScript/query', delay: 300, reply: { data: { masterModels } } })
  const order = (await openForm('e__ckjl')).control({ field: 'c__dingdan' })!
  // The script comes 300 ms late, so the offer has to wait for it; otherwise the list would open
  // with orders that it means to leave out.
  const narrowed = await order.onOffer?.('open')
  expect(narrowed?.filters).toMatchObject([{ operator: 'cl', value: 'XS' }, { operator: '<>', value: '0' }])
  expect(await findRecords(order, {}, narrowed)).not.toHaveLength(0)
  // Closing the list lifts the condition, so that it does not narrow whatever is asked of the
  // field next.
  expect(await order.onOffer?.('close')).toBeUndefined()
})

test('a quantity is typed or counted, as its product wants it', async () => {
  const products = await recordsOf('Product', 'productName,c__guanlifangshi')
  const [counted, other] = products.filter(({ c__guanlifangshi }) => c__guanlifangshi === '序列号')
  const typed = products.find(({ c__guanlifangshi }) => c__guanlifangshi !== '序列号')
  const form = await openForm('e__ckjl')
  const { key: line } = form.lines.list[0]!
  const place = { field: 'c__shuliang', line }
  const quantity = form.control(place)!
  // Without an argument this chooses a product whose quantity is typed.
  const choose = (product = typed) =>
    form.change({ field: 'c__chanpin', line }, { g_value: '产品', g_fieldValue: product!.id }, { cause: 'chosen' })

  // With such a product the typed 5 stays and no product is attached to the quantity. The
  // warehouse chosen afterwards changes nothing about that.
  form.change(place, '5')
  choose()
  form.change({ field: 'c__cangku', line }, { g_value: '仓库', g_fieldValue: 'w1' }, { cause: 'chosen' })
  await new Promise(resolve => setTimeout(resolve, 300))
  expect([quantity.g_value, quantity.productId]).toEqual(['5', undefined])
  choose(counted)
  // A product that is counted empties the quantity and attaches its own id. The former 5 is not
  // forgotten but turns into a request for five serial numbers.
  await expect.poll(() => quantity).toMatchObject({ g_value: '', productId: counted!.id, desc: '请添加5个序列号' })

  const numbers = { g_value: '1', g_fieldValue: '1', serialData: '[{"serialName":"A"}]' }
  form.change(place, numbers, { cause: 'chosen' })
  // The same product chosen again keeps its numbers, whereas a copied line starts without them,
  // since a serial number stands for a single piece.
  choose(counted)
  expect(form.control({ ...place, line: form.lines.copy(form.lines.list[0]!).key })).toMatchObject({ g_value: '', serialData: undefined })
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(quantity).toMatchObject(numbers)
  choose(other)
  await expect.poll(() => quantity).toMatchObject({ g_value: '', serialData: undefined, productId: other!.id })
  form.change(place, numbers, { cause: 'chosen' })
  // If the server cannot say how the product is counted, the numbers of the former one still have
  // to go. The product is then left empty, and the next choice that gets an answer puts things
  // right.
  await prepareReply({ path: '/gw/serial/getIsSerial', status: 500 })
  choose(counted)
  await expect.poll(() => quantity).toMatchObject({ g_value: '', serialData: undefined, productId: '' })
  choose(other)
  await expect.poll(() => quantity.productId).toBe(other!.id)
  choose()
  await expect.poll(() => quantity.productId).toBe('')
})

test('a stored line keeps its serial numbers, and a copy of its document has to name its own', async () => {
  const quantitiesOf = (form: OpenForm) => form.lines.list.map(({ key }) => form.control({ field: 'c__shuliang', line: key })!)
  for (const { id } of await recordsOf('e__ckjl', 'c__danhao')) {
    const stored = async () => (await req_genericEntityGetEntityData('e__ckjl', id)).data.detail!.detailMessages
      .map(line => line.find(({ fieldName }) => fieldName === 'serialData')?.fieldValue)
    const before = await stored()
    // Only a document with serial numbers is of use here. The first one is put to the test and
    // ends it, and if there is none the test fails instead of passing without a check.
    if (!before.some(Boolean)) continue
    const form = await openForm('e__ckjl', { purpose: 'edit', id })
    expect(quantitiesOf(form).map(({ serialData = '' }) => serialData)).toEqual(before)
    form.change({ field: 'c__beizhu' }, '已核对')
    expect(await form.save()).toMatchObject({ id })
    // The save changed only a remark of the document, so each line must have the same numbers as
    // before.
    expect(await stored()).toEqual(before)

    const copy = await openForm('e__ckjl', { purpose: 'copy', id })
    // Exactly those lines that had numbers are empty in the copy but know their product, so that
    // new numbers can be asked for. Lines without numbers keep their quantity.
    await expect.poll(() => quantitiesOf(copy).map(({ productId, g_value }) => !!productId && !g_value)).toEqual(before.map(Boolean))
    // The goods of another order take their place.
    const copied = [...copy.lines.list]
    choose(copy, { field: 'c__dingdan' }, orderWithLines)
    await copy.settle()
    expect(copy.lines.list).toHaveLength(10)
    // Compares the lines themselves and not their values: none of the copied ones may be used
    // again for the goods of the order, as it could carry something over.
    expect(copied.filter(line => copy.lines.list.includes(line))).toEqual([])
    return
  }
  expect.unreachable('No document has serial numbers')
})

test('an only line keeps the numbers that come with the layout, but for those that the user takes away', async () => {
  const numbers = async (id: string) => (await req_genericEntityGetEntityData('e__ckjl', id)).data.detail!.detailMessages
    .map(line => line.find(({ fieldName }) => fieldName === 'serialData')?.fieldValue)
  const documents = await Promise.all((await recordsOf('e__ckjl', 'c__danhao')).map(async ({ id }) => ({ id, before: await numbers(id) })))
  // Looks for a document with a single line that has numbers, as that is the case in which the
  // numbers from the layout can be assigned.
  const { id, before: [before = ''] } = documents.find(({ before }) => before.length === 1 && before[0])!
  performance.clearResourceTimings()
  const form = await openForm('e__ckjl', { purpose: 'edit', id })
  // Waits until the layout has been read anew, so that the numbers compared below come from it and
  // not from an earlier answer.
  await hears('/gw/layout/mobileLayoutV2', 1)
  const quantity = { field: 'c__shuliang', line: form.lines.list[0]!.key }
  expect(form.control(quantity)!.serialData).toBe(before)

  // One number is taken away and the quantity becomes the count of those left. After the save the
  // line must hold just these, so the layout's numbers may not be put back over what the user
  // decided.
  const left = entriesIn(before).slice(1)
  form.change(quantity, { g_value: String(left.length), g_fieldValue: String(left.length), serialData: JSON.stringify(left) })
  expect(await form.save()).toMatchObject({ id })
  expect(await numbers(id)).toEqual([JSON.stringify(left)])
})

test('an edited customer is no double of its own: the check knows it by its own id field, too', async () => {
  const form = await openForm('Account', { purpose: 'edit', id: customer.g_fieldValue, family: customerFamily })
  form.change({ field: 'phone' }, '0571-5550188')
  // Watches what is really sent, because the result of the save does not tell what the check for
  // doubles was asked.
  const send = vi.spyOn(XMLHttpRequest.prototype, 'send')
  expect(await form.save()).toMatchObject({ how: 'updated' })
  // Bodies that are not texts are turned into an empty list, which flatMap lets vanish.
  const bodies = send.mock.calls.flatMap(([body]) => typeof body === 'string' ? JSON.parse(body) as object : [])
  // The match is exact: only the changed phone number goes along, with the id under the common
  // name as well as under the customer's own id field.
  expect(bodies).toContainEqual({ phone: '0571-5550188', recordId: form.id, [form.idField]: form.id })
})

test('a scanned code finds the product of its line, and one blank line waits for the next scan', async () => {
  const [product] = await recordsOf('Product', 'productName,c__chanpintiaoma')
  const copy = await openForm('SalesOrder', { purpose: 'copy', id: orderWithLines.g_fieldValue })
  const code = String(product!.c__chanpintiaoma)
  copy.change({ field: 'c__saoma', line: copy.lines.list[0]!.key }, { g_value: code, g_fieldValue: code }, { cause: 'chosen' })
  // The scan in the first of ten lines adds one blank line at the end, although that line was
  // already filled.
  await expect.poll(() => copy.lines.list.length).toBe(11)

  const form = await openForm('SalesOrder')
  const { key: line } = form.lines.list[0]!
  performance.clearResourceTimings()
  // An unknown code comes first and must not block the line for the next one. The same code then
  // comes twice, and each scan is waited for by the growing count of questions.
  for (const [index, each] of ['unknown', code, code].entries()) {
    form.change({ field: 'c__saoma', line }, { g_value: each, g_fieldValue: each }, { cause: 'chosen' })
    await hears('/gw/query/assignment', index + 1)
  }
  expect(shown(form, line, 'productId')).toEqual([product!.productName])
  // Three scans leave one filled line and one blank line, both open. A second blank one would show
  // that repeating a code adds a line each time.
  expect(form.lines.list.map(({ isOpen, controls }) => [isOpen, controls.some(({ g_value }) => g_value)])).toEqual([[true, true], [true, false]])
})

test('codes that are typed quickly, one line after the other, are looked up before the form is saved', async () => {
  const form = await openForm('SalesOrder')
  // Products without a code are left out, since typing an empty text would look up nothing.
  const products = (await recordsOf('Product', 'c__chanpintiaoma')).filter(({ c__chanpintiaoma }) => c__chanpintiaoma).slice(0, 2)
  const lines = products.map(() => form.lines.add())
  // The second code follows before the first has been looked up. Each answer must find its own
  // line, and settling has to wait for both.
  products.forEach((product, index) => form.change({ field: 'c__saoma', line: lines[index]!.key }, String(product.c__chanpintiaoma)))
  await form.settle()
  expect(lines.map(({ key }) => form.control({ field: 'productId', line: key })?.g_fieldValue)).toEqual(products.map(({ id }) => id))

  // A record took the line back while the user was asked whether it shall go.
  const count = form.lines.list.length
  form.lines.remove(lines[0]!)
  // The line has already gone, so removing it again must do nothing. Taking out whichever line now
  // stands in its place would lower the count by two.
  form.lines.remove(lines[0]!)
  expect(form.lines.list).toHaveLength(count - 1)
})

// The numbers in a layout do not say to which line they belong. With one line there is no doubt;
// with two, the field gets an empty text instead of a guess.
test.each([[1, '[{"serialName":"A"}]'], [2, '']])('serial numbers that come with the layout belong to an only line (of %i)', (count, serialData) => {
  const cells = [{ name: 'c__shuliang', text: '[{"serialName":"A"}]' }, { name: 'c__chanpin', to: 'Product' }]
  const layout = { hasDetail: { detailEntityName: 'e__ckjlmx', detailInfoAreas: [{ rows: [{ cells }] }] } } as EntityLayout
  // Needs no open form: a family, a layout cut down to the two cells that matter, and as many
  // equal lines as the row asks for.
  const [line] = withNumbers({ family: universal }, layout, Array(count).fill({ id: '1', fields: [{ fieldName: 'c__shuliang', fieldValue: '1' }] }))
  expect(line!.fields[0]!.serialData).toBe(serialData)
})
