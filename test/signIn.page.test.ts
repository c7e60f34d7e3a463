/*
 * Walks through signing in as a user would and checks what the client still knows after a restart.
 * Each test opens its own client, works through accessible names and waits with shows for text
 * that marks the page reached. The first three start without a user, so the login form comes up;
 * the last starts signed in and has a second sign-in change the company from outside.
 */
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
  // Opening the list empties the field so that it can be searched. Going on to the password
  // without choosing must bring the chosen company back.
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
  // Forgets the request with the wrong password. Of the two quick Enters below, exactly one may
  // then appear as a login request.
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

test('without a remembered password a restart asks again, but not one by the client itself', async () => {
  const { screen, signIn, shows, restart, window } = await openClient('', { user: null })
  await signIn(clerk)
  await shows('待办')
  await screen.getByRole('button', { name: '我的' }).click()

  // A changed document object proves that the client has loaded itself anew, which the user must
  // survive without signing in.
  const light = window().document
  await screen.getByRole('switch', { name: '黑夜模式' }).click()
  await screen.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => window().document !== light).toBe(true)
  await shows('退出登录')

  await restart()
  await shows('记住密码')
})

test('a remembered account stays so beside one that is not, and shows no companies of the other', async () => {
  const finance = '13800000017'
  const { screen, signIn, shows, restart } = await openClient('', { user: null })
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).click()
  async function signOut() {
    await shows('待办')
    await tap('我的')
    await tap('退出登录')
    await tap('确认')
    await shows('记住密码')
  }
  await screen.getByRole('checkbox', { name: '记住密码' }).click()
  await signIn(finance)
  await signOut()

  await screen.getByRole('tab', { name: '验证码登录' }).click()
  await screen.getByLabelText('手机号').fill(manager)
  await tap('获取验证码')
  await screen.getByRole('textbox', { name: '验证码' }).fill('123456')
  await tap('登录')
  await signOut()
  // The manager signed in last but was not remembered, so the form offers the remembered account,
  // and no company choice of the manager's.
  await expect.element(screen.getByLabelText('手机号')).toHaveValue(finance)
  expect(screen.getByRole('combobox').elements()).toEqual([])

  // Typing another number must also empty the password that was filled in for the remembered one.
  await screen.getByLabelText('手机号').fill(manager)
  await expect.element(screen.getByRole('textbox', { name: '密码' })).toHaveValue('')
  await screen.getByRole('textbox', { name: '密码' }).fill(rightPassword)
  await screen.getByRole('checkbox', { name: '记住密码' }).click()
  await tap('登录')
  await signOut()
  await tap('已记住的账号')
  await tap(finance)
  await expect.element(screen.getByRole('textbox', { name: '密码' })).toHaveValue(rightPassword)
  // A remembered password can be used but not revealed.
  expect(screen.getByRole('button', { name: '显示密码' }).elements()).toEqual([])
  await tap('登录')
  await shows('待办')
  await restart()
  await shows('待办')
})

test('a tab that is loaded anew says in which company it is when another one has changed that', async () => {
  const { shows, text, restart } = await openClient('views/my/my')
  await shows('退出登录')
  await signInElsewhere(manager, teaShop)
  await restart()
  await shows('当前公司：苏州听泉茶业有限公司')
  // The notice belongs to the first load after the change; a second restart no longer shows it.
  await restart()
  await shows('退出登录')
  expect(text()).not.toContain('当前公司')
})
