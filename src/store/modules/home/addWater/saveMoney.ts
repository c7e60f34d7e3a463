import { nextTick } from 'vue'
import { useAddWater } from './index.ts'
import type { MoneyForm } from './moneyForm.ts'
import { pictureField } from './moneyControls.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import type { FieldFile } from '@/fields/control.ts'
import { isEmpty, sentText } from '@/fields/fieldType.ts'
import { isChanged, isSent } from '@/form/controls.ts'
import { mayGoOut } from '@/form/goOut.ts'
import { adoptStored, continueFrom, sendChanges } from '@/form/merge.ts'
import { findMistakes } from '@/form/mistakes.ts'
import { changedSince } from '@/form/entryNews.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import type { StoredRow } from '@/services/advQuery.ts'
import { rq_edit, rq_expenditrue, rq_qijianlr } from '@/services/home/bookkeeping.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'
import { timeFormat } from '@/utils/dates.ts'
import { rounded } from '@/utils/tools/numbers.ts'
import { symbols } from '@/utils/tools/texts.ts'

/** Saves what was typed; null once the user knows why it was not saved. */
export async function saveMoney(money: MoneyForm): Promise<true | null> {
  const { kind: { amount, isCount }, form, storedValue } = money
  const control = (field: string) => form.control({ field })!
  const pictures = control(pictureField).g_value as FieldFile[]
  if (pictures.some(({ upload }) => upload === 'running')) return tell('图片未加载完成')
  // Two decimals of it are stored.
  if (!rounded(Number(sentText(control(amount))), 2) && !Number(storedValue(amount))) return tell('金额不能为空')
  const [mistake] = findMistakes(form)
  if (mistake) return tell(mistake)
  money.confirm()

  // A count that is stored has changed the balance itself.
  if (!money.id && isCount && !await money.entry.look() && !await isBalanceSeen(money)) return null
  if (money.id && !await adoptMoney(money)) return null
  if (!await mayGoOut(form)) return null
  const saved = await whileLoading('加载中...', () => money.id ? change(money) : add(money))
  if (saved) money.entry.finish()
  return saved
}

/** Colleagues go on writing down what comes and goes while somebody counts. */
async function isBalanceSeen({ form }: MoneyForm): Promise<boolean> {
  const balance = () => form.control({ field: 'balance' })!.g_fieldValue
  const seen = balance()
  if (!await useAddWater().GET_ZHANG_HU()) return false
  await nextTick()
  if (balance() === seen) return true
  await notice(`账号余额已由 ${symbols(seen)} 变为 ${symbols(balance())}，请核对后再保存`)
  return false
}

async function add(money: MoneyForm): Promise<true | null> {
  const { entry, kind: { entity, title, amount } } = money
  const values = await valuesOf(money)
  if (!values) return null
  const { success, msg } = await entry.send({ values, words: `${title} ${symbols(values[amount])}` }, () => rq_expenditrue(entity, values))
  if (!success) return tell(msg)
  recordChanged({ entity, id: entry.id, how: 'created' })
  if (!entry.isOutdated({ values: await valuesOf(money) ?? values })) return true
  // From now on the form changes the record that it has made.
  money.id = entry.id!
  continueFrom(money.form.controls(), entry.content.values)
  return tell(changedSince)
}

/** Brings the form up to what is stored by now. */
async function adoptMoney({ id, kind: { entity }, form }: MoneyForm): Promise<true | null> {
  const { success, data, msg } = await whileLoading('加载中...', () => req_genericEntityGetEntityData(entity, id))
  if (!success) return tell(msg)
  const losses = adoptStored(form, data.entityMessage)
  if (losses.length) await notice(losses.join('\n'))
  return true
}

async function change(money: MoneyForm): Promise<true | null> {
  const { id, kind: { entity }, form } = money
  const values = await valuesOf(money)
  if (!values) return null
  const reply = await sendChanges(form, () => rq_edit(id, entity, values))
  if (reply.success || isUnanswered(reply)) recordChanged({ entity, id, how: 'updated' })
  return reply.success || tell(reply.msg)
}

/** What the server gets: of a stored record only what changed. */
async function valuesOf({ kind, form, id, storedValue }: MoneyForm): Promise<Record<string, string> | null> {
  const sent = form.controls().filter(control => isSent(control) && (id ? isChanged(control) : !isEmpty(control)))
  const values: Record<string, string> = { ...Object.fromEntries(sent.map(control => [control.name, sentText(control)])), ...id ? {} : kind.starts }
  const day = form.control({ field: kind.date })!.g_fieldValue || timeFormat(Date.now(), 3)
  // Where the user cleared the day, the form says today; without one, no list has the record.
  if (id ? values[kind.date] === '' : kind.isAlwaysDated) values[kind.date] = day
  if (values[kind.amount] === '') values[kind.amount] = '0'
  if (!id || values[kind.note] === '') values[kind.note] ||= kind.usualNote
  // A record stays with its month, unless it moves to another day.
  if (!kind.month || id && values[kind.date] === undefined && storedValue(kind.month)) return values
  const month = await monthRow(day.slice(0, 7))
  return month === null ? null : { ...values, [kind.month]: month }
}

/** The profit row of a month, which the first record of the month brings along. */
async function monthRow(c__yuefen: string): Promise<string | null> {
  const known = await rq_qijianlr(c__yuefen)
  if (!known.success) return tell(known.msg)
  if (known.data.length) return idOf(known.data)
  const { success, data, msg } = await rq_expenditrue('e__lrb', { c__yuefen })
  if (!success) return tell(msg)
  // Some servers do not name what they stored.
  if (data.record_id) return data.record_id
  const added = await rq_qijianlr(c__yuefen)
  return added.success ? idOf(added.data) : tell(added.msg)
}

const idOf = (months: readonly StoredRow[]) => String(months.at(-1)?.c__lrbId ?? '')
