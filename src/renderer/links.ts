import { type FieldMaterial, isField } from './controlOf.ts'
import type { DrawnForm, DrawnLines } from './drawnForm.ts'
import { leavesOf } from './drawnLayout.ts'
import { departmentNamed } from './fields/departments.ts'
import { subjectNamed } from './fields/subjects.ts'
import { tell } from '@/core/tell.ts'
import { type FieldValue, type FormControl, type FoundRecord, plainText } from '@/fields/control.ts'
import { chosenValue } from '@/fields/reference/findRecords.ts'
import { mergeField, sentText } from '@/fields/fieldType.ts'
import { causeAfter } from '@/form/causes.ts'
import type { Change } from '@/form/form.ts'
import { causeIn, isBlank } from '@/form/lines.ts'
import { followReferences, naming } from '@/form/references.ts'
import type { Material } from '@/material/index.ts'
import { toast } from '@/platform/index.ts'
import { universal } from '@/record/families/universal.ts'
import { linesOf, readLines } from '@/form/storedLines.ts'
import { req_getDataByMFZn } from '@/services/rendererMetadata.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'

/** What a chosen record means for the fields around it, as in the forms of records. */
export const followChoices = (form: DrawnForm) => followReferences(form, {
  action: 'create',
  // Of fields that belong to no record, the server knows nothing.
  questions: ({ control: { entity }, cause }) => entity && universal.form.asks[cause] || [],
})

/** Finds a record by its id or name; undefined for fields that hold no record. */
const finderFor = ({ records, to = '', subjectType = '' }: FormControl) =>
  records?.named ?? { Subject: subjectNamed(subjectType), BusinessUnit: departmentNamed }[to]

const valueWith = (control: FormControl, record?: FoundRecord): FieldValue =>
  !record ? plainText() : control.records ? chosenValue(control, [record]) : { g_value: record.name, g_fieldValue: record.id }

/** Defaults, rules and formulas may give a record by its id alone, or by its name: the other one is looked up. */
export const nameRecords = (form: DrawnForm) => form.onEntered(change => {
  const { control, field, line, cause } = change
  const { g_value, g_fieldValue: text } = control
  const find = finderFor(control)
  if (g_value || !text || !find) return
  form.plan(naming({ field, line }), 0, async () => {
    const record = await find(text)
    if (record === null) return null
    return () => {
      if (control.g_fieldValue !== text) return
      const value = valueWith(control, record)
      if (value.g_fieldValue === text) control.g_value = value.g_value
      else form.change({ field, line }, value, { cause: causeAfter(cause, 'entered') })
    }
  })
})

const isLinked = (material: Material): material is FieldMaterial => isField(material) && !!material.datasource.linkdata.entity
  // 1 is for new records, 2 for changes.
  && material.datasource.linkdata.triggerTiming.some(moment => Number(moment) === 1)

/** Fields that show something of another record, found by what stands in some fields of the form. */
export function followLinks(form: DrawnForm) {
  const linked = leavesOf(form.drawn.root.form).filter(isLinked)

  if (linked.length) form.onEntered(change => {
    for (const material of linked) {
      const { conditions } = material.datasource.linkdata
      const places = change.line === undefined ? [undefined, ...form.groups.flatMap(({ list }) => list.map(({ key }) => key))] : [change.line]
      const isDriven = conditions.some(({ componentid }) => form.nearestControl(componentid, change.line) === change.control)
      if (isDriven) for (const line of places) follow(material, line, change)
    }
  })

  function follow(material: FieldMaterial, line: string | undefined, by: Pick<Change, 'cause' | 'chain'>) {
    const control = form.controlOf(material, line)
    if (!control) return
    const { entity, conditions, showfield } = material.datasource.linkdata
    const set = (value: FieldValue | string) =>
      form.change({ field: control.name, line }, value, { cause: causeIn(form, line, causeAfter(by.cause, 'entered')), after: by })
    const filters = conditions.map(({ componentid, entityfield }) => {
      const driver = form.nearestControl(componentid, line)
      return { fieldName: entityfield, operator: '=' as const, value: driver ? sentText(driver) : '' }
    })
    form.plan(`link ${line} ${material.gid}`, 0, async () => {
      if (filters.some(({ value }) => !value)) return () => set('')
      const { success, data, reason, msg } = await req_getDataByMFZn(entity, showfield, { type: 'AND', filters }, 1, 1)
      if (success) {
        const text = String(data.data[0]?.[showfield] ?? '')
        // The answer is the text to read: where the field holds records, it is looked up by that.
        const find = text ? finderFor(control) : undefined
        const record = await find?.(text)
        return record === null ? null : () => set(find ? valueWith(control, record) : text)
      }
      if (reason !== 'refused') return null
      // The present value belongs to the former record.
      return () => {
        set('')
        toast(msg)
      }
    })
  }

  return {
    /** A new line begins with what the form has chosen already. */
    start(line: string) {
      for (const material of linked) {
        const control = form.controlOf(material, line)
        const drivers = material.datasource.linkdata.conditions.map(({ componentid }) => form.nearestControl(componentid, line))
        if (control && !control.g_fieldValue && drivers.length && drivers.every(driver => driver?.g_fieldValue)) follow(material, line, { cause: 'default', chain: 0 })
      }
    },
  }
}

/** Lines that an earlier record brings, which the user chose in a field of the form. */
export function bringLines(form: DrawnForm) {
  for (const group of form.groups) {
    const source = form.elements.get(group.material.datasource.linkformdata.entity)
    const control = source && form.controlOf(source)
    if (!control) continue
    form.onEntered(change => {
      if (change.control !== control) return
      form.plan(`lines ${group.material.gid}`, 0, async () => {
        if (!control.g_value) await form.answered(naming(change))
        const lines = await linesIn(control, group)
        const isOther = change.before.g_fieldValue !== control.g_fieldValue
        return () => {
          // If the new lines did not come, those of a former record must go all the same.
          if (!lines && !isOther) return
          group.list.filter(line => line.source?.control === control || (lines?.length && isBlank(line))).forEach(group.remove)
          for (const fields of lines ?? []) addLine(group, fields, change)
        }
      })
    })
  }

  function addLine({ add, material }: DrawnLines, fields: readonly EntityField[], source: Change) {
    const { key: line } = add(source)
    for (const { componentid, entityfield } of material.datasource.linkformdata.conditions) {
      const target = form.elements.get(componentid)
      const control = target && form.controlOf(target, line)
      const field = fields.find(({ fieldName }) => fieldName === entityfield)
      if (!control || !field) continue
      const { g_value, g_fieldValue } = mergeField(control, field)
      form.change({ field: control.name, line }, { g_value, g_fieldValue }, { cause: 'brought' })
    }
  }
}

async function linesIn({ to = '', g_fieldValue: id }: FormControl, { entity }: DrawnLines): Promise<(readonly EntityField[])[] | null> {
  if (!id) return []
  const { success, data, msg } = await req_genericEntityGetEntityData(to, id)
  if (!success) return tell(msg)
  const { lines, failed } = await readLines(entity, linesOf(data).map(line => line.id))
  return failed ? tell(failed.msg) : lines.map(({ fields }) => fields)
}
