import { Refusal } from '../call.ts'

/** Some clients join the names of a path by a point, some by an underscore. */
const plainName = (name: string) => name.replaceAll('.', '_')

/** Computes a formula such as `={c__shuliang}*{c__danjia}`, with or without its braces; empty values count as 0. */
export function compute(formula: string, values: Readonly<Record<string, unknown>>): number {
  const known = new Map(Object.entries(values).map(([name, value]) => [plainName(name), value]))
  const tokens = formula.replace(/^=|[{}]/g, '').match(/[a-z_][\w.]*|\d+(?:\.\d+)?|\S/gi) ?? []
  const fail = (): never => { throw new Refusal(`公式有误，无法识别“${tokens[0] ?? '结尾'}”：${formula}`) }

  const readValue = (): number => {
    const token = tokens.shift() ?? fail()
    if (token === '-') return -readValue()
    if (token === '(') {
      const value = readSum()
      return tokens.shift() === ')' ? value : fail()
    }
    if (/^\d/.test(token)) return Number(token)
    if (!/^[a-z_]/i.test(token)) fail()
    if (!known.has(plainName(token))) throw new Refusal(`公式缺少参数 ${token}`)
    return Number(known.get(plainName(token)) || 0)
  }
  const readProduct = (): number => {
    let value = readValue()
    while (tokens[0] === '*' || tokens[0] === '/') value = tokens.shift() === '*' ? value * readValue() : value / readValue()
    return value
  }
  const readSum = (): number => {
    let value = readProduct()
    while (tokens[0] === '+' || tokens[0] === '-') value += tokens.shift() === '+' ? readProduct() : -readProduct()
    return value
  }

  const value = readSum()
  if (tokens.length) fail()
  return Number.isFinite(value) ? value : 0
}
