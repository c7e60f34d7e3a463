import { type Cause, causeAfter, causes } from './causes.ts'
import { isChanged } from './controls.ts'
import type { Effect } from './followUps.ts'
import type { Change, Form, Place } from './form.ts'
import { isBlank, type LineGroup } from './lines.ts'
import type { FieldFile, FieldValue, FormControl } from '@/fields/control.ts'
import { enterText, mergeField } from '@/fields/fieldType.ts'
import type { CascadeEntry, MappingEntry } from '@/services/universal/forms.ts'

/** The record on whose page a new one is begun. That belongs to it, unless the user chooses differently. */
export interface ParentRecord {
  /** The field of the new record that names it. */
  field: string
  id: string
  idField: string
}

/**
 * What a record in a reference field does to the form, or to the line that it stands in. Fields that were filled since it was
 * chosen stay as they are. Lines that it brings go into the group that `linesOf` returns.
 */
export function createRecordEffects(form: Form, linesOf: () => LineGroup | undefined, parent?: ParentRecord) {
  /**
   * When each field was last filled. The time is the number of changes by users, formulas and scripts so far; what follows from
   * one of these has its time. Before them come the defaults, then the record on whose page the form was begun.
   */
  const filled = new WeakMap<FormControl, number>()
  const begun = 1
  let changes = begun
  /** The time of the change whose answers are being put into the form. */
  let present = 0
  /** Fields that hold something from before the record that narrows them, until it is known whose that is. */
  const unproven = new WeakSet<FormControl>()
  /** Where the files are stored that came with the records of a field. All others were added by people, and stay. */
  const brought = new WeakMap<FormControl, ReadonlySet<string>>()

  form.onChange(({ control, cause }) => {
    const { isEntered, isParent } = causes[cause]
    filled.set(control, isEntered ? ++changes : isParent ? Math.max(begun, present) : present)
    if (isEntered) unproven.delete(control)
  })

  const isLater = (control: FormControl) => filled.get(control)! > present

  function put(change: Change, field: string, value: FieldValue, byChoice: Cause) {
    const place = { field, line: change.line }
    const control = form.control(place)
    if (!control || isLater(control)) return
    form.change(place, value, { cause: causeAfter(change.cause, byChoice), after: change })
  }

  function relate(change: Change, id: string | undefined, cascade: readonly CascadeEntry[]) {
    narrow(form, change, id, cascade)
    take(change, cascade)
  }

  const isParent = ({ line }: Change, field: string, id?: string) => line === undefined && field === parent?.field && id === parent.id

  function take(change: Change, cascade: readonly CascadeEntry[]) {
    for (const { mainField = '', result } of cascade) {
      const [first] = result ?? []
      const cause = isParent(change, mainField, first?.id) ? 'parent' : 'cascadedByChoice'
      if (first) put(change, mainField, { g_value: first.name, g_fieldValue: first.id }, cause)
      else if (result && change.cause === 'cascadedByChoice') put(change, mainField, nothing, 'cascadedByChoice')
    }
  }

  /**
   * Empties what belonged to the former record, unless the new one has filled it already. Of what that one had filled in, only
   * files and lines go: fields that are demanded would be empty.
   */
  function release(change: Change, cascade: readonly CascadeEntry[]) {
    narrow(form, change, '', cascade)
    dropLines(change.control)
    dropFiles(change)
    for (const { associateField: field = '' } of cascade) {
      const control = form.control({ field, line: change.line })
      // The new record is asked about that, too.
      const mayStay = !!control && unproven.has(control) && !!change.control.g_fieldValue
      if (control && filled.get(control) !== present && !mayStay) put(change, field, nothing, 'cascadedByChoice')
    }
  }

  const filesIn = ({ g_value }: FieldValue) => Array.isArray(g_value) ? g_value : []

  const isBrought = ({ control: source }: Change, path: string) => !!brought.get(source)?.has(path)

  /** Such a field is not the record's own: of two people who change it, each keeps what they added. */
  function putFiles(change: Change, control: FormControl, files: readonly FieldFile[], isGone = (path: string) => isBrought(change, path)) {
    const left = filesIn(control).filter(({ path }) => !isGone(path))
    if (!files.length && left.length === filesIn(control).length) return
    const cause = isChanged(control) ? 'mappedByChoice' : causeAfter(change.cause, 'mappedByChoice')
    form.change({ field: control.name, line: change.line }, { g_value: [...files, ...left] }, { cause, after: { chain: change.chain } })
  }

  /** Those that came with the records of its field, or else with the one of these `entries`, and not with the others, too. */
  function dropFiles(change: Change, entries?: readonly MappingEntry[]) {
    const paths = entries && pathsIn(change, entries)
    const isGone = paths && ((path: string) => paths.includes(path) && !isBrought(change, path))
    for (const control of form.controls(change.line)) putFiles(change, control, [], isGone)
  }

  const pathsIn = ({ line }: Pick<Place, 'line'>, entries: readonly MappingEntry[]) => entries.flatMap(entry => {
    const control = form.control({ field: entry.destName, line })
    return control ? filesIn(mappedValue(control, entry)).map(({ path }) => path) : []
  })

  const learnFiles = ({ control: source, line }: Pick<Change, 'control' | 'line'>, entries: readonly MappingEntry[]) =>
    void brought.set(source, new Set([...brought.get(source) ?? [], ...pathsIn({ line }, entries)]))

  function fill(change: Change, entries: readonly MappingEntry[]) {
    for (const entry of entries) {
      const control = form.control({ field: entry.destName, line: change.line })
      // A line that came with an order keeps the order's price, not that of the product.
      const isTold = change.mapping && control?.g_fieldValue
      // Some servers name the field that holds the record, and leave the record out.
      const isRecord = entry.destName === change.field && !entry.destValue
      // A colleague's usual account is no more than a proposal.
      const isKept = change.control.to === 'User' && isParent(change, entry.destName, control?.g_fieldValue)
      if (!control || isTold || isRecord || isKept) continue
      const value = mappedValue(control, entry)
      // There is one signature.
      if (Array.isArray(value.g_value) && control.type !== 'signature') putFiles(change, control, value.g_value)
      else put(change, entry.destName, value, 'mappedByChoice')
    }
    const lines = entries.flatMap(({ details }) => details ?? [])
    if (change.line === undefined) bring(change, lines, entries)
  }

  /** Those that came with the record in a field; what the `latest` choice there has brought stays. */
  function dropLines(control: FormControl, latest?: Change) {
    const group = linesOf()
    group?.list.filter(({ source }) => source?.control === control && source !== latest).forEach(group.remove)
  }

  function bring(change: Change, lines: readonly MappingEntry[][], mapping: readonly MappingEntry[]) {
    dropLines(change.control, change)
    const group = linesOf()
    if (!group || present === begun && group.list.some(({ controls }) => controls.some(isLater))) return
    if (lines.length) group.list.filter(isBlank).forEach(group.remove)
    for (const entries of lines) {
      const { key: line } = group.add(change)
      for (const entry of entries) relate({ ...change, line, cause: 'brought' }, entry.destValue, relationsIn(entry))
      for (const entry of entries) {
        const control = form.control({ field: entry.destName, line })
        // With a cascade, the server has told all that follows; otherwise it still has to be asked.
        const cause = entry.cascade ? 'brought' : 'cascadedByChoice'
        if (control) form.change({ field: entry.destName, line }, mappedValue(control, entry), { cause, after: change, mapping })
      }
      // A picture of the product came with the line.
      for (const control of form.controls(line)) if (control.to === 'Product') learnFiles({ control, line }, entries)
    }
  }

  return {
    take, relate, release, fill, bring, dropLines, dropFiles, learnFiles, unproven,
    /** Whether a record fills fields with files that it has not brought. */
    meetsFiles: (change: Change, entries: readonly MappingEntry[]) => form.controls(change.line).some(control =>
      entries.some(({ destName }) => destName === control.name) && filesIn(control).some(({ path }) => !isBrought(change, path))),
    isBefore: (one: FormControl, other: FormControl) => filled.get(one)! < filled.get(other)!,
    /** Late answers count as old as the choice that they are about: they replace nothing that was filled since. */
    about(control: FormControl) {
      const then = filled.get(control)!
      return (answers: readonly (Effect | null)[]) => {
        present = then
        for (const happen of answers) happen?.()
        present = 0
      }
    },
  }
}

/** Without an id, the fields offer all that they may hold. */
export function narrow(form: Form, { line }: Pick<Place, 'line'>, id: string | undefined, cascade: readonly CascadeEntry[]) {
  for (const { associateField: field = '', relationField: fieldName = '' } of cascade) {
    const control = form.control({ field, line })
    if (control) control.referenceFilterCondition = id ? { type: 'AND', filters: [{ fieldName, operator: '=', value: id }] } : undefined
  }
}

const nothing: FieldValue = { g_value: '', g_fieldValue: '' }

export const relationsIn = ({ cascade = [] }: MappingEntry) => Array.isArray(cascade) ? cascade : cascade.cascade ?? []

export function mappedValue(control: FormControl, { destName, destValue, destLabel }: MappingEntry): FieldValue {
  // Only the text changes: the document keeps its pictures and files.
  if (control.type === 'docComponent') return enterText(control, destLabel || destValue)
  // Pictures and files are known by where they are stored, not by a label.
  const label = Array.isArray(control.g_value) ? '' : destLabel
  const { g_value, g_fieldValue, lnglat } = mergeField(control, { fieldName: destName, fieldValue: destValue, label })
  return { g_value, g_fieldValue, lnglat }
}
