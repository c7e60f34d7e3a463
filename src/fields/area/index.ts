import { askWay } from '../branch/index.ts'
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'

/** A province, city or district, kept by its name and those of what it lies in. */
export default {
  filter: typed('cl'),
  stands: 'beside',
  async choose(control) {
    const way = await askWay({ ...control, to: 'Area' })
    return way && plainText(way.map(({ name }) => name).join())
  },
} satisfies FieldType
