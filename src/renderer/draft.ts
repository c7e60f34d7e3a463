import { type FieldMaterial, isField } from './controlOf.ts'
import type { DrawnForm, DrawnLines } from './drawnForm.ts'
import { leavesOf } from './drawnLayout.ts'
import { checkOf } from './fields/checks.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText } from '@/fields/fieldType.ts'
import { isSent, mistakeIn } from '@/form/controls.ts'
import { type FormLine, isBlank } from '@/form/lines.ts'
import { uploadsLast } from '@/form/mistakes.ts'
import type { Material } from '@/material/index.ts'

export interface TypedLine {
  group: DrawnLines
  line: FormLine
  /** What the user sees above it. */
  title: string
}

/** Lines that nobody has touched count as none. */
export const typedLines = (form: DrawnForm): TypedLine[] => form.groups.flatMap(group => group.list.flatMap((line, index) =>
  isBlank(line) ? [] : { group, line, title: `${group.title}${index + 1}` }))

const byPosition = (one: Material, other: Material) => (one.sortindex ?? 0) - (other.sortindex ?? 0)

/** Marks what cannot be saved, and says why: only what the user can fill in is demanded. */
export const mistakesIn = (form: DrawnForm): string[] => uploadsLast([
  ...mark(form, form.materials.toSorted(byPosition)),
  ...typedLines(form).filter(({ group }) => form.shows(group.material))
    .flatMap(({ group, line, title }) => mark(form, group.material.children, line.key).map(text => `${title}：${text}`)),
])

const mark = (form: DrawnForm, materials: readonly Material[], line?: string): string[] => leavesOf(materials).flatMap(material => {
  const control = form.controlOf(material, line)
  if (!control || !isField(material)) return []
  control.mistake = mistakeOf(control, material)
  return control.mistake ?? []
})

/** The company may have words of its own for what is missing. */
function mistakeOf(control: FormControl, material: FieldMaterial): string | undefined {
  const expression = 'expression' in material ? material.expression : []
  const mistake = mistakeIn(control, false)
  if (mistake) return isEmpty(control) ? expression.find(({ type }) => type === 'required')?.msg || `${control.label}必填` : mistake
  return control.hidden || control.access ? undefined : checkOf({ ...material, expression })(sentText(control))
}

/** What the user may fill in, also where the form hides it. The server refuses a record with anything else. */
export const valuesOf = (form: DrawnForm, materials: readonly Material[], line?: string, isDetail = false): Record<string, string> =>
  Object.fromEntries(leavesOf(materials).flatMap(material => {
    const control = form.controlOf(material, line)
    const isBound = isField(material) && material.datasource.field
    return control && isBound && isSent(control) ? [[control.name, sentText(control, isDetail)]] : []
  }))

/** The record and its lines, as scripts know them. */
export const draftOf = (form: DrawnForm) => ({
  data_obj: valuesOf(form, form.drawn.root.form),
  mx_data: typedLines(form).map(({ group, line }) => valuesOf(form, group.material.children, line.key)),
})
