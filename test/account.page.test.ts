/*
 * Drives the client through registering, signing in, changing passwords and companies, and editing
 * a profile, and reads the results off the screen as a user would. Each test opens its own client;
 * its steps build on one another, so a name or password set early is what later steps rely on.
 * Answers are dropped, held or replaced before the tap that asks for them. The imported signIn
 * changes the user without going through the page's form.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { clerk, isAsked, loseAnswer, manager, openClient, password, prepareReply, releaseReply, signIn, teaShop } from './client.ts'

const company = '宁波海风贸易有限公司'
const name = '陈远航'
/** The manager's number as phones fill it in. */
const filledIn = '\u202a+86 138-0000-0001\u202c'

test('whoever forgets to agree is led to that line, and reads why below it, on the smallest phones too', async () => {
  await page.viewport(320, 568)
  const { screen, window } = await openClient('', { user: null })
  await screen.getByRole('button', { name: '登录', exact: true }).click()
  const message = screen.getByText('请先勾选用户协议和隐私协议')
  await expect.element(message).toBeVisible()
  // Focus must have moved to the checkbox of the agreement, since its label is the line that is
  // measured.
  const line = window().document.activeElement!.closest('label')!.getBoundingClientRect()
  const { top, bottom } = message.element().getBoundingClientRect()
  // The line may not be scrolled off the top, the message starts below it, and it ends within the
  // 568 pixels of the viewport.
  expect([line.top >= 0, top >= line.bottom, bottom <= 568]).toEqual([true, true, true])
  await page.viewport(375, 812)
})

test('a company registers; its manager gets a new name and new passwords, changes company and leaves no trace', async () => {
  const { screen, shows, window } = await openClient('views/register/index', { user: null })
  const tap = (label: string) => screen.getByRole('button', { name: label, exact: true }).click()
  const type = (label: string, text: string) => screen.getByRole('textbox', { name: label, exact: true }).fill(text)

  // Hides the imported signIn within this test: this one fills in the form on the page and ends on
  // 我的, where the steps after it begin.
  async function signIn(secret: string) {
    await type('密码', secret)
    await tap('登录')
    await shows('待办')
    await tap('我的')
  }

  await screen.getByRole('checkbox', { name: '同意' }).click()
  await type('企业名称', company)
  await type('真实姓名', '陈思远')
  // Whoever copies a text often copies a space, too.
  await type('登录密码', 'Haifeng1 ')
  await type('手机号码', filledIn)
  await tap('获取验证码')
  await type('验证码', '123456')
  // With the answer to the registration lost, the client still has to reach the sign-in page, and
  // the account has to work there.
  loseAnswer(window(), '/login/updateNewUserProfileInMobilePhone')
  await tap('注册')

  await shows('记住密码')
  await type('手机号', filledIn)
  await tap('全部公司')
  await tap(company)
  await screen.getByRole('checkbox', { name: '同意' }).click()
  await screen.getByRole('checkbox', { name: '记住密码' }).click()
  // Registration was given this password with a blank at its end; signing in without it shows that
  // the blank was not kept.
  await signIn('Haifeng1')

  await screen.getByRole('button', { name: '陈思远' }).click()
  await tap('编辑')
  await screen.getByRole('textbox').first().fill(name)
  await tap('保存')
  await shows('编辑成功')
  await shows('未填写')
  await tap('返回')
  await shows(`${name}\n总经办 · ${company}`)
  await tap('首页')
  await shows(`${name}，您好`)
  await tap('我的')

  await tap('修改密码')
  await type('原始密码(注意大小写)', 'Haifeng1')
  await type('新密码(6-18位,必须包含大小写字符及数字)', 'Haifeng2')
  await type('确定新密码(6-18位,必须包含大小写字符及数字)', 'Haifeng2')
  loseAnswer(window(), '/gw/user/ResetPassWord')
  await tap('确定')
  await shows('密码修改成功')
  await signIn('Haifeng2')
  await tap('退出登录')
  await tap('确认')

  await tap('忘记密码')
  await type('请输入登录账号(手机号/邮箱)', filledIn)
  await tap('全部公司')
  await tap(company)
  await tap('下一步')
  await type('验证码', '123456')
  await tap('下一步')
  await type('请输入新密码', 'Haifeng3 ')
  await type('再次输入新密码', 'Haifeng3')
  // Two answers get lost, so the first tap ends in a failed connection. The second tap has to
  // succeed with the same input, even if the first one already stored the new password.
  loseAnswer(window(), '/appLogin/login')
  loseAnswer(window(), '/appLogin/updateUserPassword')
  await tap('确定')
  await shows('网络连接失败')
  await tap('确定')
  await shows('修改成功')
  await signIn('Haifeng3')

  await tap('切换公司')
  await type('请输入密码', ` ${password}`)
  await tap('确定')
  await tap('我的')
  // The old name is right here: the profile was changed in the other company, and this one keeps
  // its own.
  await shows('陈思远\n总经办 · 杭州云杉机电有限公司')
  await tap('退出登录')
  await tap('确认')
  await shows('记住密码')
  await expect.element(screen.getByRole('combobox')).toHaveValue('杭州云杉机电有限公司')

  // Spreading the storage copies its entries into a plain object that can be searched as one text.
  // The prefix Haifeng covers all three passwords of this test.
  const kept = JSON.stringify({ ...window().localStorage })
  for (const secret of [manager, name, '陈思远', 'Haifeng', 'Tiv-sample']) expect(kept).not.toContain(secret)
  expect(kept).toContain('sealed:user_list')
  expect(kept).toContain('app_list')
  expect(kept).not.toContain('sealed:userinfo')
})

test('whom the messenger sends signs in once; from then on the messenger’s code is enough', async () => {
  const arrival = 'views/my/my?type=qyWeChat&code=wx-lin'
  // The client's own signIn gets another name here, because the imported one is needed further
  // down.
  const { screen, signIn: enter, shows, window, restart } = await openClient(arrival, { user: null })
  await screen.getByRole('button', { name: '绑定', exact: true }).click()
  await enter(clerk)
  await shows('待办')

  window().location.hash = `#/${arrival}`
  // On another phone.
  window().localStorage.removeItem('clientInfo')
  await restart()
  await shows('林晓雯')
  await expect.poll(() => window().performance.getEntriesByType('resource').some(({ name }) => name.includes('UniPushbindUserId'))).toBe(true)
  // The code has to be gone from the address once it has been used.
  expect(window().location.href).not.toContain('wx-lin')

  // Now someone else is signed in when the code of 林晓雯 arrives. The client has to ask first, and
  // cancelling keeps 陈思远.
  await signIn(manager, '1001')
  window().location.hash = `#/${arrival}`
  await restart()
  await shows('以“林晓雯”（杭州云杉机电有限公司）登录')
  await screen.getByRole('button', { name: '取消' }).click()
  await shows('陈思远')
})

test('a tab that is loaded anew says so when its user has changed to another company elsewhere', async () => {
  const { shows, text, restart } = await openClient('views/my/my')
  await shows('杭州云杉机电有限公司')
  await restart()
  await shows('杭州云杉机电有限公司')
  // Loading anew without a change must stay silent; otherwise the message at the end would prove
  // nothing.
  expect(text()).not.toContain('当前公司')
  await signIn(manager, teaShop)
  await restart()
  await shows('当前公司：苏州听泉茶业有限公司')
})

test('a profile that is stored after its user went back moves no other page, and is shown there', async () => {
  const { screen, shows, text, window, goBack } = await openClient('views/my/information')
  await screen.getByRole('button', { name: '编辑' }).click()
  await shows('女')
  await screen.getByRole('textbox').first().fill(name)
  const path = '/gw/user/userAddORUpdate'
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '保存' }).click()
  await isAsked(path)
  // This key is pressed while the profile is on its way. The pattern below wants a line break
  // right after the name, so a 9 added to it would be noticed.
  await userEvent.keyboard('9')
  await goBack()
  await screen.getByRole('button', { name: '确认' }).click()
  await releaseReply(path)
  await shows('“个人信息”编辑成功')
  await expect.poll(text).toMatch(new RegExp(`${name}\n`))
  // Leaves time for a page that closes with a delay; only then does an unchanged address mean
  // something.
  await new Promise(resolve => setTimeout(resolve, 1700))
  expect(window().location.hash).toBe('#/views/my/information')
})

test('a profile and a report that failed say so, and come when they are asked for again', async () => {
  const { screen, shows, text, window } = await openClient('views/my/my')
  await shows('总经办')
  await prepareReply({ path: '/gw/entity/adv-queryZn', status: 500 })
  await screen.getByRole('button', { name: '陈思远' }).click()
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('未填写')
  window().history.back()

  await prepareReply({ path: '/gw/analysis/GetAnalysisExecute', reply: { error_code: 1, error_msg: '服务器忙' } })
  await screen.getByText('统计分析').click()
  await shows('服务器忙')
  // A failed report must not pass for one without data.
  expect(text()).not.toContain('暂无相关数据')
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect.element(screen.getByRole('img', { name: '重点客户' })).toBeVisible()
})
