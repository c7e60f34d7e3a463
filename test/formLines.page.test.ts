/*
 * Works through the client's form for records with lines and checks what ends up stored. The tests
 * go to a form by its hash, use it through its visible labels and prepare replies before the step
 * that sends the request. Afterwards they read the lines back through `linesOf` or `queryStored`,
 * because a form can look right while the stored record differs. The first two tests read the
 * order's lines before changing them, since later steps are built from these.
 */
import { expect, test } from 'vitest'
import { openClient, prepareReply, releaseReply } from './client.ts'
import { equals, queryStored } from '@/services/advQuery.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData, req_updateWithDetail } from '@/services/universal/records.ts'

/**
 * Turns each line from a list of fields into an object keyed by field name. Had a name come twice,
 * its last value would win; a record without `detail` makes this throw instead of giving an empty
 * list.
 */
const linesOf = async (entity: string, id: string) =>
  (await req_genericEntityGetEntityData(entity, id)).data.detail!.detailMessages.map(line =>
    Object.fromEntries(line.map(({ fieldName, fieldValue }) => [fieldName, fieldValue])))

test('lines are copied and deleted, and those that are left keep what they had', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const id = '005-100100420'
  const [first, second, ...others] = await linesOf('SalesOrder', id)
  window().location.hash = `#/views/universal/detail/universal-control?entity=SalesOrder&name=订单&entityId=${id}`
  const button = (name: string) => screen.getByRole('button', { name, exact: true })

  await screen.getByRole('button', { name: /明细2 / }).click()
  await button('复制').click()
  await screen.getByRole('textbox', { name: '数量' }).fill('77')
  await screen.getByRole('button', { name: /明细1 / }).click()
  await prepareReply({ path: '/gw/customentity/delete', reply: { error_code: '-403', error_msg: '明细已被引用' } })
  await button('删除').first().click()
  await button('确认').click()
  await shows('明细已被引用')
  // After the refusal both lines are still stored, hence + 2. The copy exists in the form alone so
  // far and does not count.
  expect(await linesOf('SalesOrder', id)).toHaveLength(others.length + 2)
  await button('删除').first().click()
  await button('确认').click()
  // This deletion takes effect in the store before the form is saved, so one of the two lines is
  // gone already.
  await expect.poll(() => linesOf('SalesOrder', id)).toHaveLength(others.length + 1)
  // An error of the client's own says so, and the next try may do better.
  const phone = window() as Window & typeof globalThis
  // Kept so that it can be put back before the second save, which would otherwise fail in the same
  // way.
  const { encodeURI } = phone
  phone.encodeURI = () => { throw new Error('as the test wants it') }
  await button('保存').click()
  await shows('请求错误')
  phone.encodeURI = encodeURI
  await button('保存').click()
  await shows('更新数据成功')

  const left = await linesOf('SalesOrder', id)
  const identity = (line?: Record<string, string | undefined>) => [line?.salesOrderDetailId, line?.productId, line?.c__shuliang]
  expect(left.map(line => line.salesOrderDetailId)).not.toContain(first!.salesOrderDetailId)
  // `arrayContaining` leaves room for the copy. Comparing id, product and quantity together
  // catches a line that took over the values of its neighbour.
  expect(left.map(identity)).toEqual(expect.arrayContaining([second, ...others].map(identity)))
  expect(left.find(line => line.c__shuliang === '77')).toMatchObject({ productId: second!.productId })
})

test('an order with many lines is changed before these have come, and keeps all that they hold', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const id = '005-100100420'
  const stored = await linesOf('SalesOrder', id)
  // The cards of lines show neither the unit nor what this one demands.
  const more = Array.from({ length: 15 }, (_, index) =>
    ({ id: '', productId: stored[0]!.productId!, c__shuliang: String(index + 101), c__danjia: '10', c__danwei: '4', c__caijian: 'A4' }))
  await req_updateWithDetail('SalesOrder', id, { entityData: {}, detailData: [...stored.map(line => ({ id: line.salesOrderDetailId! })), ...more] })

  // The count comes out as 15 only if the script sees the lines that are still on their way. It
  // also sets a discount of 5, which competes with the 10 typed below.
  const scriptContent = `setValue('description', getMxList().filter(line => line.c__caijian.value === 'A4').length + ' to cut'); setValue('c__youhui', 5)`
  const masterModels = [{ dynamicScriptId: 'SalesOrder.orderDate', triggerType: 'change', scriptContent }]
  await prepareReply({ path: '/gw/dynamicScript/query', reply: { data: { masterModels } } })
  const reading = '/gw/genericEntity/GetEntityDataV2'
  // One reading is to go through, five are to wait for `releaseReply` and six are to fail, so the
  // form is used while lines are outstanding.
  await prepareReply({ path: reading })
  await prepareReply({ path: reading, times: 5, held: true })
  await prepareReply({ path: reading, times: 6, status: 500 })
  window().location.hash = `#/views/universal/detail/universal-control?entity=SalesOrder&name=订单&entityId=${id}`
  await screen.getByRole('button', { name: '下单日期' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('textbox', { name: '优惠' }).fill('10')
  await screen.getByRole('button', { name: /明细25 / }).click()
  await shows('加载中...')
  await releaseReply(reading)
  await expect.element(screen.getByRole('textbox', { name: '裁剪要求' })).toHaveValue('A4')
  await screen.getByRole('textbox', { name: '单价' }).fill('20')
  await expect.element(screen.getByRole('textbox', { name: '备注' })).toHaveValue('15 to cut')
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('更新数据成功')

  const { data } = await queryStored({ entity: 'SalesOrderDetail', fields: 'c__shuliang,c__danjia,c__danwei,c__caijian,c__jine', extra: [equals('orderId', id)], size: 99 })
  expect(data).toHaveLength(25)
  expect(data).toContainEqual({ c__shuliang: '114', c__danjia: '10.00', c__danwei: '4', c__caijian: 'A4', c__jine: '1026.00' })
  expect(data).toContainEqual({ c__shuliang: '115', c__danjia: '20.00', c__danwei: '4', c__caijian: 'A4', c__jine: '2070.00' })
})

test('serial numbers leave the stock with their line, and those that are not there are named', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const { data: { data: products } } = await req_advReferenceList('Product', 'productName,c__guanlifangshi', 1, [])
  const product = products.find(({ c__guanlifangshi }) => c__guanlifangshi === '序列号')!
  const name = String(product.productName)
  window().location.hash = '#/views/universal/detail/universal-control?entity=e__ckjl&name=出库单'
  await screen.getByRole('textbox', { name: '客户' }).fill('有限公司')
  await screen.getByRole('button', { name: '有限公司' }).first().click()
  await screen.getByRole('button', { name: '出库日期' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('textbox', { name: '产品', exact: true }).fill(name)
  await screen.getByRole('button', { name: name }).first().click()
  await screen.getByText('请添加序列号').click()
  await screen.getByRole('button', { name: '从库存选择序列号1' }).click()
  await screen.getByRole('checkbox').first().click()
  await screen.getByRole('button', { name: '确定（1）' }).click()
  await screen.getByLabelText('序列号前缀').fill('没有-')
  // Two quick clicks add one number: the count goes from 1 to 2, not to 3.
  await screen.getByRole('button', { name: '添加', exact: true }).dblClick()
  await screen.getByRole('button', { name: '确定（2）' }).click()
  await shows('该序列号不存在或已出库')
  await screen.getByRole('button', { name: '删除序列号2' }).click()
  await screen.getByRole('button', { name: '确定（1）' }).click()
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('创建数据成功')
  await expect.poll(() => window().location.hash).toContain('entityId')
  // The query is part of the hash, so `location.search` would not contain the id.
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  // Nobody typed a quantity; the 1 matches the one serial number left. The array also has to have
  // exactly one line.
  expect(await linesOf('e__ckjl', id)).toMatchObject([{ c__chanpin: product.id, c__shuliang: '1', serialData: expect.stringContaining('serialName') }])
})
