import { ref, shallowReactive } from 'vue'
import { controlOf, fieldName, isField } from './controlOf.ts'
import { type DrawnLayout, sourceNamed } from './drawnLayout.ts'
import { followRules } from './rules/followRules.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText } from '@/fields/fieldType.ts'
import { newSection } from '@/form/controls.ts'
import { createForm, extendForm, type Form, type FormSection, useForm } from '@/form/form.ts'
import { createLines, type FormLine, type LineGroup } from '@/form/lines.ts'
import { type Material, type MaterialOf, subFormsOf } from '@/material/index.ts'

/** The lines of one of the form's materials. */
export interface DrawnLines extends LineGroup {
  readonly material: MaterialOf<'ConfigSubForm'>
  /** Of which they are records. */
  readonly entity: string
}

/** A form that a company drew itself, while somebody fills it in. */
export interface DrawnForm extends Form {
  readonly drawn: DrawnLayout
  readonly groups: readonly DrawnLines[]
  /** What was entered, by field, as the server would get it; a typed value counts once its field was left. */
  readonly entered: Readonly<Record<string, string>>
  /** What a material holds, in the form or in the line with that key. */
  controlOf(material: Material, line?: string): FormControl | undefined
  /** Neither layout nor rights nor rules hide it. */
  shows(material: Material, line?: string): boolean
  /** The form, or the line with that key, is stored: here it can only be read. */
  close(line?: string): void
  /** The part of the form that a container folds, by its gid; that of a tab, by its gid and `tid`. */
  section(id: string): FormSection
}

/** Where the parts of a drawn form find it. */
export const useDrawnForm = () => useForm() as DrawnForm

export function createDrawnForm(drawn: DrawnLayout): DrawnForm {
  const { root, entity } = drawn
  const form = createForm()
  /** By field, and by the element that holds it. */
  const [byField, byElement] = [new Map<string, FormControl>(), new Map<string, FormControl>()]
  const sections = new Map<string, FormSection>()
  const entered = shallowReactive<Record<string, string>>({})

  function addSection(id: string, title = '', isOpen = true): FormSection {
    const section = shallowReactive({ ...newSection(title, []), id, isOpen })
    sections.set(id, section)
    return section
  }

  /** Two materials of the same field show the same control. */
  function fill(materials: readonly Material[], section: FormSection) {
    for (const material of materials) {
      if (material.type === 'ConfigSection') fill(material.children, addSection(material.gid, material.label.text, material.label.show !== false))
      else if (material.type === 'ConfigGridContainer') fill(material.children, section)
      else if (material.type === 'ConfigTabbar') fillTabs(material)
      else if (isField(material)) {
        const known = byField.get(fieldName(material))
        const control = known ?? controlOf(material, drawn, entity)
        byField.set(control.name, control)
        byElement.set(material.gid, control)
        if (!known) section.controls.push(control)
      }
    }
  }

  /** One of them is open at a time. */
  function fillTabs({ gid, tabbar, tabbarShow, children }: MaterialOf<'ConfigTabbar'>) {
    const chosen = ref(tabbarShow)
    for (const { tid = '', name: title = '', childIds = [] } of tabbar) {
      const section: FormSection = {
        id: `${gid} ${tid}`,
        title,
        controls: [],
        get isOpen() { return chosen.value === tid },
        set isOpen(opens) { if (opens) chosen.value = tid },
      }
      sections.set(section.id, section)
      fill(children.filter(child => childIds.includes(child.gid)), section)
    }
  }

  function linesOf(material: MaterialOf<'ConfigSubForm'>): DrawnLines {
    const { label, children, datasource } = material
    const lineEntity = sourceNamed(root, datasource.datasource)?.entityname ?? ''
    const newControls = () => children.filter(isField).map(child => controlOf(child, drawn, lineEntity))
    const started = (line: FormLine, isCopy: boolean) => {
      rules.apply(line.key)
      form.start(line.controls, isCopy ? 'copied' : 'default', line.key)
    }
    return { ...createLines(form, { title: label.text || '子表单', newControls, started }), material, entity: lineEntity }
  }

  fill(root.form, addSection(root.gid))
  form.sections = [...sections.values()]
  form.onEntered(({ field, line, control }) => { if (line === undefined) entered[field] = sentText(control) })

  const open: DrawnForm = extendForm(form, {
    drawn, entered,
    groups: subFormsOf(root).map(linesOf),
    controlOf: (material: Material, line?: string) =>
      line === undefined ? byElement.get(material.gid) : isField(material) ? form.control({ field: fieldName(material), line }) : undefined,
    section: (id: string) => sections.get(id)!,
    shows: (material: Material, line?: string) => rules.shows(material, line),
    close: (line?: string) => rules.close(line),
  })
  const rules = followRules(open)
  rules.apply()
  for (const group of open.groups) group.add()
  form.start(form.controls(), 'default')
  return open
}
