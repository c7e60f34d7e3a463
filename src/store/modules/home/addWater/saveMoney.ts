import { nextTick } from 'vue'
import { useAddWater } from './index.ts'
import type { MoneyForm } from './moneyForm.ts'
import { pictureField } from './moneyControls.ts'
import { isUnanswered } from '@/core/request/types.ts'
import type { FieldFile } from '@/fields/control.ts'
import { isEmpty, sentText } from '@/fields/fieldType.ts'
import { askAt, isThere, noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { isChanged, isSent } from '@/form/controls.ts'
import { goOut, mayGoOut } from '@/form/goOut.ts'
import { actOn } from '@/form/lastAct.ts'
import { adoptStored, continueFrom, sendChanges } from '@/form/merge.ts'
import { checkAt, findMistakes } from '@/form/mistakes.ts'
import { changedSince } from '@/form/entryNews.ts'
import { notice, type Page } from '@/platform/index.ts'
import type { StoredRow } from '@/services/advQuery.ts'
import { rq_edit, rq_expenditrue, rq_qijianlr } from '@/services/home/bookkeeping.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'
import { timeFormat } from '@/utils/dates.ts'
import { rounded } from '@/utils/tools/numbers.ts'
import { symbols } from '@/utils/tools/texts.ts'

/** Saves what was typed; null once the user knows why it was not saved. */
export const saveMoney = (money: MoneyForm) => actOn(({ id }) => id === money.id, () => save(money))

async function save(money: MoneyForm): Promise<true | null> {
  const { kind: { amount, accounts }, form, form: { page }, storedValue } = money
  const control = (field: string) => form.control({ field })!
  const pictures = control(pictureField).g_value as FieldFile[]
  if (isThere(page) && pictures.some(({ upload }) => upload === 'running')) return tellAt(page, '图片未加载完成')
  // Two decimals of it are stored.
  if (!rounded(Number(sentText(control(amount))), 2) && !Number(storedValue(amount))) return tellAt(page, '金额不能为空')
  const [from, into] = Object.keys(accounts).map(field => control(field).g_fieldValue)
  if (into && from === into) return tellAt(page, '汇入和汇出不能是同一个账户')
  return await checkAt(page, () => findMistakes(form)[0]) ? goOut(form, () => store(money)) : null
}

/** By which the user knows it again. */
export const moneyWords = ({ kind: { title, amount }, form }: MoneyForm) => `${title} ${symbols(form.control({ field: amount })!.g_fieldValue)}`

async function store(money: MoneyForm): Promise<true | null> {
  const { kind: { isCount }, entry, form } = money
  await money.confirm()
  // A count that is stored has changed the balance itself.
  if (!money.id && isCount && ['missing', 'unknown'].includes(await entry.look()) && !await isBalanceSeen(money)) return null
  if (money.id && !await adoptMoney(money)) return null
  if (!await mayGoOut(form)) return null
  const saved = await whileLoadingAt(form.page, '加载中...', () => money.id ? change(money) : add(money))
  if (saved) entry.complete()
  return saved
}

/** Colleagues go on writing down what comes and goes while somebody counts. */
async function isBalanceSeen({ form, form: { page } }: MoneyForm): Promise<boolean> {
  const balance = () => form.control({ field: 'balance' })!.g_fieldValue
  const seen = balance()
  if (!await useAddWater().GET_ZHANG_HU(page)) return false
  await nextTick()
  if (balance() === seen) return true
  const change = `账号余额已由 ${symbols(seen)} 变为 ${symbols(balance())}`
  await askAt(page, () => notice(`${change}，请核对后再保存`), `${change}，没有保存`)
  return false
}

async function add(money: MoneyForm): Promise<true | null> {
  const { entry, kind: { entity, month = '' }, form: { page } } = money
  const values = await valuesOf(money)
  if (!values) return null
  const { success, msg } = await entry.send({ values, words: moneyWords(money) }, () => rq_expenditrue(entity, values))
  if (!success) return tellAt(page, msg)
  recordChanged({ entity, id: entry.id, how: 'created' })
  // The month follows from the day, which is among them.
  if (!entry.isOutdated({ values: { ...entered(money), ...month && { [month]: entry.content.values[month]! } } })) return true
  // From now on the form changes the record that it has made.
  money.id = entry.id!
  continueFrom(money.form.controls(), entry.content.values)
  return tellAt(page, changedSince)
}

/** Brings the form up to what is stored by now. */
async function adoptMoney({ id, kind: { entity }, form, form: { page } }: MoneyForm): Promise<true | null> {
  const { success, data, msg } = await whileLoadingAt(page, '加载中...', () => req_genericEntityGetEntityData(entity, id))
  if (!success) return tellAt(page, msg)
  const losses = adoptStored(form, data.entityMessage)
  if (losses.length) await noticeAt(page, losses.join('\n'))
  return true
}

async function change(money: MoneyForm): Promise<true | null> {
  const { id, kind: { entity }, form } = money
  const values = await valuesOf(money)
  if (!values) return null
  const reply = await sendChanges(form, () => rq_edit(id, entity, values))
  if (reply.success || isUnanswered(reply)) recordChanged({ entity, id, how: 'updated' })
  return reply.success || tellAt(form.page, reply.msg)
}

const dayOf = ({ kind, form }: MoneyForm) => form.control({ field: kind.date })!.g_fieldValue || timeFormat(Date.now(), 3)

/** What the user entered: of a stored record only what changed. */
function entered(money: MoneyForm): Record<string, string> {
  const { kind, form, id } = money
  const sent = form.controls().filter(control => isSent(control) && (id ? isChanged(control) : !isEmpty(control)))
  const values: Record<string, string> = { ...Object.fromEntries(sent.map(control => [control.name, sentText(control)])), ...id ? {} : kind.starts }
  // Where the user cleared the day, the form says today; without one, no list has the record.
  if (id ? values[kind.date] === '' : kind.isAlwaysDated) values[kind.date] = dayOf(money)
  if (values[kind.amount] === '') values[kind.amount] = '0'
  if (!id || values[kind.note] === '') values[kind.note] ||= kind.usualNote
  return values
}

/** What the server gets. */
async function valuesOf(money: MoneyForm): Promise<Record<string, string> | null> {
  const { kind, id, storedValue, form: { page } } = money
  const values = entered(money)
  // A record stays with its month, unless it moves to another day.
  if (!kind.month || id && values[kind.date] === undefined && storedValue(kind.month)) return values
  const month = await monthRow(dayOf(money).slice(0, 7), page)
  return month === null ? null : { ...values, [kind.month]: month }
}

/** The profit row of a month, which the first record of the month brings along. */
async function monthRow(c__yuefen: string, page?: Page): Promise<string | null> {
  const known = await rq_qijianlr(c__yuefen)
  if (!known.success) return tellAt(page, known.msg)
  if (known.data.length) return idOf(known.data)
  const { success, data, msg } = await rq_expenditrue('e__lrb', { c__yuefen })
  if (!success) return tellAt(page, msg)
  // Some servers do not name what they stored.
  if (data.record_id) return data.record_id
  const added = await rq_qijianlr(c__yuefen)
  return added.success ? idOf(added.data) : tellAt(page, added.msg)
}

const idOf = (months: readonly StoredRow[]) => String(months.at(-1)?.c__lrbId ?? '')
