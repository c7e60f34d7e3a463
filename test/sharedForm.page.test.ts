import { expect, test } from 'vitest'
import { chooseFiles, clerk, manager, openClient, password, prepareReply } from './client.ts'

const ask = async <Data>(path: string, query: Record<string, string>, body?: object) => {
  const reply = await fetch(`${path}?${new URLSearchParams(query)}`, body ? { method: 'POST', body: JSON.stringify(body) } : {})
  return (await reply.json() as { data: Data }).data
}

interface Form { id: string; name: string; formtype: string; operationtype: string }

/** The manager shares a form; answers the address of its link, and what the manager sees of a record. */
async function shareForm(name: string, entityName: string, entityId = '') {
  const { loginToken } = await ask<{ loginToken: string }>('/appLogin/login', { mobilePhone: manager, password, organizationId: '1001' })
  const { data } = await ask<{ data: Form[] }>('/gw/share/GetShareSstting', { loginToken, entityName, formType: 'add,edit,share,pay' })
  const form = data.find(each => each.name === name)!
  const validityTime = `${new Date(Date.now() + 86_400_000).toISOString().slice(0, 10)} 23:59:00`
  await ask('/gw/share/GetShareToken', { loginToken, entityId, entityName, validityTime, outerformId: form.id, formType: form.formtype, operationtype: form.operationtype })
  const { token } = await ask<{ token: string }>('/gw/sysSetting/GetFormToken', { loginToken })
  const read = async (id: string, field: string) => {
    const { entityMessage } = await ask<{ entityMessage: { fieldName: string; fieldValue: string }[] }>('/gw/genericEntity/GetEntityDataV2', { loginToken, entity: entityName, entityId: id })
    return entityMessage.find(({ fieldName }) => fieldName === field)!.fieldValue
  }
  const count = async () =>
    (await ask<{ totalData: { totalCount: number }[] }>('/gw/entity/adv-queryZn', { loginToken, entity: entityName, fields: '' }, {})).totalData[0]!.totalCount
  const link = `views/share/applets/loadPage?${new URLSearchParams({ formId: form.id, formToken: token, entityId, oid: '1001' })}`
  return { link, read, count }
}

/** Opens a link as a browser does that was closed before. */
async function follow(client: Awaited<ReturnType<typeof openClient>>, link: string) {
  client.window().location.hash = link
  await client.restart()
}

const customer = '001-100100001'
const order = '005-100100400'

test('a customer corrects their data where a colleague is signed in, who stays so', async () => {
  const client = await openClient('', { user: clerk })
  const { link, read } = await shareForm('更正资料', 'Account', customer)
  await follow(client, link)
  const { screen, shows } = client
  await shows('请核对并更正贵公司的资料')
  await screen.getByRole('textbox', { name: '客户简称' }).fill('')
  await screen.getByRole('textbox', { name: '公司电话' }).fill('0571-88880000')
  chooseFiles(client.window(), new File(['ok'], 'gate.png', { type: 'image/png' }))
  await screen.getByRole('button', { name: '添加图片' }).click()
  await screen.getByText('从手机相册选择').click()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  expect([await read(customer, 'shortName'), await read(customer, 'phone')]).toEqual(['', '0571-88880000'])
  expect(await read(customer, 'c__menmianzhao')).toMatch(/gate\.png$/)
  client.window().location.hash = 'views/my/my'
  await client.restart()
  await shows('林晓雯')
})

test('a link opens no other record; without a network the form can be tried again', async () => {
  const client = await openClient('', { user: null })
  const { link } = await shareForm('更正资料', 'Account', customer)
  await prepareReply({ path: '/gw/entity/GetEntityLayout', status: 500 })
  await follow(client, link)
  await client.screen.getByRole('button', { name: '重新加载' }).click()
  await client.shows('请核对并更正贵公司的资料')
  await follow(client, link.replace(customer, '001-100100002'))
  await client.shows('您没有权限查看')
})

test('a customer adds a product to their order, whose price is not theirs to see', async () => {
  const client = await openClient('', { user: null })
  const { link, read } = await shareForm('核对订单', 'SalesOrder', order)
  const before = Number(await read(order, 'total'))
  await follow(client, link)
  const { screen, shows, text } = client
  await shows('交货日期')
  await screen.getByRole('button', { name: '新增一项' }).click()
  await screen.getByRole('button', { name: '选择产品' }).last().click()
  await screen.getByText('伺服电机 YS800-54').click()
  await shows('套')
  await screen.getByText('销售订单明细2').click()
  await expect.poll(text).not.toContain('套')
  await screen.getByRole('button', { name: '提交' }).click()
  await screen.getByRole('textbox', { name: '数量' }).last().fill('2')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('提交成功')
  expect(Number(await read(order, 'total')) - before).toBe(2 * 1860)
})

test('whoever signs up is stored and pays once, and comes back to their entry', async () => {
  const client = await openClient('', { user: null })
  const { link, count } = await shareForm('活动报名', 'e__bm')
  const before = await count()
  await follow(client, link)
  const { screen, shows, text } = client
  await shows('欢迎报名')
  await screen.getByRole('textbox', { name: '姓名' }).fill('李雷')
  await screen.getByRole('textbox', { name: '手机' }).fill('13800138000')
  expect(text()).not.toContain('公司名称')
  await screen.getByText('报名类型').click()
  await screen.getByText('企业', { exact: true }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await screen.getByRole('textbox', { name: '公司名称' }).fill('海天机电')
  await screen.getByRole('button', { name: '支付并提交' }).click()
  await screen.getByRole('button', { name: '取消支付' }).click()
  await screen.getByRole('button', { name: '支付 ¥199.00' }).click()
  await screen.getByRole('dialog', { name: '微信支付' }).getByRole('button', { name: '支付', exact: true }).click()
  await shows('支付成功')
  expect(await count()).toBe(before + 1)
  await client.restart()
  await expect.element(screen.getByRole('textbox', { name: '姓名' })).toHaveValue('李雷')
  await expect.element(screen.getByRole('button', { name: '提交', exact: true })).toBeVisible()
})
