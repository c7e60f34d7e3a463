import branch from '../branch/index.ts'
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'

/** A district, kept by its name and those of its city and province. */
export default {
  async choose(control) {
    const district = await branch.choose({ ...control, to: 'Area', selectionFinalLevel: true })
    return district && plainText(String(district.g_value).replaceAll('.', ','))
  },
} satisfies FieldType
