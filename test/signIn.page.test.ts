import { expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { clerk, manager, openClient, password as rightPassword, signIn as signInElsewhere, teaShop } from './client.ts'

test('a first sign-in: consent, the company, a wrong password; a restart goes on with a remembered password', async () => {
  const { screen, shows, restart, window } = await openClient('', { user: null })
  const submit = screen.getByRole('button', { name: '登录', exact: true })
  const password = screen.getByRole('textbox', { name: '密码' })
  await screen.getByLabelText('手机号').fill(manager)
  await screen.getByLabelText('全部公司').click()
  await screen.getByText('苏州听泉茶业有限公司').click()
  const company = screen.getByRole('combobox')
  await company.click()
  await expect.element(company).toHaveValue('')
  await password.fill('wrong')
  await expect.element(company).toHaveValue('苏州听泉茶业有限公司')
  await submit.click()
  await shows('请先勾选用户协议和隐私协议')

  await screen.getByRole('checkbox', { name: '同意' }).click()
  await screen.getByRole('checkbox', { name: '记住密码' }).click()
  await submit.click()
  await shows('账号或密码错误')
  await screen.getByRole('button', { name: '确认' }).click()

  await password.fill(rightPassword)
  window().performance.clearResourceTimings()
  await userEvent.keyboard('{Enter}{Enter}')
  await shows('待办')
  const sent = window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('/appLogin/login'))
  expect(sent).toHaveLength(1)

  // As a bookmark that was made before.
  window().history.replaceState(null, '', '#/views/login/login')
  await restart()
  await shows('待办')
})

test('without a remembered password a restart asks again', async () => {
  const { signIn, shows, restart } = await openClient('', { user: null })
  await signIn(clerk)
  await shows('待办')

  await restart()
  await shows('记住密码')
})

test('a tab that is loaded anew says in which company it is when another one has changed that', async () => {
  const { shows, text, restart } = await openClient('views/my/my')
  await shows('退出登录')
  await signInElsewhere(manager, teaShop)
  await restart()
  await shows('当前公司：苏州听泉茶业有限公司')
  await restart()
  await shows('退出登录')
  expect(text()).not.toContain('当前公司')
})
