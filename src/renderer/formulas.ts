import { isField } from './controlOf.ts'
import type { DrawnForm } from './drawnForm.ts'
import { leavesOf } from './drawnLayout.ts'
import type { FormControl } from '@/fields/control.ts'
import { causeAfter } from '@/form/causes.ts'
import type { Change } from '@/form/form.ts'
import { causeIn } from '@/form/lines.ts'
import type { Material } from '@/material/index.ts'
import { amountText } from '@/utils/tools/numbers.ts'

interface Formula {
  material: Material
  text: string
  reads: readonly string[]
}

const formulasIn = (form: DrawnForm, materials: readonly Material[]): Formula[] => leavesOf(materials).flatMap(material => {
  const text = isField(material) && material.datasource.complexformula
  return text ? [{ material, text, reads: form.readBy(text) }] : []
})

/** Fields that the company gave a formula follow what their formulas read, as it is typed. */
export function followFormulas(form: DrawnForm) {
  const own = formulasIn(form, form.drawn.root.form.filter(({ type }) => type !== 'ConfigSubForm'))
  const ofLines = form.groups.map(group => ({ group, formulas: formulasIn(form, group.material.children) }))
  const formulasAt = (line?: string) => line === undefined ? own
    : ofLines.find(({ group }) => group.list.some(({ key }) => key === line))?.formulas ?? []

  form.onChange(change => {
    const { field, line } = change
    const places = line === undefined ? [undefined, ...form.groups.flatMap(({ list }) => list.map(({ key }) => key))] : [line]
    for (const place of places) {
      // What a line has itself counts there, whatever the form has under that name.
      if (place !== line && form.control({ field, line: place })) continue
      for (const formula of formulasAt(place)) if (formula.reads.includes(field)) follow(formula, place, change)
    }
  })

  function follow({ material, text }: Formula, line: string | undefined, by: Pick<Change, 'cause' | 'chain'>) {
    const control = form.controlOf(material, line)
    if (!control) return
    form.plan(`formula ${line} ${material.gid}`, 0, async () => {
      const answer = await form.calculate(text, line)
      if (answer === null) return null
      const result = resultText(answer, control)
      return () => form.change({ field: control.name, line }, result, { cause: causeIn(form, line, causeAfter(by.cause, 'entered')), after: by })
    })
  }

  return {
    /** Some formulas read no field; a new line also begins with what the form holds already. */
    start(line?: string) {
      for (const formula of formulasAt(line)) {
        const isAnswerable = formula.reads.some(field => (form.control({ field, line }) ?? form.control({ field }))?.g_fieldValue)
        if (isAnswerable || !formula.reads.length) follow(formula, line, { cause: 'default', chain: 0 })
      }
    },
  }
}

/** Sums of binary fractions are a little off; money has two places. */
function resultText(value: unknown, { type }: FormControl): string {
  if (typeof value !== 'number') return String(value ?? '')
  return type === 'money' ? amountText(value) : String(Number(value.toPrecision(15)))
}
