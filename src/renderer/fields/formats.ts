const digits = (text: string) => text.replace(/\D/g, '')
const amount = (text: string) => text.replace(/[^\d.]/g, '')

/** What is left of a typed text, by the format that the designer chose for it. */
const formats: Partial<Record<string, (text: string, before: string) => string>> = {
  shortdate: digits,
  longdate: digits,
  currency_u: amount,
  currency_c: amount,
  /** One digit too many changes nothing. */
  mobilephone: (text, before) => digits(text).length > 11 ? before : digits(text),
}

export const formatNamed = (name = '') => formats[name]
