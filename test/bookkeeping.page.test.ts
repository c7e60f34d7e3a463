import { expect, test } from 'vitest'
import { manager, openClient, prepareReply, startAfresh, teaShop } from './client.ts'
import { storage } from '@/core/storage.ts'
import { advQuery, type ListRecord } from '@/services/advQuery.ts'
import { addMonth, getTime } from '@/utils/dates.ts'

const openBooks = (address: string, company = teaShop) => openClient(address, { company })

const stored = async (entity: string, fields: string) =>
  (await advQuery<ListRecord[]>({ entity, fields, size: 200 }, 'adv-query')).data

test('what was written down stands on its day; an edit changes what the user touched, and nothing else', async () => {
  const { screen, shows, text } = await openBooks('views/home/today')
  await shows('今日盈亏')
  const [, marked] = [await shows('没有更多了'), (await stored('e__fkjl', 'c__yikaipiao,c__zhichujine')).find(payment => payment.c__yikaipiao === '1')!]
  const frame = document.querySelector('iframe')!.contentWindow!

  frame.location.hash = '#/views/home/addWater'
  await screen.getByRole('textbox', { name: '金额' }).fill('1234.5')
  await shows('对公账户')
  await screen.getByRole('button', { name: '收入确认' }).click()
  await shows('添加成功')
  expect(text()).toMatch(/今日回款\s+￥1,234\.50/)

  frame.location.hash = `#/views/home/addWater?type=fukuan&id=${marked.id}`
  await screen.getByRole('textbox', { name: '金额' }).fill('77')
  await screen.getByRole('button', { name: '支出确认' }).click()
  await shows('保存成功')
  const changed = (await stored('e__fkjl', 'c__yikaipiao,c__zhichujine')).find(({ id }) => id === marked.id)
  expect(changed).toEqual({ ...marked, c__zhichujine: '77.00' })
})

test('a month has one profit row, however long ago it was', async () => {
  const month = addMonth(-25)
  const rowsOf = async (name: string) => (await stored('e__lrb', 'c__yuefen')).filter(({ c__yuefen }) => c__yuefen === name).length
  const { screen, shows } = await openBooks('views/home/addWater')
  await screen.getByRole('textbox', { name: '金额' }).fill('10')
  await screen.getByRole('button', { name: '时间' }).click()
  expect(await rowsOf(month)).toBe(1)
  await shows('取消')
})
