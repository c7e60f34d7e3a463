/*
 * Sends products out of stock through records with detail lines, and checks what the gateway
 * refuses and what it books. The first two tests read the stock, try saves that must fail, then
 * one that fits, and read the stock again, so a refused save that still took something would show.
 * The last one only looks products up. All share `token`, which is renewed for each test because
 * the reset drops the sessions.
 */
import { beforeEach, expect, test } from 'vitest'
import { call, signIn } from './testing.ts'

let token: string
beforeEach(async () => {
  await call('POST /sample/reset')
  token = await signIn()
})

interface Serial { serialId: string; serialName: string }

test('a serial number leaves the house once, and comes back with its line', async () => {
  const motor = '004-100100096'
  expect((await call('GET /gw/serial/getIsSerial', { token, query: { productId: motor } })).data).toEqual({ isSerial: true })
  // Asks for one page of 100, so the comparisons below hold only while the product has no more
  // free numbers than that. They also rely on a stable order.
  const free = async () => (await call<{ serialData: Serial[] }>('GET /gw/serial/getSerialDataByProductId', {
    token, query: { productId: motor, page: '0', pageSize: '100' },
  })).data.serialData.map(({ serialName }) => serialName)
  const before = await free()
  const names = before.slice(0, 2)
  const serialList = JSON.stringify(names.map(serialName => ({ serialName })))

  const order = await call<{ accountId: string }>('GET /gw/customentity/get', {
    token, query: { entity: 'SalesOrder', record_id: '005-100100420', fields: 'accountId' },
  })
  // `times` repeats the same line with the same serial numbers. The list names two, so a quantity
  // of 3 fails on the count, and two lines of 2 fail on the duplicates.
  const issue = (c__shuliang: string, times = 1) => call<{ record_id: string }>('POST /gw/entity/addWithDetail', {
    token,
    query: { entityName: 'e__ckjl' },
    body: {
      entityData: { c__kehu: order.data.accountId, c__chukuriqi: '2026-01-05' },
      detailData: Array(times).fill({ c__chanpin: motor, c__shuliang, serialData: serialList }),
    },
  })
  expect((await issue('3')).error_msg).toContain('个数')
  expect((await issue('2', 2)).error_msg).toContain('重复')
  const { record_id } = (await issue('2')).data
  expect(await free()).toEqual(before.slice(2))
  expect((await issue('2')).error_msg).toContain(names[0])
  const check = { serialList, productId: motor, entity: 'e__ckjlmx', isCreate: 'true' }
  // This check reports numbers that have already left inside `data`, not as a refusal in
  // `error_msg`.
  expect((await call('POST /gw/serial/getCheckOutSerial', { token, body: check })).data)
    .toEqual({ error: `[${names.join(', ')}]` })

  // Only the head record is deleted; its line has to go with it, or the two numbers would stay
  // taken.
  await call('POST /gw/customentity/delete', { token, query: { entity: 'e__ckjl', record_id } })
  expect(await free()).toEqual(before)
})

test('no more of a product leaves than there is, also when a stored line changes', async () => {
  const product = '004-100100091'
  const stock = async () => Number((await call<{ c__kucun: string }>('GET /gw/customentity/get', {
    token, query: { entity: 'Product', record_id: product, fields: 'c__kucun' },
  })).data.c__kucun)
  const before = await stock()
  const save = (lines: object[], record_id = '') => call<{ record_id: string }>(`POST /gw/entity/${record_id ? 'update' : 'add'}WithDetail`, {
    token,
    query: { entityName: 'e__ckjl', record_id },
    body: { entityData: { c__kehu: '001-100103000', c__chukuriqi: '2026-01-05' }, detailData: lines.map(line => ({ c__chanpin: product, ...line })) },
  })
  // One such line fits and two do not: with 10 in stock each asks for 6, together 12. A check of
  // each line by itself would let both pass. The stock has to be at least 2 for a single line to
  // fit.
  const half = { c__shuliang: String(before / 2 + 1) }
  expect((await save([half, half])).error_msg).toContain(`只剩${before}`)
  const { record_id } = (await save([half])).data
  // The save returns only the id of the head record, so the line's own id is looked up for the
  // update.
  const { data: [line] } = await call<{ id: string }[]>('POST /gw/entity/findEntityData', {
    token, body: { entityName: 'e__ckjlmx', queryFields: 'c__shuliang', filters: { filters: [{ fieldName: 'c__ckjlId', operator: '=', value: record_id }] } },
  })
  expect((await save([{ id: line!.id, c__shuliang: String(before + 1) }], record_id)).error_msg).toContain('只剩')
  // The line's stored quantity counts as available again when it changes: of 10, 6 are out and 4
  // left, yet 10 is accepted and 11 is not.
  expect((await save([{ id: line!.id, c__shuliang: String(before) }], record_id)).error_code).toBe(0)
  expect(await stock()).toBe(0)
})

test('a scanned code finds its product, and a product its batch', async () => {
  const product = { entity: 'Product', record_id: '004-100100091', fields: 'c__chanpintiaoma' }
  // The code is read from the product itself, so the test does not depend on its value in the
  // sample data.
  const { data } = await call<{ c__chanpintiaoma: string }>('GET /gw/customentity/get', { token, query: product })
  const query = {
    entity: 'SalesOrderDetail', assignmentField: 'productId', queryField: 'c__chanpintiaoma', queryValue: data.c__chanpintiaoma,
  }
  expect((await call('GET /gw/query/assignment', { token, query })).data).toMatchObject({ id: product.record_id })
  const batch = await call('GET /gw/product/findKCMX', { token, query: { productId: product.record_id } })
  expect(batch.data).toMatchObject({ success: true, isBatchNumber: true, data: { c__pihao: expect.stringMatching(/^P\d{8}$/) } })
})
