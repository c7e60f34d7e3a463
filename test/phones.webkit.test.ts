/*
 * Runs the app in WebKit, the engine of iPhone browsers, and is skipped where that is not
 * installed. signInOnPhone gives each test a signed-in page with helpers that tap, type and run
 * scripts in it; ask prepares, awaits and releases answers of the server. Checks poll through
 * vi.waitFor, because the page works on its own time.
 */
import { expect, test, vi } from 'vitest'
import { openInWebKit } from './webkit.ts'
import { hasWebKit } from '../scripts/browsers.mjs'

async function signInOnPhone() {
  const phone = await openInWebKit()
  const { tap, type, shows } = phone
  await type('手机号', '13800000002')
  await type('密码', 'Tiv-sample-1')
  await tap('同意')
  await tap('登录')
  await shows('待办')
  return phone
}

test.skipIf(!hasWebKit())('on iPhones, one signs in, stores an order with a picture and a line, and goes back, also from another site', async () => {
  const { tap, type, pick, sees, shows, mark, run, goBack } = await signInOnPhone()

  await run(`location.hash = '#/views/universal/home/universal-home?entity=SalesOrder&entityName=销售订单'`)
  await tap('新增')
  await type('客户', '有限公司')
  await tap('有限公司')
  await tap('下单日期')
  await tap('确认')
  await type('产品', '伺服电机')
  await tap('伺服电机')
  await type('数量', '3')

  // Measures whatever has the focus, so it counts on type having left the focus in the field.
  const height = () => run<number>('return document.activeElement.clientHeight')
  await type('备注', '加急')
  const line = await height()
  // Five times seven characters make the note long enough for a second line. The field has to grow
  // to exactly twice the height of one line.
  await type('备注', '，客户改了数量'.repeat(5))
  await vi.waitFor(async () => expect(await height()).toBe(2 * line), 10_000)

  await tap('添加图片')
  await tap('从手机相册选择')
  const picture = (width: number) => vi.waitFor(async () =>
    expect(await run(`return document.querySelector('img[src$="/hd_default.jpg"]')?.naturalWidth`)).toBe(width), 10_000)
  await pick('public/static/hd_default.jpg')
  await sees('图片1')
  // Its tile has a small copy, the record the whole one.
  await picture(400)
  await tap('保存')
  await tap('订单审批')
  // The quantity of 3 went through the form to the server and came back as this total.
  await shows('5,301.00')
  await shows('陈思远')
  await picture(640)
  await mark(await run<string>('return document.querySelector(".field-lines__link").innerText'))

  await goBack()
  await shows('笔记录')
  await shows('5,301.00')

  // The open sorting is a layer of its own: the first step back closes it and keeps the list.
  await tap('排序')
  await shows('升序')
  await goBack()
  // Loads another document, so the app may have to start anew on the way back. The number of open
  // layers then has to come from the state of the history entry: sorting opened once more makes it
  // 1.
  await run(`location.assign('/privacy_agreement.html')`)
  await shows('隐私协议')
  await goBack()
  await tap('排序')
  // Not what lies ahead since then.
  await vi.waitFor(async () => expect(await run('return history.state?.layers')).toBe(1), 10_000)
})

test.skipIf(!hasWebKit())('on iPhones, a word that is being composed is posted, too, and keys write nothing into what is on its way', async () => {
  const { tap, type, compose, press, ask, shows, run } = await signInOnPhone()
  await run(`location.hash = '#/views/communal/add-communal?entity=Activity&type=1&name=电话沟通'`)
  await type('事由', '已发货')
  // Leaves the composition unfinished on purpose. Its text stands behind the typed one and has to
  // be sent with it, though no key has confirmed it.
  await compose('4f60')
  const path = '/gw/event/addActivityAndShare'
  await ask('next', { path, held: true })
  await tap('提交')
  await ask('asked', { path })
  // While the answer is held, the form is inert. The focus must have left it, or the 9 that is
  // pressed next could still land in the text.
  await vi.waitFor(async () => expect(await run('return document.activeElement.closest("[inert]")')).toBeNull(), 10_000)
  await press('9')
  expect(await run(`return document.querySelector('[aria-label=事由]').value`)).toBe('已发货u4f60')
  await ask('release', { path })
  await shows('创建数据成功')
  await run(`location.hash = '#/views/communal/index?pageMarkup=Activity&pageMarkupName=跟进'`)
  await shows('已发货u4f60')
})
