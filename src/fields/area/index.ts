import { askWay } from '../branch/index.ts'
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'

/** A district, kept by its name and those of its city and province. */
export default {
  stands: 'beside',
  async choose(control) {
    const way = await askWay({ ...control, to: 'Area', selectionFinalLevel: true })
    return way && plainText(way.map(({ name }) => name).join())
  },
} satisfies FieldType
