import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { openClient, prepareReply } from './client.ts'
import { req_advCustomerList } from '@/services/customerGrid.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { useCustomer } from '@/store/modules/customer/customer/index.ts'

const newCustomer = 'views/customer/customer-control?entity=Account&name=客户'
const everything = { type: 'AND' as const, filters: [] }
const idOf = async (name: string) => (await req_advCustomerList(everything, [], 'accountName', name, 1)).data.data[0]!.id

async function valuesOf(id: string) {
  const { data } = await req_genericEntityGetEntityData('Account', id)
  return Object.fromEntries(data.entityMessage.map(({ fieldName, label, fieldValue }) => [fieldName, label || fieldValue]))
}

test('a company is taken over from the registry and saved; entered again, it changes only what was typed', async () => {
  const { screen, shows, window } = await openClient(newCustomer)
  const name = screen.getByRole('textbox', { name: '客户名称' })
  const lookUp = screen.getByRole('button', { name: '查询工商信息' })
  await name.fill('启源')
  await prepareReply({ path: '/gw/business/GetEnableBusinessInfo', reply: { error_code: 1, error_msg: '贵公司未开通工商信息查询' } })
  await lookUp.click()
  await shows('贵公司未开通工商信息查询')
  await lookUp.click()
  await screen.getByRole('button', { name: '杭州启源智能装备有限公司' }).click()
  await screen.getByRole('button', { name: '使用这些信息' }).click()
  await expect.element(name).toHaveValue('杭州启源智能装备有限公司')
  await screen.getByRole('button', { name: '保存' }).click()
  await shows('项目进度轴')
  const id = await idOf('杭州启源智能装备有限公司')
  expect(await valuesOf(id)).toMatchObject({ c__suoshuhangye: '自动化设备', c__yuangongshu: '126', c__dizhi: '杭州市滨江区江南大道3888号$$' })

  window().location.hash = `#/${newCustomer}`
  await name.fill('杭州启源智能装备有限公司')
  await screen.getByRole('textbox', { name: '公司电话' }).fill('0571-80001111')
  await screen.getByRole('button', { name: '保存' }).click()
  await screen.getByRole('button', { name: '覆盖此数据' }).click()
  await shows('更新数据成功')
  expect(await valuesOf(id)).toMatchObject({ c__suoshuhangye: '自动化设备', c__yuangongshu: '126', phone: '0571-80001111' })
})

test('the categories of customers are gone through one after another', async () => {
  await openClient('views/home/index')
  setActivePinia(createPinia())
  const customers = useCustomer()
  await customers.initCategory()
  expect(customers.category.map(({ filterName, gClass }) => [filterName, gClass]).slice(0, 2)).toEqual([['全部客户', 'c005'], ['重点客户', 'c000']])
  await customers.BACK_NEXT('back')
  expect(customers.list.records).toEqual([])
  await customers.BACK_NEXT('next')
  expect(customers.category.map(({ choose }) => choose).indexOf(true)).toBe(1)
  expect(new Set(customers.list.records.map(({ c__kehujibie }) => c__kehujibie))).toEqual(new Set(['重点客户']))
})
