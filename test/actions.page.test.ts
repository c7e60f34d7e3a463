import { expect, test } from 'vitest'
import { clerk, openClient, prepareReply } from './client.ts'

/** The client on a list of records, and what a user does with one of them. */
async function openList(entity: string, name: string, user?: string) {
  const client = await openClient(`views/universal/home/universal-home?entity=${entity}&entityName=${name}`, { user })
  const { screen, window, shows } = client
  await shows('笔记录')
  const tap = (label: string) => screen.getByRole('button', { name: label, exact: true }).last().click()
  return {
    ...client,
    tap,
    async act(label: string) {
      await tap('更多操作')
      await tap(label)
    },
    show: (id: string, title = name) =>
      void (window().location.hash = `#/views/universal/detail/universal-detail?entity=${entity}&entityId=${id}&name=${title}`),
    page: () => window().location.hash.split('?')[0]!.split('/').at(-1),
  }
}

test('a pool customer is claimed and can be released; what was refused leaves the user with the record', async () => {
  const { screen, shows, text, tap, act, page } = await openList('AccountPool', '客户公海', clerk)
  await tap('未申领')
  const customer = screen.getByRole('article').first()
  await expect.element(customer).toHaveTextContent('申领状态--')
  const name = customer.element().querySelector('strong')!.textContent
  await customer.click()
  await prepareReply({ path: '/gw/accountPool/pickUp', reply: { error_code: 1, error_msg: '服务器忙' } })
  await act('申领')
  await shows('服务器忙')
  expect(page()).toBe('universal-detail')
  await act('申领')
  await shows('申领成功')
  await expect.poll(page).toBe('universal-home')
  await expect.poll(text).not.toContain(name)

  await tap('已申领')
  await screen.getByText(name).click()
  await prepareReply({ path: '/gw/accountPool/release', reply: { data: null } })
  await act('释放')
  await expect.poll(text).toMatch(/^成功$/m)
})

test('a deleted record leaves its list, and all pages that showed it', async () => {
  const { screen, shows, text, window, tap, act, show, page } = await openList('ReturnMoneyRecord', '回款记录')
  const payment = screen.getByRole('article').nth(1)
  const number = payment.element().querySelector('strong')!.textContent
  await payment.click()
  await shows('回款期次')
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('entityId')!
  show(id, '订单的回款')
  await shows('订单的回款')
  await act('删除')
  await shows('确定删除吗？')
  await prepareReply({ path: '/gw/customentity/delete', reply: { error_code: 1, error_msg: '服务器忙' } })
  await tap('删除')
  await shows('服务器忙')
  await tap('删除')
  await shows('删除成功')
  await expect.poll(page).toBe('universal-home')
  await expect.poll(text).not.toContain(number)
})

test('an administrator’s account takes the code sent to that user, whoever was looked at meanwhile', async () => {
  const { screen, shows, window, tap, act, show, page } = await openList('User', '用户', '13800000003')
  show('027-100100001')
  await shows('总经理')
  show('027-100100004')
  await shows('区域经理')
  window().history.back()
  await shows('总经理')
  await act('重置账号')
  const code = screen.getByPlaceholder('请输入验证码')
  await code.fill('111111')
  await tap('确定')
  await shows('验证码输入错误')
  await code.fill('123456')
  await tap('确定')
  const phone = screen.getByLabelText('手机', { exact: true })
  await expect.element(phone).toHaveValue('13800000001')
  await phone.fill('12800000001')
  await tap('确定')
  await shows('请输入正确的手机格式')
  await tap('确认')
  await phone.fill('13800000001')
  await tap('确定')
  await shows('重置成功')
  await expect.poll(page).toBe('universal-home')
})
