/*
 * Plays deliveries, transfers, receipts and voidings through the gateway and checks what the
 * warehouses hold after them. The tests start from a fresh sample, signed in to company 1002,
 * where the main warehouse has 15 boxes of the tea and the shop none. find, idOf and stockOf read
 * records through the general query, and change voids a document or tries to change its status.
 * Several tests take the lines that an order or purchase proposes, flatten them and send them back
 * as the detail of a new document.
 */
import { beforeEach, expect, test } from 'vitest'
import type { WorkflowStepData } from '../src/services/universal/approval.ts'
import { call, signIn } from './testing.ts'

let token: string
// The tests save and void documents, so without a reset before each one the balances would depend
// on their order.
beforeEach(async () => {
  await call('POST /sample/reset')
  token = await signIn('13800000001', '1002')
})

/**
 * Gives the first match only. The ! merely quiets the type check: without a match the result is
 * undefined, and reading a field of it fails the test. idOf counts on the answer holding id
 * although queryFields does not name it.
 */
const find = async (entity: string, fields: string, fieldName: string, value: string) => (await call<Record<string, string>[]>(
  'POST /gw/entity/findEntityData',
  { token, body: { entityName: entity, queryFields: fields, filters: { filters: [{ fieldName, operator: '=', value }] } } },
)).data[0]!

const idOf = async (entity: string, nameField: string, name: string) => (await find(entity, nameField, nameField, name)).id!

/** What the main warehouse and the shop hold of a product. */
async function stockOf(productId: string) {
  const { data } = await call<Record<string, string>[]>('POST /gw/entity/findEntityData', {
    token, body: { entityName: 'e__kc', filters: { filters: [{ fieldName: 'c__chanpin', operator: '=', value: productId }] } },
  })
  // The order here fixes that of the result: [15, 0] means 15 in the main warehouse and none in
  // the shop.
  const warehouses = [await idOf('e__ck', 'c__mingcheng', '总仓'), await idOf('e__ck', 'c__mingcheng', '山塘店')]
  // Amounts come as texts and are made numbers; a warehouse without a record of the product counts
  // as 0.
  return warehouses.map(id => Number(data.find(({ c__cangku }) => c__cangku === id)?.c__shuliang ?? 0))
}

/**
 * Left at TOVOID, the call voids the documents. A refusal comes as data.info and not as error_msg,
 * so a test that looked only at error_msg would miss it; {} means that it was done.
 */
const change = (queryEntityName: string, ids: string, entity = 'TOVOID') =>
  call<{ info?: string }>('POST /gw/inventory/changeTableGenerate', { token, body: { entity, queryEntityName, ids } })

const best = '洞庭碧螺春'

test('an order is delivered from the stock that there is, and comes back when the delivery is void', async () => {
  const order = { entity: 'e__ckjl', fieldName: 'c__dingdan', id: '005-100200040', actionType: 'create' }
  const { data: [brought] } = await call<Record<string, { destValue: string }>[]>('GET /gw/entity/initEntityDetailData', { token, query: order })
  // Each proposed field is an object around destValue, while saving takes the bare values by field
  // name.
  const line = Object.fromEntries(Object.entries(brought!).map(([name, { destValue }]) => [name, destValue]))
  expect(line).toMatchObject({ c__shuliang: '2', c__danweihuansuanlv: '10', c__dingdanmingxi: expect.stringMatching(/^006-/) })

  const warehouse = { c__cangku: await idOf('e__ck', 'c__mingcheng', '总仓') }
  // Later spreads win: the order's proposal first, then the warehouse, then what the single line
  // changes.
  const save = (...lines: object[]) => call<{ record_id: string }>('POST /gw/entity/addWithDetail', {
    token,
    query: { entityName: 'e__ckjl' },
    body: {
      entityData: { c__dingdan: order.id, c__kehu: '001-100203000', c__chukuriqi: '2026-01-05' },
      detailData: lines.map(more => ({ ...line, ...warehouse, ...more })),
    },
  })
  const carton = { c__shuliang: '1' }
  const boxes = { c__shuliang: '6', c__danweihuansuanlv: '1' }
  // The order's 2 cartons of 10 make 20 boxes, more than the 15 in stock.
  expect((await save({})).error_msg).toBe('总仓只有15盒洞庭碧螺春')
  // 10 + 6 = 16 boxes: either line alone would fit, so the lines of one product have to be added
  // up before the check.
  expect((await save(carton, boxes)).error_msg).toContain('只有15盒')
  expect(await stockOf(line.c__chanpin!)).toEqual([15, 0])

  const { record_id } = (await save(carton)).data
  // One carton of 10 has left: 15 - 10 = 5.
  expect(await stockOf(line.c__chanpin!)).toEqual([5, 0])
  const { data: [left] } = await call<Record<string, { destValue: string }>[]>('GET /gw/entity/initEntityDetailData', { token, query: order })
  // Of the 2 cartons ordered 1 is delivered, so only the other one is proposed now.
  expect(left!.c__shuliang!.destValue).toBe('1')
  const { error_msg } = await call('POST /gw/customentity/delete', { token, query: { entity: 'e__ckjl', record_id } })
  expect(error_msg).toContain('请作废')
  await call('POST /gw/auditFlow/auditFlowSubmit', { token, body: { entityId: record_id, flowId: 'document' } })
  expect((await change('e__ckjl', record_id, 'MODFIYSTATUS')).data.info).toContain('正在审批')
  // A function, because the approvers are read once before the voiding and once after it.
  const approvers = async () => (await find('e__ckjl', 'nextAuditers', 'c__ckjlId', record_id)).nextAuditers
  expect(await approvers()).toMatch(/^027-/)
  // Voiding goes through while the approval is still running, and it has to end that approval as
  // well: nobody is left to approve, and the 10 boxes return.
  expect((await change('e__ckjl', record_id)).data).toEqual({})
  expect(await approvers()).toBe('')
  expect((await find('e__ckjl', 'auditState', 'c__ckjlId', record_id)).auditState).toBe('5')
  expect(await stockOf(line.c__chanpin!)).toEqual([15, 0])
  expect((await change('e__ckjl', record_id, 'MODFIYSTATUS')).data.info).toContain('已作废')
})

test('an order leaves in parts, at the price with its discount; its statement counts what was ordered and paid by then', async () => {
  const [productId, unit, c__cangku] = await Promise.all([
    idOf('Product', 'productName', best), idOf('e__jldw', 'c__mingcheng', '盒'), idOf('e__ck', 'c__mingcheng', '总仓'),
  ])
  // A customer of its own keeps the sample's orders and payments out of the statement.
  const { record_id: accountId } = (await call<{ record_id: string }>('POST /gw/customentity/add', {
    token, query: { entity: 'Account' }, body: { accountName: '新客户', c__kehujibie: '1' },
  })).data
  const add = async (entityName: string, entityData: object, line: object) => call<{ record_id: string }>('POST /gw/entity/addWithDetail', {
    token, query: { entityName }, body: { entityData, detailData: [line] },
  })
  const goods = { productId, c__shuliang: '0.3', c__danwei: unit, c__danweihuansuanlv: '1', c__danjia: '20.05' }
  const order = { accountId, orderDate: '2026-01-05', c__youhui: '10' }
  const { record_id: orderId } = (await add('SalesOrder', order, goods)).data
  // The same order in state 5 must not count: the amount due below is that of the first order
  // alone.
  await add('SalesOrder', { ...order, c__dingdanzhuangtai: '5' }, goods)
  // The first payment falls on the day of the statement and counts; the second comes a day later
  // and does not.
  for (const [actualAmount, receivedDate] of [['2', '2026-01-31'], ['3', '2026-02-01']]) {
    await call('POST /gw/customentity/add', { token, query: { entity: 'ReturnMoneyRecord' }, body: { accountId, orderId, actualAmount, receivedDate } })
  }
  // 0.3 × 20.05 × 0.9 = 5.4135
  await call('POST /gw/inventory/accountStatementGenerate', { token, body: { type: 'CUSTOMER', date: '2026-01-31', targetId: accountId } })
  // 5.4135 is rounded to 5.41 before the payment is taken off: 5.41 - 2.00 = 3.41.
  expect(await find('e__khdzd', 'c__yingfuzonge,c__yifuzonge,c__weifuzonge', 'c__duixiang', accountId))
    .toMatchObject({ c__yingfuzonge: '5.41', c__yifuzonge: '2.00', c__weifuzonge: '3.41' })

  // Asks for the open line anew each time, so an empty amount delivers what is left. Gives the
  // error message, which is empty after a successful save.
  const deliver = async (c__shuliang: string) => {
    const { data: [brought] } = await call<Record<string, { destValue: string }>[]>('GET /gw/entity/initEntityDetailData', {
      token, query: { entity: 'e__ckjl', fieldName: 'c__dingdan', id: orderId, actionType: 'create' },
    })
    const line = Object.fromEntries(Object.entries(brought!).map(([name, { destValue }]) => [name, destValue]))
    return (await add('e__ckjl', { c__dingdan: orderId, c__kehu: accountId, c__chukuriqi: '2026-01-06' }, { ...line, c__cangku, c__shuliang: c__shuliang || line.c__shuliang })).error_msg
  }
  expect(await deliver('0.1')).toBe('')
  // In floating point 0.3 - 0.1 is 0.19999999999999998, but the rest has to be proposed as 0.2.
  expect(await deliver('')).toBe('')
  const { data: lines } = await call<Record<string, string>[]>('POST /gw/entity/findEntityData', {
    token, body: { entityName: 'e__ckjlmx', queryFields: 'c__shuliang,c__jine', filters: { filters: [{ fieldName: 'c__chanpin', operator: '=', value: productId }] } },
  })
  // 0.1 × 20.05 × 0.9 = 1.8045 and 0.2 × 20.05 × 0.9 = 3.609, which together make the 5.41 of the
  // order. Other deliveries of the tea match the query too, so the new lines are expected first;
  // sorting leaves the order between the two open.
  expect(lines.slice(0, 2).map(line => `${line.c__shuliang}: ${line.c__jine}`).sort()).toEqual(['0.1: 1.80', '0.2: 3.61'])
  expect(await stockOf(productId)).toEqual([14.7, 0])
})

test('goods that were sold since cannot be taken back', async () => {
  const productId = await idOf('Product', 'productName', best)
  // The line is found by its product, but voiding wants the id of the document that it belongs to.
  const { c__rkjlId = '' } = await find('e__rkjlmx', 'c__rkjlId', 'c__chanpinmingcheng', productId)
  expect((await change('e__rkjl', c__rkjlId)).data.info).toBe(`总仓只有15盒${best}，不能作废`)
  expect(await stockOf(productId)).toEqual([15, 0])
})

test('a transfer takes from one warehouse what the other one gets', async () => {
  const [productId, from, to, unit] = await Promise.all([
    idOf('Product', 'productName', best), idOf('e__ck', 'c__mingcheng', '总仓'), idOf('e__ck', 'c__mingcheng', '山塘店'),
    idOf('e__jldw', 'c__mingcheng', '盒'),
  ])
  // The target warehouse can be replaced, so that a transfer from a warehouse to itself can be
  // tried.
  const transfer = (c__tiaoboshuliang: string, c__tiaorucangku = to) => call('POST /gw/customentity/add', {
    token,
    query: { entity: 'e__kctb' },
    body: {
      c__tiaobochanpin: productId, c__tiaoboshuliang, c__tiaochucangku: from, c__tiaorucangku, c__jibendanwei: unit,
      c__tiaoboriqi: '2026-01-05',
    },
  })
  expect((await transfer('16')).error_msg).toContain('只有15盒')
  // A negative amount would move goods the other way, past the check of the giving warehouse.
  expect((await transfer('-4')).error_msg).toContain('大于0')
  expect((await transfer('4', from)).error_msg).toContain('不能相同')
  await transfer('4')
  // 15 - 4 = 11 and 0 + 4 = 4; the three refused transfers have left no trace.
  expect(await stockOf(productId)).toEqual([11, 4])
})

test('a purchase is received into the warehouse in a step of its own', async () => {
  const { id: entityId = '' } = await find('e__cgdd', 'c__danhao', 'c__shouhuozhuangtai', '1')
  const { id: product = '', c__jibendanwei } = await find('Product', 'c__jibendanwei', 'productName', best)
  const { data: { flow, data } } = await call<WorkflowStepData>('GET /gw/workFlow/GetStepDataV2', { token, query: { flowStepId: 'store', entityId } })
  expect(flow).toMatchObject({ isCreate: true, isFinished: 'false', entityName: 'e__rkjl', detailName: 'e__rkjlmx' })
  const line = {
    c__chanpinmingcheng: product, c__danwei: c__jibendanwei, c__danweihuansuanlv: '1', c__jibendanwei, c__danjia: '140',
    c__cangku: await idOf('e__ck', 'c__mingcheng', '总仓'),
  }
  // Unlike addWithDetail, this endpoint takes the lines as JSON text within the body. relativeId
  // ties the new stock-in to the purchase, and each given line overrides the shared values.
  const receive = async (...lines: object[]) => call('POST /gw/workFlow/dealWorkFlow', {
    token,
    query: { isCreate: 'true', flowStepId: 'store', entityName: 'e__rkjl', relativeId: entityId },
    body: {
      c__caigoudingdan: data!['c__caigoudingdan-value'],
      c__gongyingshang: (await find('e__cgdd', 'c__gongyingshang', 'c__cgddId', entityId)).c__gongyingshang,
      c__rukuriqi: '2026-01-05',
      detailData: JSON.stringify(lines.map(each => ({ ...line, ...each }))),
    },
  })
  expect((await receive({ c__shuliang: '21' })).error_msg).toContain('只剩20')
  await receive({ c__shuliang: '2' })
  // The refused 21 added nothing, so 15 + 2 = 17.
  expect(await stockOf(product)).toEqual([17, 0])
  const purchase = () => find('e__cgdd', 'c__shouhuozhuangtai', 'c__cgddId', entityId)
  expect(await purchase()).toMatchObject({ c__shouhuozhuangtai: '1' })
  const { c__rkjlId = '' } = await find('e__rkjl', 'c__rkjlId', 'c__caigoudingdan', entityId)
  // Reads the sum over the stock-ins from the second row of totals.
  const received = async () => (await call<{ totalData: { 价税合计?: string }[] }>(
    'POST /gw/entity/adv-queryZn', { token, query: { entity: 'e__rkjl' } },
  )).data.totalData[1]!.价税合计
  // Read after the receipt and before its voiding, so that the difference is this document alone:
  // 2 × 140 = 280.
  const before = Number(await received())
  expect((await change('e__rkjl', c__rkjlId)).data).toEqual({})
  expect(before - Number(await received())).toBe(280)
  expect(await purchase()).toMatchObject({ c__shouhuozhuangtai: '1' })

  const { data: open } = await call<Record<string, { destValue: string }>[]>('GET /gw/entity/initEntityDetailData', {
    token, query: { entity: 'e__rkjl', fieldName: 'c__caigoudingdan', id: entityId, actionType: 'create' },
  })
  // With the 2 given back, the purchase proposes its open amounts again; receiving them as they
  // are completes it and moves the state from 1 to 3.
  await receive(...open.map(each => Object.fromEntries(Object.entries(each).map(([name, { destValue }]) => [name, destValue]))))
  expect(await purchase()).toMatchObject({ c__shouhuozhuangtai: '3' })
})

test('what a stock-out is depends on the company', async () => {
  // One phone number signs in to both companies, so the token alone decides whose setting is read.
  const settingIn = async (company: string) =>
    (await call('GET /gw/entity/entitySetting', { token: await signIn('13800000001', company), query: { entity: 'e__ckjl' } })).data
  expect(await settingIn('1001')).toMatchObject({ isInventory: true, inventoryVersions: 'V2' })
  expect(await settingIn('1002')).toMatchObject({ isInventory: true, inventoryVersions: 'V1' })
})
