/** Without the signs that part thousands. */
const ungrouped = (text: string) => text.replace(/,(?=\d{3})/g, '')

/**
 * A number as people and other programs write it, in plain digits: "１，２００" and "¥1,200元" are 1200, "1e5" is 100000. Undefined
 * when the text is none, or when more than its digits say how much it is.
 */
export function plainNumber(text: string): string | undefined {
  const plain = ungrouped(withPlainSigns(text)).trim()
  const [, digits = '', unit = ''] = /^[^\d.+-]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)([万亿]?)[^\d万千百十亿%kmg+-]*$/i.exec(plain) ?? []
  if (unit || /e/i.test(digits)) return writeOut(Number(digits + (unit ? `e${powers[unit]}` : '')))
  return digits ? digits.replace('+', '') : plain ? undefined : ''
}

type Value = string | number | null | undefined

/** A value of the server that may be a number, or a name with digits in it. */
export const numberIn = (value: Value) => Number(ungrouped(String(value ?? '')))

/** An amount as the server shows it to people. Nothing is 0. */
export const amountIn = (value: Value) => Number(plainNumber(String(value ?? '')) ?? NaN)

const powers: Record<string, number> = { 万: 4, 亿: 8 }

const writeOut = (number: number) => number.toLocaleString('en', { useGrouping: false, maximumFractionDigits: 20 })

/** Full-width digits and typographic signs as those that count. */
export const withPlainSigns = (text: string) => text.normalize('NFKC').replace(/[−–—‒]/g, '-').replaceAll('。', '.')

/** By the digits that people read: 1.005 is 1.01, though the number is a little less than it says. Halves go away from zero. */
export function rounded(value: number, decimals: number, round = Math.round): number {
  const factor = 10 ** decimals
  return Math.sign(value) * round(Number((Math.abs(value) * factor).toPrecision(15))) / factor
}

/** Amounts are written with two decimals. */
export const amountText = (amount: number) => rounded(amount, 2).toFixed(2)
