/*
 * Drives the customer pages as a user would, from entering a company to finding it on a map or
 * taking it out of a pool, and compares the screen with what the server holds afterwards. Most
 * tests open a client on a route, act on controls by their accessible names and read records back
 * through request services; the last one works on the store directly. A name is turned into an id
 * by idOf, and an id into a flat object of fields by valuesOf, so the two can be chained. Prepared
 * failures and replies have to be in place before the click or navigation whose request they
 * answer.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { loseAnswer, openClient, prepareReply } from './client.ts'
import { req_advCustomerList } from '@/services/customerGrid.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { useCustomer } from '@/store/modules/customer/customer/index.ts'

const newCustomer = 'views/customer/customer-control?entity=Account&name=客户'
/**
 * A group without conditions narrows nothing, so the searches below depend on the name and the
 * extra filters they pass themselves.
 */
const everything = { type: 'AND' as const, filters: [] }
/**
 * Takes the first hit of the first page. If nothing matches, reading id throws here, which ends
 * the test before a wrong record can be compared.
 */
const idOf = async (name: string) => (await req_advCustomerList(everything, [], 'accountName', name, 1)).data.data[0]!.id

async function valuesOf(id: string) {
  const { data } = await req_genericEntityGetEntityData('Account', id)
  // The label wins over the raw value, so a reference reads as a name: owningUser is compared with
  // 陈思远 further down, not with a key. An empty or absent label falls back to fieldValue.
  return Object.fromEntries(data.entityMessage.map(({ fieldName, label, fieldValue }) => [fieldName, label || fieldValue]))
}

test('a company is taken over from the registry and saved; entered again, it changes only what was typed', async () => {
  const { screen, shows, window } = await openClient(newCustomer)
  const name = screen.getByRole('textbox', { name: '客户名称' })
  const lookUp = screen.getByRole('button', { name: '查询工商信息' })
  await name.fill('启源')
  // This refusal answers one request. The first click shows its error_msg, the second gets an
  // ordinary answer and lists the company.
  await prepareReply({ path: '/gw/business/GetEnableBusinessInfo', reply: { error_code: 1, error_msg: '贵公司未开通工商信息查询' } })
  await lookUp.click()
  await shows('贵公司未开通工商信息查询')
  await lookUp.click()
  await screen.getByRole('button', { name: '杭州启源智能装备有限公司' }).click()
  await screen.getByRole('button', { name: '使用这些信息' }).click()
  await expect.element(name).toHaveValue('杭州启源智能装备有限公司')
  await screen.getByRole('button', { name: '保存' }).click()
  // Waiting for the detail page makes sure that the save is through before the record is looked up
  // by its name.
  await shows('项目进度轴')
  const id = await idOf('杭州启源智能装备有限公司')
  // None of these three values was typed; the test filled in 启源 alone, so they can only have come
  // with the registry's answer.
  expect(await valuesOf(id)).toMatchObject({ c__suoshuhangye: '自动化设备', c__yuangongshu: '126', c__dizhi: '杭州市滨江区江南大道3888号$$' })

  // The same client moves to an empty form. Locators are resolved when they are used, so the one
  // made above for the name finds the field of the new form.
  window().location.hash = `#/${newCustomer}`
  await name.fill('杭州启源智能装备有限公司')
  await screen.getByRole('textbox', { name: '公司电话' }).fill('0571-80001111')
  // The parent's full name is read from the server, so that the search in the picker gets a name
  // that exists.
  const parent = String((await req_advCustomerList(everything, [], 'accountName', '集团', 1)).data.data[0]!.accountName)
  await screen.getByRole('button', { name: '选择上级客户' }).click()
  await screen.getByRole('searchbox').fill(parent)
  await screen.getByText(parent).click()
  await screen.getByRole('button', { name: '保存' }).click()
  // The name is already taken by the record saved above. Choosing to overwrite turns this save
  // into an update of that record, which is why the same id is checked again.
  await screen.getByRole('button', { name: '覆盖此数据' }).click()
  await shows('更新数据成功')
  // Industry and headcount were left blank in the second form and still hold the values of the
  // first save, while the phone is new. An overwrite that sent blank fields too would fail here.
  expect(await valuesOf(id)).toMatchObject({ c__suoshuhangye: '自动化设备', c__yuangongshu: '126', phone: '0571-80001111' })

  // What is talked about with a part of a group is found there, where it was written.
  await screen.getByRole('navigation').getByRole('button', { name: '跟进' }).click()
  await screen.getByRole('button', { name: '更多操作' }).click()
  await screen.getByRole('button', { name: '电话沟通' }).click()
  // The accessible name of the button stays 关联客户, while its text carries the customer that was
  // handed over.
  await expect.element(screen.getByRole('button', { name: '关联客户' })).toHaveTextContent('杭州启源智能装备有限公司')
})

test('a copy that nobody changed but the registry is saved as usual', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  // The id is looked up before the hash changes, and copyOf joins the parameters that the route
  // already has.
  window().location.hash = `#/${newCustomer}&copyOf=${await idOf('')}`
  // The list is prepared with the one company that is clicked below, so the result does not depend
  // on which customer was copied.
  const data = [{ id: '91330001', name: '杭州启源智能装备有限公司' }]
  await prepareReply({ path: '/gw/business/QueryBusinessInfoList', reply: { error_code: 0, data } })
  await screen.getByRole('button', { name: '查询工商信息' }).click()
  await screen.getByRole('button', { name: '杭州启源智能装备有限公司' }).click()
  await screen.getByRole('button', { name: '使用这些信息' }).click()
  await screen.getByRole('button', { name: '保存' }).click()
  // The first test read 更新数据成功 after overwriting. This other message shows that the copy became a
  // record of its own, without a question in between.
  await shows('创建数据成功')
})

test('the contacts of a customer are read, although their count says that there are none', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  await shows('应用')
  const id = await idOf('')
  const { data } = await req_genericEntityGetEntityData('Account', id)
  // The tabs are the real ones and only their counts are set to 0. A page that trusted the count
  // would skip loading, although the server still has the contacts.
  const ReadMenu = data.ReadMenu!.map(tab => ({ ...tab, num: 0 }))
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data: { ...data, ReadMenu } } })
  window().location.hash = `#/views/customer/customer-detail?entity=Account&entityId=${id}&name=客户`
  await screen.getByRole('button', { name: '联系人', exact: true }).click()
  // A button to call somebody comes with a loaded contact, so a visible one proves that the list
  // was read.
  await expect.element(screen.getByRole('button', { name: /^呼叫/ }).first()).toBeVisible()
})

test('a customer that is entered although it waits in a pool is taken from there, and stands among the customers', async () => {
  const { screen, shows, text } = await openClient('views/universal/home/universal-home?entity=Account&entityName=客户')
  // Reads 12 out of 共12笔记录. Without a match the result is NaN, and NaN + 1 is NaN again, which
  // toBe would accept; hence the wait for the text before the first count.
  const count = () => Number(/共(\d+)笔记录/.exec(text())?.[1])
  await shows('笔记录')
  const before = count()
  await screen.getByRole('button', { name: '新增', exact: true }).click()
  await screen.getByRole('textbox', { name: '客户名称' }).fill('上海天润商贸有限公司')
  await screen.getByRole('button', { name: '保存' }).click()
  await screen.getByRole('button', { name: '转为我的客户' }).click()
  await shows('转客户成功')
  await screen.getByRole('button', { name: '返回修改' }).click()
  await screen.getByRole('button', { name: '返回', exact: true }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  // The list loads again after the way back, so the count is polled until it has grown by exactly
  // one.
  await expect.poll(count).toBe(before + 1)
})

test('the customers around the user stand on a map and in a list; one that goes into a pool leaves both', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index')
  const name = '杭州天越自动化设备有限公司'
  await shows('应用')
  // Replaced before the map opens, as the page asks for the position on its way in. The error
  // object is empty, so the message has to appear without a code or text from it.
  window().navigator.geolocation.getCurrentPosition = (_, fail) => fail!({} as GeolocationPositionError)
  window().location.hash = '#/views/index/map'
  await shows('无法确定您的位置')
  // The next attempt calls back at once with a fixed position, which makes the customers around it
  // the same on each run.
  window().navigator.geolocation.getCurrentPosition = found => found({ coords: { latitude: 30.274, longitude: 120.155 } } as GeolocationPosition)
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows(name)

  await screen.getByRole('button', { name: '列表' }).click()
  await screen.getByRole('button', { name }).click()
  await screen.getByRole('button', { name: '更多操作' }).click()
  await screen.getByRole('button', { name: '公海' }).click()
  await screen.getByRole('button', { name: '华东' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await shows('附近客户')
  // The name may still stand there while the list reloads, so its absence is polled: here in the
  // list, and after one step back on the map.
  await expect.poll(text).not.toContain(name)
  window().history.back()
  await shows('列表')
  await expect.poll(text).not.toContain(name)
})

test('a customer is taken out of its pool, also when that succeeds by halves and the user comes back to it', async () => {
  const { screen, shows } = await openClient(newCustomer)
  // Asks for customers whose pool is not null. Entering the name of such a record makes sure that
  // the save runs into it and offers to take it over.
  const [pooled] = (await req_advCustomerList(everything, [{ fieldName: 'owningHighSea', operator: '<>', value: '$NULL$' }], 'accountName', '', 1)).data.data
  await screen.getByRole('textbox', { name: '客户名称' }).fill(String(pooled!.accountName))
  // Refuses one of the steps of taking a customer over. The second round through save and take has
  // to finish the job from whatever state the first one left.
  await prepareReply({ path: '/gw/accountPool/retweetAccount', reply: { error_code: 1, error_msg: '系统繁忙' } })
  const save = screen.getByRole('button', { name: '保存', exact: true })
  const take = screen.getByRole('button', { name: '转为我的客户' })
  await save.click()
  await take.click()
  await shows('系统繁忙')
  await screen.getByRole('button', { name: '返回修改' }).click()
  await save.click()
  await take.click()
  await shows('转客户成功')
  expect(await valuesOf(pooled!.id)).toMatchObject({ owningHighSea: '', owningUser: '陈思远' })
  await screen.getByRole('button', { name: '打开客户' }).click()
  await shows('项目进度轴')
  await shows(String(pooled!.accountName))
})

test('a customer is taken out of its pool, also when all answers get lost on the way', async () => {
  const { screen, shows, window } = await openClient(newCustomer)
  const name = '上海天润商贸有限公司'
  await screen.getByRole('textbox', { name: '客户名称' }).fill(name)
  await screen.getByRole('button', { name: '保存', exact: true }).click()
  const take = screen.getByRole('button', { name: '转为我的客户' })
  // The failures are set up only after the question is on screen, so the save that leads to it
  // still gets ordinary answers.
  await expect.element(take).toBeVisible()
  // Both steps reach the server and take effect, but the client hears of neither.
  for (const step of ['retweetAccount', 'pickUp']) loseAnswer(window(), `/gw/accountPool/${step}`)
  // With the search failing as well, the client cannot find out what became of the customer, so
  // the first attempt has to end in a network error. The second attempt finds the work done.
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  await take.click()
  await shows('网络连接失败')
  await take.click()
  await screen.getByRole('button', { name: '打开客户' }).click()
  await shows('项目进度轴')
  expect(await valuesOf(await idOf(name))).toMatchObject({ owningHighSea: '', owningUser: '陈思远' })
})

test('the categories of customers are gone through one after another', async () => {
  await openClient('views/home/index')
  // The store lives in a Pinia of its own, apart from the client's, so it starts without
  // categories or records.
  setActivePinia(createPinia())
  const customers = useCustomer()
  await customers.initCategory()
  expect(customers.category.map(({ filterName, gClass }) => [filterName, gClass]).slice(0, 2)).toEqual([['全部客户', 'c005'], ['重点客户', 'c000']])
  await customers.BACK_NEXT('back')
  // There is nothing before the first category, so going back leaves an empty list. It must not
  // move the position either, or the next step would not land on index 1.
  expect(customers.list.records).toEqual([])
  await customers.BACK_NEXT('next')
  expect(customers.category.map(({ choose }) => choose).indexOf(true)).toBe(1)
  // Sets reduce the page to its distinct levels. An empty list fails too, because an empty set
  // differs from one with 重点客户.
  expect(new Set(customers.list.records.map(({ c__kehujibie }) => c__kehujibie))).toEqual(new Set(['重点客户']))
})
