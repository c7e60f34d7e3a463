import type { MoneyForm } from './moneyForm.ts'
import { pictureField } from './moneyControls.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { FieldFile } from '@/fields/control.ts'
import { isEmpty, sentText } from '@/fields/fieldType.ts'
import { isChanged, isSent } from '@/form/controls.ts'
import { findMistakes } from '@/form/mistakes.ts'
import { whileLoading } from '@/platform/index.ts'
import { equals, queryStored } from '@/services/advQuery.ts'
import { rq_edit, rq_expenditrue, rq_qijianlr } from '@/services/home/bookkeeping.ts'
import { recordChanged } from '@/utils/changes.ts'
import { setupTime, timeFormat } from '@/utils/dates.ts'

/** Saves what was typed; null once the user knows why it was not saved. */
export async function saveMoney(money: MoneyForm): Promise<true | null> {
  const { kind: { entity, amount }, form, id, storedValue } = money
  const control = (field: string) => form.control({ field })!
  const pictures = control(pictureField).g_value as FieldFile[]
  if (pictures.some(({ upload }) => upload === 'running')) return tell('图片未加载完成')
  if (!Number(sentText(control(amount))) && !Number(storedValue(amount))) return tell('金额不能为空')
  const [mistake] = findMistakes(form)
  if (mistake) return tell(mistake)

  return whileLoading('加载中...', async () => {
    const values = await valuesOf(money)
    const known = id || await findLost(money)
    if (!values || known === null) return null
    const since = Date.now()
    const { success, reason, data, msg } = await (known ? rq_edit(known, entity, values) : rq_expenditrue(entity, values))
    const isUnsure = !success && reason !== 'refused'
    money.lost = isUnsure && !known ? { since, values } : undefined
    if (success || isUnsure) recordChanged({ entity, id: known || data?.record_id, how: id ? 'updated' : 'created' })
    return success || tell(msg)
  })
}

/** Phones and servers tell different times. */
const drift = 5 * 60_000

/**
 * Nobody knows what became of a new record without an answer: it is looked for before it is sent again, and changed if it
 * arrived. Null while nobody can tell.
 */
async function findLost({ kind: { entity }, lost }: MoneyForm): Promise<string | null> {
  if (!lost) return ''
  const { [pictureField]: _pictures, ...values } = lost.values
  const filters = [
    equals('createdBy', signedInUser()?.userId ?? ''),
    { fieldName: 'createdOn', operator: '>=' as const, value: setupTime(lost.since - drift) },
    ...Object.entries(values).map(([field, value]) => equals(field, value)),
  ]
  const { success, data, msg } = await queryStored({ entity, group: { type: 'AND', filters } })
  return success ? data[0]?.id ?? '' : tell(msg)
}

/** What the server gets: of a stored record only what changed. */
async function valuesOf({ kind, form, id, storedValue }: MoneyForm): Promise<Record<string, string> | null> {
  const sent = form.controls().filter(control => isSent(control) && (id ? isChanged(control) : !isEmpty(control)))
  const values: Record<string, string> = { ...id ? {} : kind.starts, ...Object.fromEntries(sent.map(control => [control.name, sentText(control)])) }
  const day = form.control({ field: kind.date })!.g_fieldValue || timeFormat(Date.now(), 3)
  if (kind.isAlwaysDated && !id) values[kind.date] = day
  if (values[kind.amount] === '') values[kind.amount] = '0'
  if (!id || values[kind.note] === '') values[kind.note] ||= kind.usualNote
  // A record stays with its month, unless it moves to another day.
  if (!kind.month || id && values[kind.date] === undefined && storedValue(kind.month)) return values
  const month = await monthRow(day.slice(0, 7))
  return month === null ? null : { ...values, [kind.month]: month }
}

/** The profit row of a month, which the first record of the month brings along. */
async function monthRow(c__yuefen: string): Promise<string | null> {
  const { success, data, msg } = await rq_qijianlr(c__yuefen)
  if (!success) return tell(msg)
  const known = data.at(-1)
  if (known) return String(known.c__lrbId)
  const added = await rq_expenditrue('e__lrb', { c__yuefen })
  return added.success && added.data ? added.data.record_id : tell(added.msg)
}
