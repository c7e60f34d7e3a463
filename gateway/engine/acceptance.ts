/*
 * Decides which of the values that a user sends may be stored, and throws a Refusal where one may
 * not. accept reduces the input to real changes, checks the right to each and its form, then has
 * the entity's guard and the rules judge the record as it would become. It returns only the
 * changed values, which the caller has to store.
 */
import { type Arguments, Refusal } from '../call.ts'
import { entityNamed, entityOfRecord } from '../entities/index.ts'
import { isTaken, type User } from '../organisation/people.ts'
import type { Entity, Field } from './model.ts'
import { filesOf, isStored } from './objectStore.ts'
import { tableOf } from './records.ts'
import { fieldFinder, reaches, writes } from './rights.ts'
import { firingRules, isDemanded } from './rules.ts'
import type { Values } from './values.ts'

/**
 * The values that a user may write, for a new record or a stored one; what comes back unchanged is no change. The rules
 * that the form follows are checked again.
 */
export function accept(user: User, entity: Entity, given: Arguments<unknown>, stored?: Values): Values {
  const find = fieldFinder(user, entity, reaches)
  // Compares as text, with null and missing values as '': the number 5 equals a stored '5', and
  // emptying a field that was never filled is no change.
  const changed = Object.entries(given)
    .map(([name, value]) => [find(name), value === null || value === undefined ? '' : String(value)] as const)
    .filter(([field, text]) => field.name !== entity.id && text !== (stored?.[field.name] ?? ''))
  for (const [field, text] of changed) {
    if (!writes(user, field)) throw new Refusal(`您没有权限修改${entity.label}的${field.label}`)
    // An emptied field has no form to check; whether it may be empty is decided below.
    if (text) check(user, field, text)
  }
  const values = Object.fromEntries(changed.map(([{ name }, text]) => [name, text]))
  const objectId = { ...stored, ...values }[entity.about ?? ''] ?? ''
  const subject = entityOfRecord(objectId)
  entity.guard?.({ user, changed: values, stored, about: subject && tableOf(user.oid, subject).get(objectId) })

  const rules = firingRules(user.oid, entity, { ...stored, ...values })
  // A stored record is asked only for what changes, so one that already lacks a demanded value can
  // still be edited elsewhere. A new one is asked for every field, except those that the user may
  // not write and so could not fill.
  const asked = stored ? changed.map(([field]) => field) : [...entity.fields.values()]
  const missing = asked.find(field =>
    writes(user, field) && !values[field.name] && isDemanded(field.name, !!field.req, rules))
  if (missing) throw new Refusal(`“${missing.label}”不能为空`)
  const errors = rules.flatMap(({ type, error }) => type !== 1 && error ? [error] : [])
  if (errors.length) throw new Refusal(errors.join('\n'))
  return values
}

const numeric = new Set(['int', 'decimal', 'money', 'percent'])

function check(user: User, field: Field, text: string) {
  const { label, type, options, choices, to } = field
  // Finds the first part between commas that is not known, else undefined. An empty part, as in
  // 'a,,b', can be the answer, so the options are tested against undefined.
  const unknown = (known: (each: string) => boolean) => text.split(',').find(each => !known(each))
  const values = options?.map(({ value }) => value) ?? choices
  const option = values && unknown(each => values.includes(each))
  if (option !== undefined) throw new Refusal(`${label}没有选项 ${option}`)
  if (to && type.startsWith('reference')) {
    const record = unknown(id => tableOf(user.oid, entityNamed(to)).has(id))
    if (record) throw new Refusal(`${label}中的记录 ${record} 不存在`)
  }
  if (numeric.has(type) && Number.isNaN(Number(text))) throw new Refusal(`${label}不是数字：${text}`)
  // Fits '2024', '2024-05', '2024-05-01' and '2024-05-01 08:30', but not a 'T' before the time.
  const isDate = /^\d{4}(-\d\d){0,2}( \d\d(:\d\d){0,2})?$/
  if (/^date(time)?$/.test(type) && !isDate.test(text)) throw new Refusal(`${label}不是日期：${text}`)
  if (type === 'time' && !/^\d\d:\d\d(:\d\d)?$/.test(text)) throw new Refusal(`${label}不是时间：${text}`)
  if (type === 'period' && !text.split(',').every(day => isDate.test(day))) throw new Refusal(`${label}不是日期区间：${text}`)
  const lost = filesOf(field, text).find(({ bucket, path }) => !isStored(bucket, path))
  if (lost) throw new Refusal(`${label}中的文件尚未上传：${lost.path}`)
  // Unchanged values never get here, so users are not refused for keeping their own.
  if (field.signsIn && isTaken(text)) throw new Refusal(`${label}已被其他用户使用`)
}
