/** One field always has the same form, another one the next. */
const formFor = (name: string, ...forms: unknown[]) => forms[name.length % forms.length]

const isMoment = (text: string) => /^\d{4}-\d\d-\d\d \d\d:\d\d(:\d\d)?$/.test(text)

/**
 * The same answer from a server that takes types lightly: numbers and texts of digits change places, flags are numbers or
 * texts, what is empty is null, "", {} or left out, and times are milliseconds.
 */
export function loosen(value: unknown, name = ''): unknown {
  if (typeof value === 'boolean') return value ? formFor(name, 1, 'true') : formFor(name, 0, 'false', '0')
  if (typeof value === 'number') return String(value)
  if (typeof value === 'string') {
    if (!value && name) return formFor(name, null, undefined)
    if (/(On|Time|Deadline)$/.test(name) && isMoment(value)) return new Date(value).getTime()
    return value && String(Number(value)) === value ? Number(value) : value
  }
  if (Array.isArray(value)) return value.length || !name ? value.map(each => loosen(each)) : formFor(name, null, '', {}, undefined)
  if (!value) return name ? formFor(name, null, '', undefined) : {}
  const { fieldName } = value as { fieldName?: string }
  return Object.fromEntries(Object.entries(value).map(([field, content]) =>
    [field, loosen(content, fieldName && isMoment(String(content)) ? fieldName : field)]))
}
