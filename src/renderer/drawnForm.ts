import { computed, ref, shallowReactive, shallowRef } from 'vue'
import { isLeftOut } from './containers/leftOut.ts'
import { controlOf, type FieldMaterial, fieldName, isField } from './controlOf.ts'
import { type DrawnLayout, sourceNamed } from './drawnLayout.ts'
import { followFormulas } from './formulas.ts'
import { bringLines, followChoices, followLinks, nameRecords } from './links.ts'
import { followRules } from './rules/followRules.ts'
import { contentOf } from './rules/states.ts'
import { createFormScripts, type FormScripts } from './scripts/formScripts.ts'
import { textStyle } from './textStyle.ts'
import type { FilterGroup } from '@/core/condition.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText } from '@/fields/fieldType.ts'
import { eachField, newSection } from '@/form/controls.ts'
import { createForm, extendForm, type Form, type FormSection, type Place, useForm } from '@/form/form.ts'
import { createLines, type FormLine, type LineGroup } from '@/form/lines.ts'
import type { FormLayout, Material, MaterialOf } from '@/material/index.ts'
import { useMissingRecord } from '@/record/form/missingRecord.ts'
import { createRegistry } from '@/record/form/registry.ts'

/** The lines of one of the form's elements. */
export interface DrawnLines extends LineGroup {
  readonly material: MaterialOf<'ConfigSubForm'>
  /** Of which they are records. */
  readonly entity: string
}

/** A form that a company drew itself, while somebody fills it in. */
export interface DrawnForm extends Form, FormScripts {
  readonly drawn: DrawnLayout
  /** The outermost elements, in their order; containers hold the others. Scripts may change this list. */
  materials: readonly Material[]
  /** All elements, by their gids. */
  readonly elements: ReadonlyMap<string, Material>
  readonly groups: readonly DrawnLines[]
  /** What was entered, by field, as the server would get it; a typed value counts once its field was left. */
  readonly entered: Readonly<Record<string, string>>
  /** What an element holds, in the form or in the line with that key. */
  controlOf(material: Material, line?: string): FormControl | undefined
  /** What the element with that gid holds for a line: its own comes before the form's. */
  nearestControl(gid: string, line?: string): FormControl | undefined
  /** Neither layout nor rights nor rules hide it. */
  shows(material: Material, line?: string): boolean
  /** The part of the form that a container folds, by its gid; that of a tab, by its gid and `tid`. */
  section(id: string): FormSection
  /** A script changed elements. */
  refresh(): void
  /** The form, or the line with that key, is stored: here it can only be read. The id is that of the record that holds it. */
  close(id: string, line?: string): void
}

/** Where the parts of a drawn form find it. */
export const useDrawnForm = () => useForm() as DrawnForm

export function createDrawnForm(drawn: DrawnLayout): DrawnForm {
  const { root, entity } = drawn
  const form = createForm()
  const addRecord = useMissingRecord(form)
  const registry = createRegistry(form)
  const elements = new Map<string, Material>()
  /** By field, and by the element that holds it. */
  const [byField, byElement] = [new Map<string, FormControl>(), new Map<string, FormControl>()]
  const sections = new Map<string, FormSection>()
  const entered = shallowReactive<Record<string, string>>({})
  const top = shallowRef<readonly Material[]>([])

  function addSection(id: string, title = '', isOpen = true): FormSection {
    const section = shallowReactive({ ...newSection(title, []), id, isOpen })
    sections.set(id, section)
    return section
  }

  function fill(container: FormLayout | Material, section: FormSection, materials = contentOf(container)) {
    eachField(materials, material => {
      elements.set(material.gid, material)
      if (isField(material)) addField(material, section)
      else if (material.type === 'ConfigSection') fill(material, addSection(material.gid, material.label.text, material.label.show !== false))
      else if (material.type === 'ConfigTabbar') fillTabs(material, section)
      else if (material.type !== 'ConfigSubForm') fill(material, section)
      else if (!isLeftOut(material, container)) form.groups = [...form.groups, linesOf(material)]
    })
  }

  /** Two elements of the same field show the same control. */
  function addField(material: FieldMaterial, section: FormSection) {
    const known = byField.get(fieldName(material))
    const control = known ?? equipped(controlOf(material, drawn, entity), material)
    byField.set(control.name, control)
    byElement.set(material.gid, control)
    if (!known) section.controls.push(control)
  }

  /** One of them is open at a time. */
  function fillTabs(material: MaterialOf<'ConfigTabbar'>, around: FormSection) {
    const chosen = ref(material.tabbarShow)
    const childrenOf = (ids: readonly string[]) => material.children.filter(({ gid }) => ids.includes(gid))
    for (const { tid = '', name: title = '', childIds = [] } of material.tabbar) {
      const section: FormSection = {
        id: `${material.gid} ${tid}`,
        title,
        controls: [],
        get isOpen() { return chosen.value === tid },
        set isOpen(opens) { if (opens) chosen.value = tid },
      }
      sections.set(section.id, section)
      fill(material, section, childrenOf(childIds))
    }
    fill(material, around, material.children.filter(({ gid }) => !elements.has(gid)))
  }

  function linesOf(material: MaterialOf<'ConfigSubForm'>): DrawnLines {
    const { label, children, datasource, operation } = material
    for (const child of children) elements.set(child.gid, child)
    const lineEntity = sourceNamed(root, datasource.datasource)?.entityname ?? ''
    const started = (line: FormLine, isCopy: boolean) => {
      for (const child of children) {
        const control = open.controlOf(child, line.key)
        if (control && isField(child)) equipped(control, child, line.key)
      }
      rules.apply(line.key)
      form.start(line.controls, isCopy ? 'copied' : 'default', line.key)
      formulas.start(line.key)
      links.start(line.key)
    }
    return {
      ...createLines(form, {
        title: label.text || '子表单',
        titleStyle: textStyle(label.css),
        newControls: () => eachField(children.filter(isField), child => controlOf(child, drawn, lineEntity)),
        started,
        isFull: !operation.addmode_add,
        isKept: operation.addmode_del ? 'stored' : true,
      }),
      material,
      entity: lineEntity,
    }
  }

  /** What a field can do in this form alone. */
  function equipped(control: FormControl, material: FieldMaterial, line?: string): FormControl {
    const place: Place = { field: control.name, line }
    if (control.type === 'reference') control.onAdd = () => addRecord(place)
    if (material.type === 'ConfigBizEq') {
      control.onLookUp = accountName => registry.GS_DEFINE_QUERY({ accountName, targets: [{ key: 'name', value: control.name }, ...targetsOf(material)] })
    }
    const { linkcomponent } = material.datasource
    if (linkcomponent) control.onOffer = event => event === 'open' ? offerOf(control, linkcomponent, line) : undefined
    return control
  }

  /** The fields that take what the register of companies knows. */
  const targetsOf = ({ mapping }: MaterialOf<'ConfigBizEq'>) => mapping.flatMap(({ use, bizfield: key, componentid }) => {
    const element = elements.get(componentid)
    const control = use && element && open.controlOf(element)
    return control ? { key, value: control.name } : []
  })

  /** Another field may narrow what this one offers. */
  function offerOf({ referenceFilterCondition }: FormControl, gid: string, line?: string): FilterGroup | undefined {
    const linked = open.nearestControl(gid, line)
    const value = linked && sentText(linked)
    if (!value) return undefined
    return { type: 'AND', filters: [{ fieldName: linked.name, operator: '=', value }], children: referenceFilterCondition && [referenceFilterCondition] }
  }

  function place(next: readonly Material[]) {
    fill(root, sections.get(root.gid)!, next.filter(({ gid }) => !elements.has(gid)))
    form.sections = [...sections.values()]
    root.form = [...next]
    top.value = next
  }
  const materials = computed({
    get: () => top.value,
    set(next) {
      place(next)
      rules.apply()
    },
  })

  const open = extendForm(form, {
    drawn, elements, entered, materials,
    controlOf: (material: Material, line?: string) =>
      line === undefined ? byElement.get(material.gid) : isField(material) ? form.control({ field: fieldName(material), line }) : undefined,
    nearestControl(gid: string, line?: string) {
      const material = elements.get(gid)
      return material && (open.controlOf(material, line) ?? open.controlOf(material))
    },
    section: (id: string) => sections.get(id)!,
    shows: (material: Material, line?: string) => rules.shows(material, line),
    refresh: () => rules.apply(),
    close(id: string, key?: string) {
      const line = form.groups.flatMap(({ list }) => list).find(each => each.key === key)
      if (line) line.id = id
      rules.close(key)
    },
  }) as Form as DrawnForm
  form.onEntered(({ field, line, control }) => { if (line === undefined) entered[field] = sentText(control) })

  addSection(root.gid)
  place(root.form)
  Object.assign(open, createFormScripts(open))
  const rules = followRules(open)
  const formulas = followFormulas(open)
  followChoices(open)
  nameRecords(open)
  const links = followLinks(open)
  bringLines(open)
  rules.apply()
  form.start(form.controls(), 'default')
  formulas.start()
  for (const group of open.groups) if (!group.isFull) group.add()
  return open
}
