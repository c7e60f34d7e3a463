/*
 * Drives the client in a browser, typing codes into its scanner or following links that carry
 * them, and checks what the user then reads and where the client goes. Codes are mostly typed by
 * hand through openScanner, so no camera is needed; one test draws bars for a stubbed camera, and
 * the last three read a poster back with readCode. Where timing matters, a reply is prepared as
 * held, the request awaited with isAsked, the user moved elsewhere, and the reply then released.
 * Steps within a test build on each other: an order shipped or a guest signed in by one code
 * changes what the next code meets.
 */
import { expect, onTestFinished, test } from 'vitest'
import { isAsked, loseAnswer, manager, openClient, password, prepareReply, releaseReply } from './client.ts'
import { readCode } from '@/platform/scanner/readCode.ts'

/** The client on a page with a scanner, and a way to type a code in. */
async function openScanner(address: string, opener: string) {
  const client = await openClient(address)
  const { screen } = client
  return {
    ...client,
    // Starts from a page where the opener shows, and returns once the code is submitted, not once
    // it is handled; so callers wait for the outcome with shows or a poll.
    async type(code: string) {
      await screen.getByRole('button', { name: opener }).click()
      await screen.getByRole('button', { name: '手动输入' }).click()
      await screen.getByPlaceholder('二维码或条形码的内容').fill(code)
      await screen.getByRole('button', { name: '确定' }).click()
    },
  }
}

test('the code of an order opens it; what is no code of a record, or would have the phone change one, is refused', async () => {
  const { shows, type, window } = await openScanner('', '扫一扫')
  await type('https://example.com/')
  await shows('二维码不符合规则')
  await type('view:005-100199999')
  await shows('数据未匹配')
  // The prefix is that of a desktop sign-in, yet the address asks to delete a record: the path
  // decides, and the answer is the same as for a foreign address.
  await type('TIV@@qrCodeUrl=https://other.example/gw/customentity/delete?entity=SalesOrder&record_id=005-100100420&qrCodeUid=1')
  await shows('二维码不符合规则')
  await type('view:005-100100420')
  await shows('年度框架订单')
  window().history.back()
  await type('update:005-100100420:ship')
  await shows('扫码失败，订单已发货或已结束')
})

test('the bars on goods are read at arm’s length', async () => {
  const { screen, shows, window } = await openClient()
  // Digits are widths, taking turns as bar and gap, a bar first. The string begins 1, 1, 1, 3: a
  // bar, a gap and a bar of 1.6 units each, then a gap of 4.8.
  const bars = '11131121123122211232122121311111321113121231131211141411111'
  // Unasked, cameras give the fewest pixels.
  window().navigator.mediaDevices.getUserMedia = async wanted => {
    const { width = { ideal: 640 }, height = { ideal: 480 } } = wanted!.video as { width?: { ideal: number }; height?: { ideal: number } }
    const canvas = Object.assign(document.createElement('canvas'), { width: width.ideal, height: height.ideal })
    const pen = canvas.getContext('2d')!
    // Drawing is in units of a picture 720 high, whatever size was asked for. At the default of
    // 480 rows the narrowest bar is 1.6 × 480 / 720, about 1.07 pixels; at 720 rows it has its
    // full 1.6.
    pen.scale(height.ideal / 720, height.ideal / 720)
    // The stream takes a new frame when the canvas is drawn on, so a single drawing would leave
    // the scanner without further pictures.
    const drawing = setInterval(() => {
      pen.fillStyle = '#fff'
      pen.fillRect(0, 0, 1280, 720)
      pen.fillStyle = '#000'
      let x = 400
      for (const [index, bar] of [...bars].entries()) {
        if (index % 2 === 0) pen.fillRect(x, 300, Number(bar) * 1.6, 120)
        x += Number(bar) * 1.6
      }
    }, 100)
    onTestFinished(() => clearInterval(drawing))
    return canvas.captureStream()
  }
  await screen.getByRole('button', { name: '扫一扫' }).click()
  // The refusal is the proof here: the bars name no record, but the client must have read them to
  // say so.
  await shows('二维码不符合规则')
})

test('codes change one order after the other; what a link would change, it changes only when the user agrees', async () => {
  const { screen, shows, text, type, window, goBack } = await openScanner(
    'views/universal/detail/universal-detail?entity=SalesOrder&entityId=005-100100419&name=销售订单', '继续扫一扫')
  await shows('待确认')
  window().location.hash = '#/views/scan/index?recordId=005-100100419&ruleId=ship'
  await shows('继续吗')
  await screen.getByRole('button', { name: '取消' }).click()
  await shows('没有更改')
  await type('view:005-100100420')
  await shows('扫码错误')
  await type('update:005-100100419:ship')
  await shows('扫码成功')
  // The order is shipped by now, and the answer to the second try gets lost. The client cannot
  // know the outcome, so it must not speak of failure.
  loseAnswer(window(), '/gw/QRCodeRule/update')
  await type('update:005-100100419:ship')
  await shows('操作可能已经生效')
  expect(text()).not.toContain('扫码失败')
  await goBack()
  await shows('已发货')
})

test('whoever went back while a code was at work reads that it was refused', async () => {
  const { shows, type, goBack } = await openScanner('', '扫一扫')
  const path = '/gw/QRCodeRule/update'
  await prepareReply({ path, held: true })
  await type('update:005-100100420:ship')
  // Wait until the request has left; going back earlier could leave the page before the code was
  // at work.
  await isAsked(path)
  await goBack()
  await shows('您好')
  await releaseReply(path)
  await shows('扫码失败，订单已发货或已结束')
})

test('an address that says the same as a code changes nothing until the user agrees', async () => {
  const { screen, shows, window } = await openClient('views/home/index')
  const follow = async (url: string, question: string) => {
    await shows('客户管理')
    // The codes have ?, = and @ of their own; unencoded, they would mix with the query of the
    // address that carries them.
    window().location.hash = `#/views/share/handlePageUrl?url=${encodeURIComponent(url)}`
    await shows(question)
    const cancel = screen.getByRole('button', { name: '取消' })
    await cancel.click()
    await expect.element(cancel).not.toBeInTheDocument()
  }
  await follow('signin@id=211-100100003', '此链接会完成会议签到')
  await follow(`${location.origin}/s/1?signin@id=211-100100003`, '此链接会完成会议签到')
  await follow('tiv@@qrCodeUrl=https://other.example/login/desktop?qrCodeUid=1', '此链接会在一台电脑上登录您的账号')
  // Comes last, because cancelling it ends on a page of its own, which has to be left before the
  // home page is back.
  await follow('update:005-100100419:ship', '此链接会更改一条数据')
  await shows('没有更改')
  await screen.getByRole('button', { name: '返回' }).click()
  await shows('客户管理')
})

test('a desktop is signed in to the present company once the user agrees, by their own server, whatever server the code names', async () => {
  const { screen, shows, type } = await openScanner('views/my/replace-version?loginType=2', '扫一扫')
  await screen.getByRole('button', { name: '杭州云杉机电有限公司' }).click()
  await screen.getByRole('button', { name: '苏州听泉茶业有限公司' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  const { data: code } = await (await fetch('/login/desktop')).json() as { data: string }
  // other.example cannot sign anybody in, so the success below shows that the client asked its own
  // server.
  await type(code.replace(location.host, 'other.example'))
  await shows('登录TIV电脑端')
  await screen.getByRole('button', { name: '确认登录' }).click()
  await shows('登录成功')
  await type(code)
  await shows('二维码过期,请重新扫码。')
})

test('a desktop that is signed in late closes no page that the user opened meanwhile', async () => {
  const { screen, shows, type, window, goBack } = await openScanner('', '扫一扫')
  const { data: code } = await (await fetch('/login/desktop')).json() as { data: string }
  const path = '/gw/qrCodeState/update'
  await type(code.replace('/login/desktop', path))
  await shows('登录TIV电脑端')
  // Held from here on, not before typing: the look-up that opens this page asks the same path, and
  // would have taken the prepared reply.
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '确认登录' }).click()
  await goBack()
  await screen.getByRole('button', { name: /^消息/ }).click()
  await releaseReply(path)
  await shows('登录成功')
  expect(window().location.hash).toBe('#/views/news/index')
})

test('a code that is looked up late opens no page over the one that the user opened meanwhile', async () => {
  const { shows, type, window, goBack } = await openScanner('', '扫一扫')
  const { data: desktop } = await (await fetch('/login/desktop')).json() as { data: string }
  const signsIn = '/gw/qrCodeState/update'
  for (const [code, path] of [['view:005-100100420', '/gw/get/entityInfo'], [desktop.replace('/login/desktop', signsIn), signsIn]] as const) {
    await prepareReply({ path, held: true })
    await type(code)
    await isAsked(path)
    window().location.hash = '#/views/my/about'
    await shows('隐私')
    await releaseReply(path)
    // There is nothing to wait for when no page opens, so half a second gives a late one time to
    // appear.
    await new Promise(resolve => setTimeout(resolve, 500))
    expect(window().location.hash).toBe('#/views/my/about')
    await goBack()
    await shows('您好')
  }
})

test('codes sign guests in, whom the home page counts; a second time only when the user insists; and lead to web forms', async () => {
  const { screen, shows, text, type, window } = await openScanner('', '扫一扫')
  await type('signin@id=211-100100040')
  await shows('尚未分配小组')
  await expect.poll(text).toMatch(/生产中订单\s+\d/)
  // Prepared after the home page has shown its first count, so that 7654 can come only from a
  // later one.
  await prepareReply({ path: '/gw/analysis/GetNumberAnalysisExecute', times: 4, reply: { data: { result: '7654' } } })
  await type('signin@id=211-100100003')
  await shows('签到成功')
  await shows('智能制造客户年会')
  window().history.back()
  await expect.poll(text).toMatch(/生产中订单\s+7,?654/)
  await type(`${location.origin}/s/1?signin%40id%3D211-100100003`)
  await shows('已经完成签到')
  await screen.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '取消' }).click()
  await type(`${location.origin}/s/1`)
  await expect.poll(() => window().location.hash).toMatch(/render-index\?.*entityName=e__bm.*&entityId=210-100100001$/)
  window().history.back()
  await type('tiv@110-00000000-0000-0000-0000-000000000001@210-100100002')
  await expect.poll(() => window().location.hash).toMatch(/&entityId=210-100100002$/)
})

test('a guest sees the invitation of their link without an account, and no other', async () => {
  const { shows, window } = await openClient('', { user: null })
  await shows('登录')
  const ask = async <Data>(path: string, init?: RequestInit) => (await (await fetch(path, init)).json() as { data: Data }).data
  const { loginToken } = await ask<{ loginToken: string }>(`/appLogin/login?mobilePhone=${manager}&password=${password}&organizationId=1001`)
  const { token } = await ask<{ token: string }>(`/gw/sysSetting/GetFormToken?loginToken=${loginToken}`)
  const page = (id: string) => `#/views/previewInfo/index?formToken=${token}&entityId=${id}`
  const longUrl = `${location.origin}/${page('211-100100003')}`
  // Both addresses below carry the same token, but a short link is made for this one alone; the
  // page of the other guest stays closed.
  await ask(`/gw/baidu/shorturl?loginToken=${loginToken}`, { method: 'POST', body: JSON.stringify({ longUrl }) })
  window().location.hash = page('211-100100003')
  await shows('会展中心3号厅')
  await shows('13800000005')
  window().location.hash = page('211-100100004')
  await shows('您没有权限查看')
})

// As on many phones: a reader by name only, with nothing behind it.
Object.assign(window, { BarcodeDetector: { getSupportedFormats: async () => [] } })

/** The client on a page with a poster, and what the poster's code says. */
async function openPoster(page: string, entity: string, entityId: string) {
  // Stops at the home page, so that a test can prepare replies before open() leads to the poster.
  const client = await openClient('views/home/index')
  await client.shows('应用')
  return {
    ...client,
    open: () => void (client.window().location.hash = `#/views/universal/detail/${page}?entity=${entity}&entityId=${entityId}`),
    async code() {
      const poster = client.screen.getByRole('img', { name: /码$/ })
      await expect.element(poster).toBeVisible()
      // Reads the code from the pixels of the picture itself, as a phone would, not from the data
      // that it was made of.
      return readCode(await (await fetch((poster.element() as HTMLImageElement).src)).blob())
    },
  }
}

test('the code of a course leads to its form, by the long address when there is no short one', async () => {
  const { open, code } = await openPoster('sign-in-code', 'e__xm', '210-100100001')
  await prepareReply({ path: '/gw/baidu/shorturl', status: 500 })
  open()
  // The space before the end belongs to what the code holds.
  expect(await code()).toMatch(/h5-form\/index\.html#\/views\/share\/applets\/loadPage\?.*&entityId=210-100100001&oid=1001 $/)
})

test('an invitation without a picture has a poster, and a code without an address signs the guest in', async () => {
  const { open, code } = await openPoster('entrance-code', 'e__yyjl', '211-100100003')
  await prepareReply({ path: '/gw/genericEntity/GetEntityDataV2', reply: { data: { entityMessage: [{ fieldName: 'c__kehutouxiang', label: null }] } } })
  // A reply that succeeds without an address, unlike the status 500 above: then the code holds the
  // bare sign-in text instead of a long address.
  await prepareReply({ path: '/gw/baidu/shorturl', reply: { data: null } })
  open()
  expect(await code()).toBe('signin%40id%3D211-100100003')
})

test('the code of an invitation also signs the guest in; a poster that was not published can be published again', async () => {
  const { open, code, window, screen, shows } = await openPoster('entrance-code', 'e__yyjl', '211-100100003')
  const copied: string[] = []
  Object.assign(window(), { messengerHost: {} })
  window().navigator.clipboard.writeText = async text => void copied.push(text)
  open()
  expect(await code()).toMatch(/\/s\/\d+\?signin%40id%3D211-100100003$/)

  await prepareReply({ path: '/gw/file/upload-direct', reply: { error_code: 1, error_msg: '存储空间已满' } })
  const copy = screen.getByRole('button', { name: '保存到相册' })
  await copy.click()
  await shows('存储空间已满')
  // The picture took so long that the browser does not copy any more.
  Object.defineProperty(window().navigator, 'userActivation', { value: { isActive: false } })
  await copy.click()
  await shows('链接已生成')
  // Without a recent user action nothing is copied; the link waits for the click on 复制, which is
  // one.
  expect(copied).toEqual([])
  await screen.getByRole('button', { name: '复制' }).click()
  await shows('复制成功')
  expect((await fetch(copied[0]!)).headers.get('Content-Type')).toContain('image/png')
})
