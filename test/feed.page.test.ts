/*
 * Drives the client through its screens like a user and checks what feeds, items, votes and
 * approvals show afterwards. A test opens the client at a route, acts by taps and typing, and
 * waits for texts to appear, since replies and redraws come later than the tap. Failures and slow
 * answers are arranged through prepareReply, which has to run before the step that sends the
 * request. The small helpers at the top build routes, find visible cards, open one of them, and
 * let another session change data on the server. Elements are mostly looked up anew on use,
 * because lists are redrawn between steps.
 */
import { expect, test } from 'vitest'
import { chooseFiles, clerk, frames, isAsked, openClient, password, prepareReply, releaseReply, turnToTomorrow } from './client.ts'
import { pause } from '@/platform/index.ts'

/**
 * The route has no leading "#/": openClient takes it like this, while tests that write to
 * location.hash put it in front. What comes in more is appended as it stands, so it must start
 * with "&" and be encoded already.
 */
const feed = (kind: string, name: string, more = '') => `views/communal/index?pageMarkup=${kind}&pageMarkupName=${name}${more}`

/**
 * Cards that are in the document but not rendered are left out, so an index counts the rendered
 * cards in document order. The array is a snapshot; call again after the list may have changed.
 */
const cardsIn = (window: Window) => [...window.document.querySelectorAll<HTMLElement>('.item-card')].filter(card => card.checkVisibility())

/** What somebody sends meanwhile, from another phone. */
async function sendAs(mobilePhone: string, path: string, query: Record<string, string>, body: object) {
  // This signs in separately and uses its own token, so the session of the client under test is
  // not involved.
  const signedIn = await fetch(`/appLogin/login?${new URLSearchParams({ mobilePhone, password, organizationId: '1001' })}`)
  const { data: { loginToken } } = await signedIn.json() as { data: { loginToken: string } }
  const sent = await fetch(`${path}?${new URLSearchParams({ loginToken, ...query })}`, { method: 'POST', body: JSON.stringify(body) })
  // A refused change fails here, instead of later as a text that never appears.
  expect(await sent.json()).toMatchObject({ error_code: 0 })
}

/** Texts can be selected: the rest of a card opens it. */
const open = (card: HTMLElement) => card.querySelector<HTMLElement>('.item-author__name')!.click()

test('a refused like changes nothing, and the next tap likes once; from one post the user goes on to the next', async () => {
  const { screen, shows, text, window, hasLeftPanels } = await openClient(feed('Fresh', '动态'), { user: clerk })
  await shows('部门团建去哪里？')
  // The lookup runs again at every use. The label is matched by its beginning, and the text of the
  // button is the number of likes.
  const like = () => cardsIn(window())[1]!.querySelector<HTMLElement>('[aria-label^="点赞"]')!
  const before = Number(like().textContent)
  // The refusal is used up by the first tap, so the taps after it reach the normal answer.
  await prepareReply({ path: '/gw/event/addActivityRelated', reply: { error_code: 1, error_msg: '服务器忙' } })
  like().click()
  await shows('服务器忙')
  expect(like().getAttribute('aria-pressed')).toBe('false')
  like().click()
  // Two taps follow each other without waiting. With 5 likes before, the count must become 6:
  // neither 7, nor 5 again because the second tap took the like back.
  like().click()
  await expect.poll(() => Number(like().textContent)).toBe(before + 1)
  expect(like().getAttribute('aria-pressed')).toBe('true')

  open(cardsIn(window())[1]!)
  await expect.element(screen.getByRole('button', { name: '已赞' })).toBeVisible()
  await screen.getByRole('button', { name: '下一条' }).click()
  await expect.element(screen.getByRole('button', { name: '点赞', exact: true })).toBeVisible()
  // Resource entries carry the full URL, so a query can be recognised by a word among its
  // parameters. Clearing the entries before a step makes the count cover that step alone.
  const questionsFor = (part: string) =>
    window().performance.getEntriesByType('resource').filter(({ name }) => name.includes('GetQueryListView') && name.includes(part))
  window().performance.clearResourceTimings()
  await screen.getByRole('button', { name: '点赞', exact: true }).click()
  await shows('(已赞过)')
  expect(questionsFor('MyLike')).toHaveLength(1)
  await screen.getByRole('button', { name: '评论', exact: true }).click()
  await expect.poll(() => window().document.querySelectorAll('.entry-row p').length).toBe(2)
  await screen.getByRole('textbox', { name: '评论内容' }).fill('我来回答')
  window().performance.clearResourceTimings()
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('我来回答')
  expect(questionsFor('parentCommentId')).toHaveLength(1)
  await hasLeftPanels()
  window().history.back()
  // The item opened was card 1 and "下一条" led to card 2, so that is where the new comment must
  // show: the 2 comments found there plus the one just sent make 3. One step back reaches the
  // feed, although two items were seen.
  await expect.poll(() => cardsIn(window())[2]!.querySelector('[aria-label^="评论"]')!.textContent).toBe('3')
  expect(text()).not.toContain('没有读取权限')
})

test('an item is left only by those who may not read it; what else goes wrong is told, and can be tried again', async () => {
  const { screen, shows, text, window } = await openClient('', { user: clerk })
  // The client starts elsewhere so that both failures are in place before the feed asks for its
  // items and its types. One tap on reload must then bring back both.
  for (const path of ['/gw/event/GetQueryListView', '/gw/fresh/GetFreshTypeMenus']) await prepareReply({ path, status: 502 })
  window().location.hash = `#/${feed('Fresh', '动态')}`
  await screen.getByRole('main', { name: '动态' }).getByRole('button', { name: '重新加载' }).click()
  await shows('部门团建去哪里？')
  await expect.element(screen.getByRole('button', { name: '公告', exact: true }).first()).toBeVisible()
  const address = () => window().location.hash
  open(cardsIn(window()).find(card => card.textContent.includes('部门团建去哪里？'))!)
  await shows('打赏 1')
  // The address is taken once the item is shown, to tell later whether the user was kept on it or
  // sent away.
  const item = address()
  const reopen = async (reply: object) => {
    // The reply is prepared before the reload because the privileges are checked while the item
    // loads again.
    await prepareReply({ path: '/gw/entity/EntityCheckPrivileges', reply })
    window().location.reload()
  }
  await reopen({ error_code: 1, error_msg: '服务器正在维护' })
  await shows('服务器正在维护')
  expect(text()).not.toContain('没有读取权限')
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('部门团建去哪里？')
  expect(address()).toBe(item)
  // Here the server answers properly that reading is not allowed. Unlike the error above, this
  // must lead away from the item.
  await reopen({ data: { read: false } })
  await shows('没有读取权限')
  await expect.poll(address).not.toBe(item)
})

test('ticks belong to their vote; whoever voted sees how it stands, also where nobody is named', async () => {
  const { screen, shows, window } = await openClient(feed('Fresh', '动态'), { user: clerk })
  // Cards have such a button, too, and may be there before the types.
  await screen.getByRole('navigation').first().getByRole('button', { name: '投票', exact: true }).click()
  await shows('年会安排在哪一天比较合适？')
  const vote = (index: number) => cardsIn(window())[index]!
  const cast = (index: number) => vote(index).querySelector<HTMLElement>('.base-button')!.click()
  const options = (index: number) => [...vote(index).querySelectorAll<HTMLElement>('.vote-card__option')]
  // All three options get ticked, one more than the limit of 2. Tapping the third again further
  // down unticks it, which leaves a valid choice.
  options(0).forEach(option => option.click())
  cast(0)
  await shows('超出上限,只能选择2个')
  options(0)[2]!.click()
  // The first vote still has two ticks at this moment. The second must nevertheless count as
  // empty, or the ticks would be shared between votes.
  cast(1)
  await shows('选项不能为空')
  // It counts before the server was asked how the vote stands now, and after.
  const path = '/gw/event/GetQueryListView'
  // Queries for the list are held back, so the first round of the loop sees what the client worked
  // out by itself, and the second what the server says.
  await prepareReply({ path, times: 2, held: true })
  cast(0)
  for (const isRead of [false, true]) {
    if (isRead) await releaseReply(path)
    // The expected text is there already from the first round, so polling would succeed at once on
    // the old state. The pause gives the released answer time to be drawn.
    if (isRead) await pause(300)
    await expect.poll(() => vote(0).textContent).toContain('已投票')
    expect(vote(0).textContent).toContain('投票人数4/8')
    // The votes add up to 5 with 4 voters, as one person may tick two options. The third option,
    // unticked before casting, stays at 0.
    expect(options(0).map(option => /(\d)票/.exec(option.textContent)![1])).toEqual(['3', '2', '0'])
  }
})

test('cards stay under the finger of whoever scrolls back up, also on phones that hold nothing in place', async () => {
  const { shows, window } = await openClient(feed('Fresh', '动态'), { user: clerk })
  await shows('部门团建去哪里？')
  const scroller = window().document.querySelector<HTMLElement>('.items-view .pull-list__scroller')!
  // This switches off the browser's own scroll anchoring, which would otherwise hide shifts caused
  // by rows changing their height.
  scroller.style.setProperty('overflow-anchor', 'none')
  /** How far a card on the screen moves beyond what is scrolled. */
  async function jumpAfter(step: number) {
    const card = cardsIn(window()).find(each => each.getBoundingClientRect().bottom > 400)!
    // Scrolling alone leaves this sum unchanged: a top of 500 at scroll position 1000 gives 1500,
    // and after 400 more it is 100 plus 1400, again 1500. A difference means that something above
    // the card changed its height.
    const place = () => card.getBoundingClientRect().top + scroller.scrollTop
    const before = place()
    scroller.scrollTop += step
    await frames(window(), 2)
    return Math.abs(place() - before)
  }
  const jumps: number[] = []
  while (scroller.scrollTop < 12_000) jumps.push(await jumpAfter(400))
  // The browser clamps negative positions to 0, so the loop ends exactly at the top.
  while (scroller.scrollTop) jumps.push(await jumpAfter(-400))
  // Less than one pixel is allowed for, as positions may be fractions.
  expect(Math.max(...jumps)).toBeLessThan(1)
})

test('a completed visit stays, and none of the others is skipped on the next page', async () => {
  const { screen, shows, text, window } = await openClient('views/agencyCenter/index', { user: clerk })
  await screen.getByRole('button', { name: 'OA办公' }).click()
  await screen.getByRole('button', { name: '跟进' }).click()
  await shows('当下共24个待办事项')
  await screen.getByRole('button', { name: /待办于/ }).first().click()
  await screen.getByRole('button', { name: '确认' }).click()
  await shows('当下共23个待办事项')
  // The number of open visits has dropped to 23, yet the card keeps its first place and now says
  // when it was completed.
  await expect.poll(() => cardsIn(window())[0]!.textContent).toContain('完成于')
  // The end moves down as rows come.
  await expect.poll(() => {
    // A value far beyond the end is clamped to the current end. It is set again at each poll,
    // because every page that arrives moves the end further down.
    window().document.querySelector('.items-view .pull-list__scroller')!.scrollTop = 1e5
    return text()
  }).toContain('全部已加载')
  const texts = [...window().document.querySelectorAll('.item-card__text')].map(({ textContent }) => textContent)
  // If the next page were counted from the 23 open visits, one row would fall between the pages
  // and 23 texts would remain. This relies on the 24 texts being different.
  expect(new Set(texts).size).toBe(24)
})

test('an approver hands an application on; a lost history entry is sent by the next tap alone', async () => {
  const { screen, shows, text, window } = await openClient('views/agencyCenter/index')
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('OA办公').click()
  await shows('申请一台备用笔记本电脑')
  open(cardsIn(window()).find(card => card.textContent.includes('备用笔记本'))!)
  await button('更多').click()
  await button('复议').click()
  // The search is limited to the opinion page, since a button of the same name was tapped before
  // to get there.
  const decide = screen.getByRole('main', { name: '意见' }).getByRole('button', { name: '复议' })
  await screen.getByRole('textbox', { name: '意见' }).fill('请先问问库存')
  await decide.click()
  await shows('下一审批人不能为空')
  await screen.getByRole('button', { name: /^下一审批人/ }).click()
  await screen.getByRole('searchbox').fill('施雅琴')
  await screen.getByText('施雅琴').last().click()
  // The decision itself gets through and the history entry after it fails, so the work is half
  // done when the message appears.
  await prepareReply({ path: '/gw/approval/ApprovalEntityAdd', reply: { error_code: 1, error_msg: '历史没有保存' } })
  await decide.click()
  await shows('历史没有保存')
  // This refusal is a trap: if the next tap sent the decision a second time, its message would
  // show up. The last expectation of the test proves that it did not.
  await prepareReply({ path: '/gw/event/updateActivityAndShare', reply: { error_code: 1, error_msg: '重复审批' } })
  await decide.click()
  await shows('请先问问库存')
  await shows('施雅琴待审批')
  expect(text()).not.toContain('重复审批')
})

test('an application that its author changes while somebody writes what they think of it is shown before it is decided', async () => {
  const { screen, shows, window } = await openClient('views/agencyCenter/index')
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await button('OA办公').click()
  await shows('申请一台备用笔记本电脑')
  open(cardsIn(window()).find(card => card.textContent.includes('备用笔记本'))!)
  await button('同意').click()
  const id = new URLSearchParams(window().location.hash.split('?')[1]).get('id')!
  await screen.getByRole('textbox', { name: '意见' }).fill('可以')
  // The change comes after the application was opened and the opinion typed, but before the
  // decision, so the client still holds the old text.
  await sendAs(clerk, '/gw/customentity/update', { entity: 'Approval', record_id: id }, { content: '申请三台备用笔记本电脑' })
  const decide = screen.getByRole('main', { name: '意见' }).getByRole('button', { name: '同意' })
  await decide.click()
  await shows('申请刚被修改，请核对后再决定')
  await button('确认').click()
  await shows('申请三台备用笔记本电脑')
  // The typed opinion must survive the update. The second tap then decides on the text that is now
  // on the screen.
  await expect.element(screen.getByRole('textbox', { name: '意见' })).toHaveValue('可以')
  await decide.click()
  await shows('申请已同意')
})

test('a chart leads to its items alone, until the user chooses what to see', async () => {
  // The filter travels in the address as JSON. It contains quotes and an equals sign, so it is
  // encoded before it becomes a parameter.
  const category = JSON.stringify({ filterName: '客户问答', filter: { type: 'AND', filters: [], analysisFilters: 'freshType=1' } })
  const { screen, shows, text } = await openClient(feed('Fresh', '动态', `&category=${encodeURIComponent(category)}`))
  await shows('客户想把旧设备接入')
  expect(text()).toContain('客户问答')
  expect(text()).not.toContain('部门团建')
  // The quote is part of the search text: it must lead to an empty result, not to an error.
  await screen.getByRole('searchbox').fill("团建'")
  await shows('暂无相关数据')
  await screen.getByRole('searchbox').fill('团建')
  await shows('部门团建去哪里？')
  // A search of the user's own replaces the filter from the chart, so its name is gone and items
  // outside it are found.
  expect(text()).not.toContain('客户问答')
})

test('a feed that is left while nothing was found keeps its question, and asks it again', async () => {
  const { screen, shows, window, goBack } = await openClient('views/home/index')
  await shows('应用')
  const address = `#/${feed('Activity', '跟进')}`
  window().location.hash = address
  await screen.getByRole('button', { name: '待办', exact: true }).click()
  await screen.getByRole('searchbox').fill('周末看展')
  await shows('暂无相关数据')
  await goBack()
  // An error can only appear if the feed really asks again on return. Remembering just the empty
  // result would show no reload button.
  await prepareReply({ path: '/gw/event/GetQueryListView', status: 502 })
  window().location.hash = address
  await screen.getByRole('button', { name: '重新加载' }).click()
  await shows('暂无相关数据')
  await expect.element(screen.getByRole('searchbox')).toHaveValue('周末看展')
  await expect.element(screen.getByRole('button', { name: '待办', exact: true })).toHaveAttribute('aria-current')
})

test('whoever soon opens a feed again goes on at the same card; later, or from its top, they read the news', async () => {
  const { shows, text, window, goBack } = await openClient('views/home/index', { user: clerk })
  await shows('应用')
  // As on phones that hold nothing in place.
  window().document.head.insertAdjacentHTML('beforeend', '<style>.pull-list__scroller { overflow-anchor: none }</style>')
  const path = '/gw/event/GetQueryListView'
  // Leaving the feed removes its scroller and opening it creates another, so it is looked up at
  // each use. That is also why the style above goes into the head and not onto the element.
  const scroller = () => window().document.querySelector('.items-view .pull-list__scroller')!
  const write = (content: string) =>
    sendAs(clerk, '/gw/event/addActivityAndShare', { entityName: 'Activity' }, { content, systemTypeCode: '1', finished: '1' })
  const reopen = async (meanwhile = () => {}) => {
    await goBack()
    await expect.poll(scroller).toBeNull()
    // This runs between leaving and opening, while no feed is on the screen.
    meanwhile()
    window().location.hash = `#/${feed('Activity', '跟进')}`
    await expect.poll(() => cardsIn(window()).length).toBeGreaterThan(0)
  }
  /** The first card on the screen, and its place there. */
  const place = () => {
    const card = cardsIn(window()).find(each => each.getBoundingClientRect().bottom > 200)!
    return [card.textContent, Math.round(card.getBoundingClientRect().top)]
  }
  async function readOn() {
    while (scroller().scrollTop < 8000) {
      scroller().scrollTop += 300
      await frames(window())
    }
    // The extra frames let late rows settle before the place is noted for comparison.
    await frames(window(), 20)
    return place()
  }

  window().location.hash = `#/${feed('Activity', '跟进')}`
  await expect.poll(() => cardsIn(window()).length).toBeGreaterThan(0)
  const left = await readOn()
  await write('第一条新跟进')
  window().performance.clearResourceTimings()
  await reopen()
  await frames(window(), 20)
  expect(place()).toEqual(left)
  // The new entry was written before the return, but a feed reopened soon shows the same card
  // without a single query.
  expect(window().performance.getEntriesByType('resource').filter(({ name }) => name.includes(path))).toEqual([])

  // Whoever leaves before the news are there has not read them.
  await prepareReply({ path, held: true })
  await reopen(() => turnToTomorrow(window()))
  // The query must be under way before the feed is left again, otherwise the held reply would not
  // belong to this visit.
  await isAsked(path)
  expect(scroller().scrollTop).toBe(0)
  scroller().scrollTop = 3000
  await reopen()
  await shows('第一条新跟进')
  expect(scroller().scrollTop).toBe(0)

  await write('第二条新跟进')
  await prepareReply({ path, reply: { error_code: 1, error_msg: '服务器忙' } })
  await reopen()
  await shows('服务器忙')
  // A failed refresh is told, and the items from before stay readable.
  expect(text()).toContain('第一条新跟进')
  scroller().scrollTop = 3000
  // The failed attempt does not count as having read the news, so the feed asks again even though
  // it was left at 3000.
  await reopen()
  await shows('第二条新跟进')
})

test('files of a notice and of a comment on it open where the server says that they lie', async () => {
  const { screen, shows, window } = await openClient(feed('Fresh', '动态'), { user: clerk })
  await screen.getByRole('button', { name: '公告', exact: true }).first().click()
  const opened: string[] = []
  window().open = address => {
    opened.push(String(address))
    // Returning a window makes the call look successful to code that checks for a blocked popup.
    return window()
  }
  const roster = screen.getByRole('button', { name: '元旦值班表.pdf' }).first()
  await prepareReply({ path: '/gw/file/download-url', reply: { error_code: 1, error_msg: '文件正在归档' } })
  await roster.click()
  await shows('文件正在归档')
  await roster.click()
  // One address after two taps shows that the refused tap opened nothing.
  await expect.poll(() => opened.length).toBe(1)

  // The comments as they were before this one come after it.
  const comments = '/gw/event/GetQueryListView'
  // The earlier comments are held back, so the new one is on the screen first and they have to be
  // merged around it.
  await prepareReply({ path: comments, held: true })
  open(cardsIn(window())[0]!)
  await screen.getByRole('button', { name: '评论', exact: true }).click()
  await screen.getByRole('textbox', { name: '评论内容' }).fill('补充说明见附件')
  chooseFiles(window(), '交接.txt')
  await screen.getByRole('button', { name: '添加附件' }).click()
  await shows('2B')
  await screen.getByRole('button', { name: '提交' }).click()
  await shows('补充说明见附件')
  window().performance.clearResourceTimings()
  await releaseReply(comments)
  // A resource entry appears once its response has arrived. The short pause after it leaves time
  // to draw the earlier comments, so the attachment is tapped in its final place.
  await expect.poll(() => window().performance.getEntriesByType('resource').map(({ name }) => name).join()).toContain(comments)
  await pause(100)
  await screen.getByRole('article').filter({ hasText: '补充说明见附件' }).getByRole('button', { name: '交接.txt' }).click()
  await expect.poll(() => opened.length).toBe(2)
})
