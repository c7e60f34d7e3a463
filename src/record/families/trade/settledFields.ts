import { watch } from 'vue'
import type { OpenForm } from '../../form/openForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { type Cause, causes } from '@/form/causes.ts'

interface Rule {
  entities?: readonly string[]
  fields: readonly string[]
  /** Causes that settle the field, besides those that `isRecorded`. */
  also?: readonly Cause[]
}

const links = [
  'c__fenlei', 'c__danweihuansuanlv', 'c__jibendanwei', 'c__caigoumingxi', 'c__caigoudingdanmingxi', 'c__dingdanmingxi',
  'c__xiaoshoudingdanmingxi',
]

const rules: readonly Rule[] = [
  { fields: ['c__jibendanwei'] },
  { entities: ['e__cgddmx'], fields: ['c__fenlei'] },
  { entities: ['e__zzd', 'e__cxd'], fields: ['c__chanpinmingcheng'] },
  {
    entities: ['e__rkjlmx', 'e__rkjl', 'e__cgthmx', 'SalesOrderDetail', 'e__ckjlmx', 'e__xsthmx', 'e__zzdmx', 'e__cxdmx'],
    fields: ['c__fenlei', 'c__danweihuansuanlv', 'c__jibendanwei', 'c__caigoumingxi', 'c__jine', 'c__danjia'],
  },
  { entities: ['SalesOrderDetail', 'e__ckjlmx', 'e__xsthmx'], fields: links, also: ['chosen'] },
  { entities: ['e__rkjlmx', 'e__cgthmx'], fields: links, also: ['chosen', 'cascadedByChoice'] },
  { entities: ['e__wlqd', 'e__zzdmx', 'e__cxdmx'], fields: ['c__danwei'], also: ['chosen', 'cascadedByChoice'] },
  { entities: ['e__wlqdmx'], fields: ['c__wuliaodanwei'], also: ['chosen', 'cascadedByChoice'] },
]

/** What came with a record, or links a line to another document, can no longer be changed by hand. */
export const isSettled = ({ entity, name, type, g_fieldValue }: FormControl, cause: Cause) => !!g_fieldValue
  && rules.some(({ entities, fields, also }) => fields.includes(name)
    && (!entities || entities.includes(entity))
    && (causes[cause].isRecorded || type === 'reference' && also?.includes(cause)))

/** They are still saved. Once emptied, they can be typed in again. */
export function lockSettledFields(form: OpenForm) {
  form.onChange(({ control, cause, mapping }) => {
    if (!control.access && isSettled(control, mapping ? 'brought' : cause) && !(form.step && control.type === 'money')) control.access = 'settled'
    else if (control.access === 'settled' && !control.g_fieldValue) control.access = undefined
  })

  // In a step of a stored document, amounts can be corrected.
  if (form.step && form.purpose === 'edit') watch(() => [...form.sections, ...form.lines.list], blocks => {
    for (const control of blocks.flatMap(({ controls }) => controls)) {
      if (control.type === 'money' && !control.compute) control.access = undefined
    }
  })
}
