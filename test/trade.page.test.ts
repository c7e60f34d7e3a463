/*
 * Walks one delivery through the page as a user would: begun on a sales order, held back twice for
 * lack of stock, saved with the rate of its invoice type, read back through the record service and
 * voided. A receipt is then opened by its address, and voiding it must fail because the warehouse
 * holds too little. The steps build on each other, as each acts on the page that the one before
 * has left.
 */
import { expect, test } from 'vitest'
import { openClient, prepareReply, teaShop } from './client.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

const order = '005-100200040'

test('an order is delivered with what is there, at the rate of its invoice, until the delivery is void', async () => {
  const { screen, shows, text, window } = await openClient(
    `views/universal/detail/universal-detail?entity=SalesOrder&name=销售订单&entityId=${order}`, { company: teaShop },
  )
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).last().click()
  const number = screen.getByRole('textbox', { name: '数量' })
  // The text to click may differ from the text typed: the tea is searched by its name but picked
  // by its specification.
  async function choose(field: string, name: string, offered = name) {
    await screen.getByRole('textbox', { name: field, exact: true }).last().fill(name)
    await screen.getByText(offered).last().click()
  }

  await screen.getByRole('button', { name: /^出库单/ }).click()
  await tap('新增')
  await choose('仓库', '总仓')
  await tap('保存')
  await shows('第1条明细仓库库存不足')
  await number.fill('1')
  await tap('新增一项')
  await choose('产品', '洞庭碧螺春', '规格: 125克')
  await choose('仓库', '总仓')
  await number.last().fill('6')
  await tap('保存')
  await shows('第2条明细仓库库存不足')
  await tap('删除')
  await tap('确认')

  // The rate that could not be asked for comes with the next try.
  await prepareReply({ path: '/gw/ssdb/GetDictDataSsdb', status: 500 })
  await tap('发票类型')
  await screen.getByText('增值税发票').click()
  await tap('确认')
  await tap('保存')
  await shows('创建数据成功')
  await expect.poll(() => window().location.hash).toMatch(/universal-detail.*e__ckjl/)
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  const { data } = await req_genericEntityGetEntityData('e__ckjl', id)
  const line = Object.fromEntries(data.detail!.detailMessages[0]!.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
  // The first lookup of the rate is answered with 500, so 13 on the stored line proves that it was
  // asked for again.
  expect(line).toMatchObject({ c__dingdanmingxi: expect.stringMatching(/^006-/), c__shuilv: '13', c__jine: '3028.40' })

  await tap('更多操作')
  expect(text()).not.toMatch(/编辑|删除/)
  await tap('作废')
  await shows('作废成功')
  await shows('已作废')

  window().location.hash = '#/views/EIMS/detail/universal-detail?entity=e__rkjl&name=入库单&entityId=243-100200008'
  await shows('入库单明细')
  await tap('更多操作')
  await tap('作废')
  await shows('总仓只有15盒洞庭碧螺春，不能作废')
  expect(text()).toContain('入库单明细')
})
