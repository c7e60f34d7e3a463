/*
 * Opens forms of steps and of visits with a simulated phone, and checks when the place of the user
 * is measured, waited for, sent or dropped. getCurrentPosition is replaced in nearly every test,
 * so that a measurement succeeds, fails or stays open as the case needs. Steps come from loadStep,
 * often with a location field added to their layout, and end in a mocked `send`; visits are saved
 * to the gateway and read back. The last test leaves places aside and checks what a step takes
 * over from the record it starts with.
 */
import { phone } from '@gateway/phone/phone.ts'
import { expect, onTestFinished, test, vi } from 'vitest'
import { manager, prepareReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { ResponseData } from '@/core/request/types.ts'
import { recordKind } from '@/form/entryKinds.ts'
import { isChanged } from '@/form/controls.ts'
import { connectPhone, pause } from '@/platform/index.ts'
import { cellsOf } from '@/record/entity/layoutCells.ts'
import { customer } from '@/record/families/customer.ts'
import { product } from '@/record/families/product.ts'
import { trade } from '@/record/families/trade/index.ts'
import { universal } from '@/record/families/universal.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import type { SavedForm } from '@/record/form/saveForm.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import { req_add, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { getTime } from '@/utils/dates.ts'

test.each([
  ['SalesOrder', 'confirm', universal, '1001'],
  ['Account', 'needs', customer, '1001'],
  ['Product', 'reprice', product, '1001'],
  ['e__cgdd', 'check', trade, teaShop],
])('a step of %s that is only opened and sent says where that was, and changes nothing else', async (entity, flowStepId, family, company) => {
  await startAfresh(manager, company)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  // The measurement stays open until the test calls this, which makes it possible to look at the
  // form while it waits.
  let tellPlace = () => {}
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(found => {
    tellPlace = () => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition)
  })
  const { data: { data: [record] } } = await req_advReferenceList(entity, '', 1, [])
  const { step: loaded } = await loadStep({ flowStepId, entity, entityId: record!.id })
  // Three fields that differ in what may happen to them: the first can be written and locates
  // itself, the second would do so but is locked, and the third is a time of creation, which stays
  // locked although its cell allows updates.
  const place = { name: 'place', label: '地点', type: 'location', entity, readable: true, canUpdate: true, autoLocation: true }
  const seen = { ...place, name: 'seen', canUpdate: false }
  const made = { ...place, name: 'createdOn', type: 'datetime', autoLocation: false }
  loaded!.layout.areas[0]!.rows.push({ cells: [place, seen] }, { cells: [made] })

  const send = vi.fn(async () => new ResponseData<{ record_id: string }>())
  const step = { ...loaded!, send }
  const form = await openForm(entity, { ...step, family, step })
  expect(form.control({ field: 'createdOn' })!.access).toBe('locked')
  // Whoever copies a line does not wait for the place; whoever saves does.
  await form.settle()
  const saved = form.save()
  await expect.poll(() => document.body.textContent).toContain('定位中')
  // The save has begun but holds the step back until the place is known.
  expect(send).not.toHaveBeenCalled()
  tellPlace()
  await saved
  const emptied = expect.objectContaining({ c__danjia: '' })
  // Only the writable place is sent, neither the locked one nor the time. The value is an address,
  // then $$, then the coordinates; the measured longitude 116.404 arrives as 116.41…, because it
  // is converted on the way. No line may have lost its price merely by being opened.
  expect(send.mock.calls).toEqual([[{ place: expect.stringMatching(/^.+\$\$116\.41/) }, expect.not.arrayContaining([emptied])]])
})

const [own, colleague] = ['027-100100001', '027-100100002']

/** Each with what its date starts with. Numbers are days, counted back from the one on which the test runs. */
test.each([
  ['a visit of today without a place', '$NOW$', { owningUser: own, createdOn: 0, c__baifangshijian: 0 }, true],
  ['a visit of today with a place', '$NOW$', { owningUser: own, createdOn: 0, c__baifangshijian: 0, c__baifangdidian: '杭州火车站$$120.1,30.2' }, false],
  ['a visit that was planned for today', '$NOW$', { owningUser: own, createdOn: 7, c__baifangshijian: 0 }, true],
  ['a visit that is planned for tomorrow', '$NOW$', { owningUser: own, createdOn: 0, c__baifangshijian: -1 }, false],
  ['a visit without a date', '$NOW$', { owningUser: own, createdOn: 0, c__xiacibaifang: 0 }, false],
  ['a visit of last week', '$NOW$', { owningUser: own, createdOn: 7, c__baifangshijian: 7, c__xiacibaifang: -7, modifiedOn: 0 }, false],
  ['a visit of yesterday that was written down today', '$NOW$', { owningUser: own, createdOn: 0, c__baifangshijian: 1 }, false],
  ['a visit of a colleague', '$NOW$', { owningUser: colleague, createdOn: 0, c__baifangshijian: 0 }, false],
  ['an old customer of a colleague', '', { owningUser: colleague, createdOn: 700, c__baifangshijian: 700 }, true],
])('%s is saved with the place of whoever corrects it, or without', async (_which, defaultValue, values, isRenewed) => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  vi.spyOn(navigator.geolocation, 'getCurrentPosition')
    .mockImplementation(found => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  // Numbers become dates, such as 7 for a week ago and -1 for tomorrow; texts such as the owner
  // stay as they are.
  const entityMessage = Object.entries(values).map(([fieldName, value]) => ({ fieldName, fieldValue: typeof value === 'number' ? getTime(value) : value }))
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', times: 2, reply: { data: { entityMessage } } })
  const { data: { data: [visit] } } = await req_advReferenceList('e__bfjl', '', 1, [])
  const { data: layout } = await req_apiLayoutMobileLayout('e__bfjl', visit!.id)
  // With $NOW$ as the default of the visit's date, the date and the owner decide whether the place
  // is measured. Without it, as in the last case, a place is taken even for a colleague's record
  // that is 700 days old.
  for (const cell of layout.areas.flatMap(cellsOf)) if (cell.name === 'c__baifangshijian') cell.defaultValue = defaultValue
  await prepareReply({ path: '/gw/layout/mobileLayoutV2', reply: { data: layout } })
  const form = await openForm('e__bfjl', { purpose: 'edit', id: visit!.id })
  const control = form.control({ field: 'c__baifangdidian' })!
  // A new place can be polled for, but its absence cannot: the pause gives a wrong measurement
  // time to arrive before the check.
  if (isRenewed) await expect.poll(() => control.lnglat).toMatch(/^116\.41/)
  else await pause(300)
  expect(isChanged(control)).toBe(isRenewed)
})

test('a visit that is moved to today is saved with its place, and without it once it is moved away again', async () => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  // Holds the measurements that nobody has answered. Taking one out brings the length back to 0,
  // so a later length of 1 means that a new one was begun.
  const answers: (() => void)[] = []
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(found => {
    answers.push(() => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  })
  // The visit is stored for yesterday and without a place, so opening it alone asks for none.
  const planned = { c__zhuti: '首次拜访', c__kehu: '001-100102923', c__baifangfangshi: '1', c__baifangshijian: `${getTime(1)} 09:00` }
  const { data: { record_id: id } } = await req_add('e__bfjl', planned)
  const form = await openForm('e__bfjl', { purpose: 'edit', id })
  const place = form.control({ field: 'c__baifangdidian' })!
  // The hour differs from the stored 09:00, so that even a move back to yesterday changes the
  // value.
  const moveTo = (daysAgo: number) => form.change({ field: 'c__baifangshijian' }, `${getTime(daysAgo)} 10:00`)

  moveTo(0)
  await expect.poll(() => answers.length).toBe(1)
  // The visit leaves today while its measurement is still open. The save may not wait for that
  // one, and the answer that comes later has to be ignored.
  moveTo(-1)
  // inTime gives up after 8 seconds, which is less than the ten that a save may wait, so a save
  // that waits for the phone fails here.
  expect(await inTime(form.save())).toMatchObject({ how: 'updated' })
  answers.pop()!()
  await pause(300)
  expect(isChanged(place)).toBe(false)

  moveTo(0)
  await expect.poll(() => answers.length).toBe(1)
  answers.pop()!()
  await expect.poll(() => place.lnglat).toMatch(/^116\.41/)
  moveTo(1)
  // A place that was measured for today goes again with the day, and the field counts as
  // untouched, just as it was when the form opened.
  expect([place.g_value, place.lnglat, isChanged(place)]).toEqual(['', '', false])

  moveTo(0)
  // Begun right after the move, before any answer: this save does wait, and the place that then
  // arrives is part of what is stored.
  const saving = form.save()
  await expect.poll(() => document.body.textContent).toContain('定位中')
  answers.pop()!()
  await saving
  const { data: { entityMessage } } = await req_genericEntityGetEntityData('e__bfjl', id)
  expect(entityMessage.find(({ fieldName }) => fieldName === 'c__baifangdidian')!.fieldValue).toMatch(/116\.41/)
})

/** Sooner than a phone that goes on looking for its place. */
const inTime = (saving: Promise<unknown>) => Promise.race([saving, pause(8000)])

/**
 * Enters the subject as typed text and picks the customer as from a list, with the name that is
 * shown and the id that is stored.
 */
function fillVisit(form: OpenForm) {
  form.change({ field: 'c__zhuti' }, '首次拜访')
  form.change({ field: 'c__kehu' }, { g_value: '杭州云昌电子有限公司', g_fieldValue: '001-100102923' }, { cause: 'chosen' })
}

test('where a phone never finds its place, the save of a visit waits for ten seconds from its start, and that of a stored one not at all', async () => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation(() => {})
  // Only setTimeout is replaced, and it also moves on with real time, so that whatever else waits
  // on it still ends while the test skips the ten seconds.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
  // Registered at once, so that the real clock returns even if the test fails halfway.
  onTestFinished(() => { vi.useRealTimers() })
  const form = await openForm('e__bfjl')
  // Such a form is saved without it, also where it is demanded.
  form.control({ field: 'c__baifangdidian' })!.req = true
  fillVisit(form)
  const path = '/gw/customentity/add'
  // The gateway refuses the first save, which leaves the form open for a second one.
  await prepareReply({ path, reply: { error_code: 1, error_msg: '系统繁忙' } })
  const first = form.save()
  await expect.poll(() => document.body.textContent).toContain('定位中')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await first).toBeNull()
  // From here on inTime has to measure real seconds.
  vi.useRealTimers()
  // The ten seconds count from the start of the form and not from each save. They are over, so
  // this one goes through without a place.
  const saved = await inTime(form.save()) as SavedForm
  expect(saved).toMatchObject({ how: 'created' })

  const edit = await openForm('e__bfjl', { purpose: 'edit', id: saved.id })
  edit.change({ field: 'c__zhuti' }, '再次拜访')
  expect(await inTime(edit.save())).toMatchObject({ how: 'updated' })
})

test('a step that demands a place, and has that of its record, does not wait for a phone that has given up', async () => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  let hasGivenUp = false
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((_found, fail) => {
    // The first measurement fails at once and any later one is never answered, so a save that
    // looked again would hang until its limit.
    if (!hasGivenUp) fail!({} as GeolocationPositionError)
    hasGivenUp = true
  })
  const entity = 'SalesOrder'
  const { data: { data: [record] } } = await req_advReferenceList(entity, '', 1, [])
  const { step: loaded } = await loadStep({ flowStepId: 'confirm', entity, entityId: record!.id })
  const place = { name: 'place', label: '地点', type: 'location', entity, readable: true, canUpdate: true, autoLocation: true, req: true }
  loaded!.layout.areas[0]!.rows.push({ cells: [place] })
  // The record already has a place, which satisfies the demand although the phone found none.
  const fields = [...loaded!.fields!, { fieldName: 'place', fieldValue: '杭州火车站$$120.1,30.2' }]
  const send = vi.fn(async () => new ResponseData<{ record_id: string }>())
  const form = await openForm(entity, { ...loaded!, family: universal, step: { ...loaded!, fields, send } })
  await expect.poll(() => hasGivenUp).toBe(true)
  await form.settle()
  await inTime(form.save())
  // inTime does not fail by itself when its time is up, so this call is what proves that the save
  // went through.
  expect(send).toHaveBeenCalledOnce()
})

test('a place without which a record is refused is looked for again with each save', async () => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  // The spy is kept so that its behaviour can be swapped between opening the form and saving it.
  const measure = vi.spyOn(navigator.geolocation, 'getCurrentPosition')
  let giveUp: (() => void) | undefined
  measure.mockImplementation((_found, fail) => { giveUp = () => fail!({} as GeolocationPositionError) })
  const form = await openForm('e__bfjl', { family: trade })
  form.control({ field: 'c__baifangdidian' })!.req = true
  fillVisit(form)
  await expect.poll(() => giveUp).toBeDefined()
  giveUp!()
  // The failed measurement is dealt with before the phone starts to find places. What is stored in
  // the end can therefore only come from a measurement that the save began.
  await form.settle()
  measure.mockImplementation(found => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  const { id } = (await form.save())!
  const { data: { entityMessage } } = await req_genericEntityGetEntityData('e__bfjl', id)
  expect(entityMessage.find(({ fieldName }) => fieldName === 'c__baifangdidian')!.fieldValue).toMatch(/116\.41/)
})

test('each line that lacks the place which it demands looks for that again, also while another line still does', async () => {
  await startAfresh(manager)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  // Each entry holds the arguments of one measurement: the first is called with a position, the
  // second with an error.
  const answers: Parameters<Geolocation['getCurrentPosition']>[] = []
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((...answer) => { answers.push(answer) })
  const entity = 'SalesOrder'
  const { data: { data: [record] } } = await req_advReferenceList(entity, '', 1, [])
  const { step: loaded } = await loadStep({ flowStepId: 'confirm', entity, entityId: record!.id })
  const place = { name: 'place', label: '地点', type: 'location', entity, readable: true, canCreate: true, autoLocation: true, req: true }
  // The lines consist of the demanded place alone, so what is sent for them shows nothing else.
  loaded!.layout.hasDetail!.detailInfoAreas = [{ ...loaded!.layout.areas[0]!, rows: [{ cells: [place] }] }]
  const send = vi.fn(async () => new ResponseData<{ record_id: string }>())
  const form = await openForm(entity, { ...loaded!, family: universal, step: { ...loaded!, lines: [], send } })
  form.lines.add()
  await expect.poll(() => answers.length).toBe(1)
  // The first line's measurement fails and leaves the list, so that line is now without a place
  // and without a search.
  answers.pop()![1]!({} as GeolocationPositionError)
  await pause(100)
  form.lines.add()
  const saving = form.save()
  // One measurement is that of the second line, still open since the line was added. The other is
  // begun by the save for the first line, which may not rely on its neighbour's.
  await expect.poll(() => answers.length).toBe(2)
  for (const [found] of answers) found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition)
  await saving
  const located = expect.objectContaining({ place: expect.stringMatching(/116\.41/) })
  // Nothing was changed in the main record, hence the empty object, and both lines carry a place.
  expect(send.mock.calls).toEqual([[{}, [located, located]]])
})

test.each([[universal, false], [trade, false], [customer, true]])('the record that a step starts with brings what belongs to it; whether it narrows what other fields offer is up to the family', async (family, narrows) => {
  await startAfresh(manager)
  // Two customers are needed: one to start with and one to change to.
  const [{ data: layout }, { data: { data: [account, other] } }] =
    await Promise.all([req_apiLayoutMobileLayout('SalesOrder', ''), req_advReferenceList('Account', 'accountName', 1, [])])
  const presets = [{ fieldName: 'accountId', label: String(account!.accountName), fieldValue: account!.id }]
  const step = { layout, presets, lines: [], title: '', entity: 'SalesOrder', purpose: 'new', id: '', record: { entity: 'Account', id: account!.id }, send: vi.fn(), kind: recordKind('SalesOrder') } as const
  const form = await openForm('SalesOrder', { family, step })
  // Reads the values by which the choice of contacts is filtered; undefined means that all are
  // offered.
  const offered = () => form.control({ field: 'contactId' })!.referenceFilterCondition?.filters?.map(({ value }) => value)
  await form.settle()
  expect(form.control({ field: 'contactId' })!.g_value).not.toBe('')
  // The contact is filled in for each family, but only `customer` also limits the choice to the
  // account that came with the step.
  expect(offered()).toEqual(narrows ? [account!.id] : undefined)

  form.change({ field: 'accountId' }, { g_value: String(other!.accountName), g_fieldValue: other!.id }, { cause: 'chosen' })
  await form.settle()
  // Once the user chooses the account, all three families narrow the contacts to it.
  expect(offered()).toEqual([other!.id])
})
