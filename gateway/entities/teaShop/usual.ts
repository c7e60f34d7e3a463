import type { Entity } from '../../engine/model.ts'
import { analysis } from '../analysis.ts'
import { customers } from '../customers.ts'
import { money } from '../money.ts'
import { sales } from '../sales.ts'
import { stock } from '../stock.ts'

const all: readonly Entity[] = [...customers, ...sales, ...stock, ...money, ...analysis]

/** How other companies keep records of this name, where the shop does not differ in all of it. */
export const usual = (name: string): Entity => all.find(entity => entity.name === name)!
