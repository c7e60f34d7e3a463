import { stored, type Values } from './values.ts'

/** Makes up the first records of an entity: the same ones on every start, but dated from today. */
export class Maker {
  private seed: number

  constructor(readonly oid: string, entity: string, readonly rows: (entity: string) => Values[]) {
    this.seed = [...`${oid}${entity}`].reduce((sum, sign) => Math.imul(sum, 31) + sign.charCodeAt(0) | 0, 7)
  }

  /** The first company has many records, the second a few, and one that registers starts without any. */
  count(size: number): number {
    const most: Record<string, number> = { 1001: size, 1002: 30 }
    return Math.min(size, most[this.oid] ?? 0)
  }

  list = (size: number, make: (index: number) => Values) => Array.from({ length: this.count(size) }, (_, index) => make(index))

  number(): number {
    this.seed = this.seed + 0x6d2b79f5 | 0
    let mixed = Math.imul(this.seed ^ this.seed >>> 15, 1 | this.seed)
    mixed = mixed + Math.imul(mixed ^ mixed >>> 7, 61 | mixed) ^ mixed
    return ((mixed ^ mixed >>> 14) >>> 0) / 2 ** 32
  }

  between = (from: number, to: number) => from + Math.floor(this.number() * (to - from + 1))
  one = <T>(list: readonly T[]): T => list[Math.floor(this.number() * list.length)]!
  chance = (share: number) => this.number() < share
  some = <T>(list: readonly T[], share = 0.4): T[] => list.filter(() => this.chance(share))

  /** An option of a picklist with so many of them, the first ones more often. */
  option = (count: number) => String(1 + Math.floor(this.number() ** 1.6 * count))

  amount = (from: number, to: number) => (this.between(from, to) * 100).toFixed(2)
  mobile = () => `1${this.one(['38', '39', '58', '86', '77'])}${this.digits(8)}`
  digits = (count: number) => String(Math.floor(this.number() * 10 ** count)).padStart(count, '0')

  /** A moment of a working day so many days ago, or ahead when negative. */
  moment(daysAgo: number, length = 6): string {
    const now = new Date()
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() - Math.floor(daysAgo))
    const time = this.between(8 * 3600, 18 * 3600) * 1000
    // What has happened today lies before now, and in the same order at any time of the day.
    const passed = Math.floor(daysAgo) === 0 ? (now.getTime() - day.getTime()) * time / 86_400_000 : time
    return stored(new Date(day.getTime() + passed), length)
  }
}
