import { amountIn, amountText } from './numbers.ts'

/** Groups the whole digits in threes; the fraction stays as it is. */
export function symbols(value: number | string | null | undefined): string {
  const pieces = String(value ?? '').split('.')
  const whole = pieces[0]!.replace(/\d{1,3}(?=(\d{3})+$)/g, '$&,')
  return pieces.length > 1 ? `${whole}.${pieces.at(-1)}` : whole
}

/** What was typed into a number field, without everything but digits and the first point; signs are dropped too. */
export function disNumber(text: string): string {
  const [whole, ...fractions] = text.replace(/[^\d.]/g, '').split('.')
  return fractions.length ? `${whole}.${fractions.join('')}` : whole!
}

/** The same for amounts that may be negative: a minus sign typed anywhere stands in front. */
export const $disNumber = (text: string | number) => (String(text).includes('-') ? '-' : '') + disNumber(String(text))

/** An amount with two decimals and its thousands grouped; empty when it is no number. Sums that miss zero by a trace are zero. */
export function $symbol(amount: number | string | null | undefined): string {
  const number = amountIn(amount)
  return (amount ?? '') === '' || Number.isNaN(number) ? '' : symbols(amountText(number))
}

/** A file name's extension in small letters. */
export const $format = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase()

const smallLetters = 'abcdefghijklmnopqrstuvwxyz'
/** Without the characters that are mistaken for one another. */
const passwordCharacters = 'ABCDEFGHIJKLMNPQRSTUVWXYZabcdefghijkmnpqrstuvwxyz23456789'

export const randomString = (length: number) => draw(smallLetters, length)

export const randomPassword = () => draw(passwordCharacters, 6)

function draw(alphabet: string, length: number): string {
  // Bytes beyond the last whole multiple would favour the first characters.
  const limit = 256 - 256 % alphabet.length
  let text = ''
  while (text.length < length) {
    const [byte] = crypto.getRandomValues(new Uint8Array(1))
    if (byte! < limit) text += alphabet[byte! % alphabet.length]
  }
  return text
}

/** A text with other percent signs stays as it is. */
export function decodeText(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
