/*
 * Performs actions on records, such as claiming, deleting and resetting an account, and checks
 * both the message and the page the user ends on. The first tests start from a list through
 * openList, whose helpers tap buttons, open records by address and name the current page. Prepared
 * replies make the server refuse or fail before the same action is tried again. The table at the
 * end holds back an answer until another page is open, to see that the right page closes.
 */
import { expect, test } from 'vitest'
import { clerk, isAsked, loseAnswer, manager, openClient, prepareReply, releaseReply } from './client.ts'
import { req_mobileAppLogin } from '@/services/signIn.ts'

/** The client on a list of records, and what a user does with one of them. */
async function openList(entity: string, name: string, user?: string) {
  const client = await openClient(`views/universal/home/universal-home?entity=${entity}&entityName=${name}`, { user })
  const { screen, window, shows } = client
  await shows('笔记录')
  // A label can occur twice, as 删除 does in the menu and in the question that follows it. The last
  // one in the document is taken.
  const tap = (label: string) => screen.getByRole('button', { name: label, exact: true }).last().click()
  return {
    ...client,
    tap,
    async act(label: string) {
      await tap('更多操作')
      await tap(label)
    },
    // Opens a record by its address, without the list. Another title for the same id gives a
    // second page of one record.
    show: (id: string, title = name) =>
      void (window().location.hash = `#/views/universal/detail/universal-detail?entity=${entity}&entityId=${id}&name=${title}`),
    // The last part of the path without its query:
    // '#/views/universal/detail/universal-detail?entity=User' gives 'universal-detail'.
    page: () => window().location.hash.split('?')[0]!.split('/').at(-1),
  }
}

test('a pool customer is claimed and can be released; what was refused leaves the user with the record', async () => {
  const { screen, shows, text, tap, act, page } = await openList('AccountPool', '客户公海', clerk)
  await tap('未申领')
  const customer = screen.getByRole('article').first()
  await expect.element(customer).toHaveTextContent('申领状态--')
  // The name is read while the list is open, since it is needed after the customer has left that
  // list.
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
  // An answer without data still counts as done. The pattern wants a line that is nothing but 成功,
  // so 申领成功 would not match.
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
  // The same record now lies open twice under different titles, and the deletion has to close both
  // pages.
  show(id, '订单的回款')
  await shows('订单的回款')
  await act('删除')
  await shows('确定删除吗？')
  // A refusal leaves the question open, so 删除 can be tapped again without going through the menu.
  await prepareReply({ path: '/gw/customentity/delete', reply: { error_code: 1, error_msg: '服务器忙' } })
  await tap('删除')
  await shows('服务器忙')
  // It is still there, although the server refuses to show it.
  await prepareReply({ path: '/gw/customentity/delete', status: 502 })
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { error_code: 1, error_msg: '系统繁忙' } })
  await tap('删除')
  await shows('请求错误')
  expect(page()).toBe('entity-delets')
  // This time the answer gets lost instead of being an error. The client has to find out that the
  // record is gone and report success.
  loseAnswer(window(), '/gw/customentity/delete')
  await tap('删除')
  await shows('删除成功')
  await expect.poll(page).toBe('universal-home')
  await expect.poll(text).not.toContain(number)
})

test('an administrator’s account takes the code sent to that user, whoever was looked at meanwhile', async () => {
  const { screen, shows, window, tap, act, show, page } = await openList('User', '用户', '13800000003')
  // Two users are opened one after the other, then the first is returned to. The phone number
  // expected below belongs to the first, so data left over from the second would show.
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
  await screen.getByLabelText('初始密码').fill('Tiv-given-1 ')
  await tap('确定')
  await shows('重置成功')
  await expect.poll(page).toBe('universal-home')
  // The sign-in page leaves out blanks, too.
  expect(await req_mobileAppLogin(manager, 'Tiv-given-1', '1001')).toMatchObject({ success: true })
})

/**
 * What openClient resolves to, so that the send functions of the table can take the whole client.
 */
type Client = Awaited<ReturnType<typeof openClient>>

// In each row, send operates the page at address until its request goes to path. The optional told
// is the message that must appear on the page opened meanwhile; without it, only the pages are
// checked.
test.each<{ what: string; address: string; send(client: Client): Promise<unknown>; path: string; told?: string }>([
  {
    what: 'money',
    address: 'views/home/addWater',
    async send({ screen }) {
      await screen.getByRole('textbox', { name: '金额' }).fill('1234.5')
      await screen.getByRole('button', { name: '收入确认' }).click()
    },
    path: '/gw/customentity/add',
    told: '“收入 1,234.5”添加成功',
  },
  {
    what: 'cards of the home page',
    address: 'views/testindex/module_list',
    async send({ screen }) {
      await screen.getByRole('switch').first().click()
      await screen.getByRole('button', { name: '保存' }).click()
    },
    path: '/gw/userConfiguration/userConfigurationSave',
  },
  {
    what: 'a deletion',
    address: 'views/universal/detail/universal-detail?entity=SalesOrder&entityId=005-100100400&name=销售订单',
    async send({ screen, shows }) {
      await screen.getByRole('button', { name: '更多操作' }).click()
      await screen.getByRole('button', { name: '删除', exact: true }).click()
      await shows('确定删除吗')
      await screen.getByRole('button', { name: '删除', exact: true }).last().click()
    },
    path: '/gw/customentity/delete',
    told: '”已完成',
  },
  {
    what: 'a customer that goes to a pool',
    address: 'views/universal/detail/universal-detail?entity=Account&entityId=001-100100001&name=客户',
    async send({ screen }) {
      await screen.getByRole('button', { name: '更多操作' }).click()
      await screen.getByRole('button', { name: '公海' }).click()
      await screen.getByRole('button', { name: '华东', exact: true }).click()
      await screen.getByRole('button', { name: '确定' }).click()
    },
    path: '/gw/accountPool/retweet',
    told: '转移成功',
  },
])('$what: once the late answer is there, its own page closes, and not the one that was opened meanwhile', async ({ address, send, path, told }) => {
  // Puts a known page at the bottom. The page under test opens above it, and 关于 above that, so the
  // way back shows which of them has closed.
  const client = await openClient('views/my/setup')
  const { shows, window, goBack } = client
  await shows('清除缓存')
  window().location.hash = `#/${address}`
  // Has to be prepared before send, or the answer would come while the page is still in front.
  await prepareReply({ path, held: true })
  await send(client)
  await isAsked(path)
  window().location.hash = '#/views/my/about'
  await shows('隐私')
  await releaseReply(path)
  if (told) await shows(told)
  // Gives a page that closes late the time to do so, before the address is compared.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(window().location.hash).toBe('#/views/my/about')
  // One step back from the top page must lead to the settings: the page in between closed itself
  // although it was covered.
  await goBack()
  await expect.poll(() => window().location.hash).toBe('#/views/my/setup')
})
