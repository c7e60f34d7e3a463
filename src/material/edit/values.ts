import { isRecord, type Plain } from '../fields.ts'
import { generateID } from '../gid.ts'
import { type FormLayout, type Material, type MaterialOf, materials, type MaterialType } from '../materials.ts'
import { isMaterialType, missing } from '../read.ts'
import { type LayoutResult, setData, setMsg } from '../result.ts'

export const done = () => setData({})

/** A new material with the values of the table; nobody holds it yet. */
export function addLayoutItem<T extends MaterialType>(type: T, gid = ''): LayoutResult<MaterialOf<T>> {
  if (!isMaterialType(type)) return setMsg(missing)
  return setData({ gid: gid || generateID(type.slice(6)), type, ...materials[type].fresh() } as unknown as MaterialOf<T>)
}

export const getClassname = ({ type }: Material | FormLayout) => type.replace('Config', 'LF')

/** The record or list that a path ends in, and the last key; a list's elements are named as in `list.0` or `list[0]`. */
function locate(record: object, path: string) {
  const keys = path.replace(/\[(\d+)\]/g, '.$1').split('.')
  const key = keys.pop()!
  const has = (holder: unknown, name: string) => typeof holder === 'object' && holder && Object.keys(holder).includes(name)
  let holder = record as Plain
  for (const name of keys) {
    if (!has(holder, name)) return
    holder = holder[name] as Plain
  }
  return has(holder, key) ? { holder, key } : undefined
}

export function getValue(record: object, path: string): LayoutResult<unknown> {
  if (!path) return setMsg('miss fieldName')
  const place = locate(record, path)
  return place ? setData(place.holder[place.key]) : setMsg('fieldName is not a property of itself')
}

const kindOf = (value: unknown) =>
  Array.isArray(value) ? 'list' : isRecord(value) ? Object.keys(value).sort().join() : typeof value

/** A value gives way only to one of its kind, a part only to a record with the same keys. */
export function setValue(record: object, path: string, value: unknown, tellsPath = false): LayoutResult {
  const about = tellsPath ? ` ${path}` : ''
  if (!path) return setMsg('miss fieldName')
  const place = locate(record, path)
  if (!place) return setMsg(`fieldName is not a property of itself${about}`)
  const held = place.holder[place.key]
  const isEmpty = [held, value].some(each => each === null || each === undefined)
  if (isEmpty || kindOf(held) !== kindOf(value)) return setMsg(`type matches are not equal${about}`)
  place.holder[place.key] = value
  return done()
}

/** Takes the element out and puts it in at `to` of the shortened list. */
export function move(list: unknown[], from: number, to: number) {
  if (from !== to && from in list) list.splice(to, 0, ...list.splice(from, 1))
}
