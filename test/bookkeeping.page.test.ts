/*
 * Checks how money is written down: receipts, payments, transfers between accounts and counts of
 * an account. Some tests work without a page: open builds a form on a fresh store, the test
 * changes fields, saveMoney sends them, and read fetches the stored rows for comparison. Others
 * use the real pages through openClient, and a few mix both, so that data changes behind the back
 * of an open page. saveMoney gives true once the record is stored, and null when it was stopped or
 * when its answer did not arrive. In the latter case a second call must succeed without writing a
 * second record.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { effectScope, type EffectScope, nextTick } from 'vue'
import { isAsked, loseAnswer, manager, openClient, prepareReply, releaseReply, startAfresh, teaShop } from './client.ts'
import { storage } from '@/core/storage.ts'
import { type ListRecord, queryStored } from '@/services/advQuery.ts'
import { rq_qijianlr } from '@/services/home/bookkeeping.ts'
import { useAddWater } from '@/store/modules/home/addWater/index.ts'
import { type MoneyKind, moneyKinds } from '@/store/modules/home/addWater/kinds.ts'
import { createMoneyForm, type MoneyForm } from '@/store/modules/home/addWater/moneyForm.ts'
import { saveMoney } from '@/store/modules/home/addWater/saveMoney.ts'
import { addMonth, getTime } from '@/utils/dates.ts'

async function read(entity: string, fields: string) {
  // Each kind of record names its own id field; an entity that is no kind of money falls back to
  // that of the monthly profit rows. The value is copied to id, so the tests can treat all rows
  // alike.
  const id = moneyKinds.find(kind => kind.entity === entity)?.id ?? 'c__lrbId'
  // At most 200 rows come back, so counts made with this helper hold for tables smaller than that.
  const { data } = await queryStored({ entity, fields: `${fields},${id}`, size: 200 })
  return data!.map((row): ListRecord => ({ ...row, id: String(row[id]) }))
}

// Notices need a phone to stand on.
const addPhone = () => document.body.insertAdjacentHTML('beforeend', '<div id="phone"></div>')
addPhone()

let scope: EffectScope
// Each test gets an empty store and a new scope. The scope collects the watchers that the forms
// set up, and stopping it afterwards keeps an old form from reacting to a later test.
beforeEach(() => {
  setActivePinia(createPinia())
  scope = effectScope()
})
afterEach(() => scope.stop())

async function open(type: MoneyKind['type'], id = ''): Promise<MoneyForm> {
  const store = useAddWater()
  await store.GET_ZHANG_HU()
  // The accounts are handed over as a function and not as a list, so the form also sees a list
  // that replaces the first one later. They are loaded before, and the record itself after the
  // form exists.
  const money = scope.run(() => createMoneyForm(moneyKinds.find(kind => kind.type === type)!, () => store.accounts, id))!
  await money.load()
  return money
}

const holds = ({ form }: MoneyForm, field: string) => form.control({ field })!.g_fieldValue

/**
 * The positions give 261-100200001 and so on; the empty place skips the third account.
 */
const [corporate, cash, , wechat] = ['1', '2', '3', '4'].map(position => `261-10020000${position}`)

test('an edit changes what the user touched, and nothing else', async () => {
  await startAfresh(manager, teaShop)
  const fields = 'c__yikaipiao,c__zhichuleixing,c__zhanghu,c__zhichuriqi,c__lirunbiao,c__zhaiyao,c__zhichujine'
  const before = await read('e__fkjl', fields)
  // One payment with the mark c__yikaipiao and one without a c__zhichuleixing: opening and saving
  // either must not fill in or drop such values.
  for (const payment of [before.find(({ c__yikaipiao }) => c__yikaipiao === '1')!, before.find(({ c__zhichuleixing }) => !c__zhichuleixing)!]) {
    const money = await open('fukuan', payment.id)
    money.form.change({ field: 'c__zhichujine' }, '77')
    expect(await saveMoney(money)).toBe(true)
    // The whole row is compared, not just the amount. 77 comes back as 77.00, and each other field
    // that was read must be as before.
    expect((await read('e__fkjl', fields)).find(({ id }) => id === payment.id)).toEqual({ ...payment, c__zhichujine: '77.00' })
  }
})

test.each<[string, MoneyKind['type'], Record<string, string>, string]>([
  ['what is stored as nothing is no amount', 'huikuan', { actualAmount: '0.004' }, '金额不能为空'],
  ['money does not go where it comes from', 'zhuanzhang', { c__tiaobojine: '800', c__huichuzhanghu: cash!, c__huiruzhanghu: cash! }, '汇入和汇出不能是同一个账户'],
])('%s', async (_rule, type, values, words) => {
  await startAfresh(manager, teaShop)
  const money = await open(type)
  for (const [field, value] of Object.entries(values)) money.form.change({ field }, { g_fieldValue: value })
  expect(await saveMoney(money)).toBeNull()
  await expect.poll(() => document.body.innerText).toContain(words)
})

test('a payment whose day is cleared is one of today, as the form says', async () => {
  await startAfresh(manager, teaShop)
  const fields = 'c__zhichuriqi,c__lirunbiao'
  const payment = (await read('e__fkjl', fields)).at(-1)!
  const money = await open('fukuan', payment.id)
  money.form.change({ field: 'c__zhichuriqi' }, { g_fieldValue: '' }, { cause: 'chosen' })
  expect(await saveMoney(money)).toBe(true)
  const saved = (await read('e__fkjl', fields)).find(({ id }) => id === payment.id)!
  expect(saved.c__zhichuriqi).toBe(getTime(0))
  // The day decides which month's profit row a payment belongs to, so the link has to move with
  // it. This relies on the last sample payment lying in another month than today.
  expect(saved.c__lirunbiao).not.toBe(payment.c__lirunbiao)
})

test('a month keeps its one profit row, and gets one with its first record', async () => {
  await startAfresh(manager, teaShop)
  // The month that is 40 back comes twice: the first receipt may have to create the profit row,
  // the second must find and use it. Either way exactly one row is there afterwards, and the
  // receipt points to it.
  for (const month of [addMonth(-25), addMonth(-40), addMonth(-40)]) {
    const money = await open('huikuan')
    money.form.change({ field: 'actualAmount' }, '10')
    money.form.change({ field: 'receivedDate' }, `${month}-05`)
    expect(await saveMoney(money)).toBe(true)
    const rows = (await read('e__lrb', 'c__yuefen')).filter(({ c__yuefen }) => c__yuefen === month)
    expect(rows).toHaveLength(1)
    const receipts = await read('ReturnMoneyRecord', 'receivedDate,c__guanlianlirunfenxibiao')
    expect(receipts.find(({ receivedDate }) => receivedDate === `${month}-05`)!.c__guanlianlirunfenxibiao).toBe(rows[0]!.id)
  }
})

test('the user’s own account waits in every form, and never takes the place of a choice', async () => {
  await startAfresh(manager, teaShop)
  // The user's own account arrives 300 milliseconds late, after the choice below has been made.
  // The wait of 600 outlasts it, so a late default that replaced the choice would be seen.
  await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', delay: 300 })
  const receipt = await open('huikuan')
  receipt.form.change({ field: 'c__shoukuanzhanghu' }, { g_fieldValue: wechat }, { cause: 'chosen' })
  await new Promise(resolve => setTimeout(resolve, 600))
  expect(holds(receipt, 'c__shoukuanzhanghu')).toBe(wechat)

  const transfer = await open('zhuanzhang')
  transfer.form.change({ field: 'c__huiruzhanghu' }, { g_fieldValue: corporate }, { cause: 'chosen' })
  await new Promise(resolve => setTimeout(resolve, 300))
  const sides = () => [holds(transfer, 'c__huiruzhanghu'), holds(transfer, 'c__huichuzhanghu')]
  // The side that was left open got the cash account and not the one already chosen, since both
  // sides must differ.
  expect(sides()).toEqual([corporate, cash])
  // Servers may name the account first in which money moved last.
  const store = useAddWater()
  store.accounts = store.accounts.toReversed()
  // Watchers run after the change, not during it. Without this pause the check would look at the
  // form before it could react.
  await nextTick()
  expect(sides()).toEqual([corporate, cash])
})

test('nobody swaps the accounts of a transfer before both are there', async () => {
  const { screen, shows, text, window } = await openClient('views/home/index', { company: teaShop })
  await shows('应用')
  const path = '/gw/entity/GetEntityFieldMappingManager'
  // The proposal of the user's own account is held back, so both sides start empty and are filled
  // one at a time.
  await prepareReply({ path, held: true })
  window().location.hash = '#/views/home/addWater?type=zhuanzhang'
  await isAsked(path)
  const swap = screen.getByRole('button', { name: '交换账户' })
  await swap.click()
  await expect.poll(text).toMatch(/汇入:\*?\s+请选择\s+汇出:\*?\s+请选择/)
  await screen.getByText('汇出:').click()
  await screen.getByRole('button', { name: '确认', exact: true }).click()
  await expect.poll(text).toMatch(/汇出:\*?\s+对公账户/)
  // With one side chosen, a swap would move 对公账户 to the other side and leave this one empty, where
  // the late proposal could then land. The accounts must stay where they are until both are known.
  await swap.click()
  await expect.poll(text).toMatch(/汇入:\*?\s+请选择\s+汇出:\*?\s+对公账户/)
  await releaseReply(path)
  await expect.poll(text).toMatch(/汇入:\*?\s+现金[^]+汇出:\*?\s+对公账户/)
})

test('accounts that could not be read are read again when somebody wants to choose one', async () => {
  const { screen, shows, window } = await openClient('views/home/index', { company: teaShop })
  await shows('应用')
  const path = '/gw/entity/adv-query'
  // The first reading fails as the page opens, the second when the account is tapped, and the
  // third succeeds. Each tap must therefore start a new reading while there is no list.
  await prepareReply({ path, status: 502 })
  window().location.hash = '#/views/home/addWater'
  await isAsked(path)
  await prepareReply({ path, reply: { error_code: 1, error_msg: '服务器忙' } })
  // The locator is looked up again at each tap, so it may be made before the page has drawn the
  // button.
  const account = screen.getByRole('button', { name: '收款账户' })
  await account.click()
  await shows('服务器忙')
  await account.click()
  await shows('微信')
})

test('a payment whose answer got lost is written down once, as it was typed last', async () => {
  await startAfresh(manager, teaShop)
  const count = (await read('e__fkjl', 'c__zhichujine')).length
  const money = await open('fukuan')
  money.form.change({ field: 'c__zhichujine' }, '31.4')
  const path = '/gw/customentity/add'
  await prepareReply({ path, held: true })
  loseAnswer(window, path)
  const saving = saveMoney(money)
  // The first request has left with 31.4 before the amount is changed. The server stores it, but
  // the client never hears of that.
  await isAsked(path)
  money.form.change({ field: 'c__zhichujine' }, '31.5')
  await releaseReply(path)
  expect(await saving).toBeNull()
  // The second attempt has to recognise the record that is already there and bring it up to 31.5.
  // A blind repeat would give two records, and taking the stored one as it is would leave 31.40.
  expect(await saveMoney(money)).toBe(true)
  const payments = await read('e__fkjl', 'c__zhichujine')
  expect([payments.length, payments.filter(({ c__zhichujine }) => String(c__zhichujine).startsWith('31'))])
    .toEqual([count + 1, [expect.objectContaining({ c__zhichujine: '31.50' })]])
})

test('a receipt that is saved before the phone knows which fields the company has is stored with them, and asks for its month once', async () => {
  await startAfresh(manager)
  storage.set('uni_sjsk', [{ label: '已到账', value: '1' }])
  // The list of fields comes half a second late, so the form is filled and saved before it is
  // known that c__shijishoukuan exists.
  await prepareReply({ path: '/gw/metadata/field', delay: 500 })
  const money = await open('huikuan')
  money.form.change({ field: 'actualAmount' }, '31.4')
  const path = '/gw/customentity/add'
  await prepareReply({ path, held: true })
  const saving = saveMoney(money)
  await isAsked(path)
  const [row] = await read('e__lrb', 'c__yuefen')
  // This failure is a trap for a second question about the month. It is set while the receipt is
  // held at the server, after the month has been looked up once.
  await prepareReply({ path: '/gw/entity/adv-query', status: 500 })
  await releaseReply(path)
  expect(await saving).toBe(true)
  // The trap is still unused: this call is the one that runs into it. Had saveMoney asked again,
  // it would have used up the failure, and this call would succeed.
  expect(await rq_qijianlr(String(row!.c__yuefen))).toMatchObject({ success: false })
  const receipts = await read('ReturnMoneyRecord', 'actualAmount,c__shijishoukuan')
  // The value must be there and not be empty; which one it is does not matter here.
  expect(receipts.filter(({ actualAmount }) => Number(actualAmount) === 31.4)).toMatchObject([{ c__shijishoukuan: expect.stringMatching(/./) }])
})

test('whoever counted without an answer is not asked about the balance that their own count has changed', async () => {
  await startAfresh(manager, teaShop)
  const money = await open('pandian')
  money.form.change({ field: 'c__shijizhanghujine' }, '300')
  // The balance is read here, before the count is sent, so that a later difference can come from
  // the count itself.
  await money.entry.begin()
  loseAnswer(window, '/gw/customentity/add')
  // The first attempt stores the count and loses the answer, and the failing query keeps it from
  // being found at once. The second must recognise it; comparing the balance with the one from
  // before would ask the user about a change that they made themselves.
  await prepareReply({ path: '/gw/entity/adv-queryZn', reply: { error_code: 1, error_msg: '服务器忙' } })
  expect(await saveMoney(money)).toBeNull()
  expect(await saveMoney(money)).toBe(true)
})

test('rows and sums are those of the day that is named; without a network nothing looks like a day without income', async () => {
  const { screen, shows, text, window } = await openClient('views/home/today', { company: teaShop })
  await shows('全部已加载')
  await expect.poll(text).toMatch(/今日付款\s+￥[1-9]/)
  window().location.hash = '#/views/home/addWater'
  await screen.getByRole('textbox', { name: '金额' }).fill('1234.5')
  // The page that slides away names both, too.
  for (const choice of ['销售收款', '对公账户']) await expect.element(screen.getByRole('main')).toHaveTextContent(choice)
  await screen.getByRole('button', { name: '收入确认' }).click()
  await shows('添加成功')
  await expect.poll(text).toMatch(/今日回款\s+￥1,234\.50[^]*对公账户\s+[\d:]+ · 销售收款\s+1,234\.50/)

  // The answer about today comes when yesterday is named already.
  const listed = '/gw/entity/adv-queryZn'
  await screen.getByRole('button', { name: '前一天' }).click()
  await shows('回到今天')
  // The answers about today take 1.5 seconds, but yesterday is chosen again right away. After 2
  // seconds they have all come in, and 1,234.50, which belongs to today, must not stand under
  // yesterday.
  await prepareReply({ path: listed, times: 4, delay: 1500 })
  await screen.getByRole('button', { name: '后一天' }).click()
  await screen.getByRole('button', { name: '前一天' }).click()
  await new Promise(resolve => setTimeout(resolve, 2000))
  expect(text()).not.toContain('1,234.50')

  await prepareReply({ path: '/gw/entity/EntityAnalysisField', times: 2, status: 500 })
  await prepareReply({ path: listed, times: 4, status: 500 })
  await screen.getByRole('button', { name: '前一天' }).click()
  // A sum that could not be read is shown as --. ￥0 would claim that there was no income on that
  // day.
  await expect.poll(text).toMatch(/今日盈亏\s+--\s+今日回款\s+--\s+今日付款\s+--/)
  await shows('重新加载')
})

test('two editions show the statement, today’s entries included, and sum up their own receipts', async () => {
  const { screen, shows, text } = await openClient('views/home/today', { company: teaShop, edition: 'QDM' })
  await shows('收(借方)')
  await expect.poll(text).toMatch(new RegExp(`SZ\\d+\\s+${getTime(0)} \\d`))
  await screen.getByRole('button', { name: '前一天' }).click()
  await expect.poll(text).not.toContain(`${getTime(0)} `)
  const day = String((await queryStored({ entity: 'e__skjl', fields: 'c__shoukuanriqi' })).data[0]!.c__shoukuanriqi)
  // The click above has already led to yesterday, which is getTime(1). For a receipt of three days
  // ago the loop goes back at distances 1 and 2 and stops at 3, where the days are equal.
  // Comparing them as text works because year, month and day stand in this order.
  for (let distance = 1; day < getTime(distance); distance++) await screen.getByRole('button', { name: '前一天' }).click()
  await expect.poll(text).toMatch(/今日回款\s+￥[1-9]/)
})

test('whoever counts what is in an account compares it with what should be there by then', async () => {
  const { screen, shows, window } = await openClient('views/home/addWater?type=pandian', { company: teaShop })
  await screen.getByRole('textbox', { name: '金额' }).fill('500')
  await shows('账号余额')
  const counts = async () => (await read('e__zjpd', 'c__shijizhanghujine')).length
  const before = await counts()
  addPhone()
  // This payment goes past the open page, so the balance that the page shows is out of date when
  // the count is confirmed.
  const payment = await open('fukuan')
  payment.form.change({ field: 'c__zhichujine' }, '21.5')
  expect(await saveMoney(payment)).toBe(true)
  await screen.getByRole('button', { name: '盘点确认' }).click()
  await shows('账号余额已由')
  await screen.getByRole('button', { name: '确认', exact: true }).click()
  // Closing the notice about the changed balance writes nothing; the user has to confirm the count
  // again, now against the new balance.
  expect(await counts()).toBe(before)
  // The answer to the second confirmation is lost, yet the page reports success and exactly one
  // count is stored, so it must have found its own record.
  loseAnswer(window(), '/gw/customentity/add')
  await screen.getByRole('button', { name: '盘点确认' }).click()
  await shows('成功')
  expect(await counts()).toBe(before + 1)
})

test('a payment that is being saved opens again once that has ended, and not as it was before', async () => {
  const { screen, shows, window, goBack } = await openClient('views/home/index', { company: teaShop })
  await shows('应用')
  addPhone()
  const payment = await open('fukuan')
  payment.form.change({ field: 'c__zhichujine' }, '21.5')
  expect(await saveMoney(payment)).toBe(true)
  window().location.hash = '#/views/home/today'
  await screen.getByText('- 21.50').click()
  const amount = screen.getByRole('textbox', { name: '金额' })
  await amount.fill('22.5')
  const path = '/gw/customentity/update'
  // The change stays on its way while the user leaves the form and comes back to the list.
  await prepareReply({ path, held: true })
  await screen.getByRole('button', { name: '支出确认' }).click()
  await isAsked(path)
  await goBack()
  await screen.getByRole('button', { name: '确认', exact: true }).click()
  await screen.getByText('- 21.50').click()
  // The list still shows 21.50. Opening the payment now would fill the form with the old amount,
  // and saving that could undo the change under way, so it is refused until the answer is there.
  await shows('之前的修改还在提交，请稍后再试')
  await releaseReply(path)
  // After the release the list brings the new amount by itself, and the form opens with it.
  await screen.getByText('- 22.50').click()
  await expect.element(amount).toHaveValue('22.50')
})
