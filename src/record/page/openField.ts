import { showRecord } from '../route/showRecord.ts'
import type { FormControl } from '@/fields/control.ts'
import { typeOf } from '@/fields/fieldType.ts'

/** What a tap on the text of a field leads to. */
export function openField(control: FormControl) {
  const { type, to = '', g_fieldValue, label } = control
  if (type === 'reference') void showRecord({ entity: to, entityId: String(g_fieldValue), name: label })
  else typeOf(control).open?.(control)
}
