import type { Cause, Change, Effect, FollowUps, OpenForm, Question } from '../family.ts'
import { causeAfter } from './followUps.ts'
import { isBlank } from './formLines.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import { enterText, mergeField } from '@/fields/fieldType.ts'
import { toast } from '@/platform/index.ts'
import {
  type CascadeEntry, type MappingEntry, req_GetEntityCascade, req_GetEntityFieldMappingManager, req_initEntityDetailData,
  req_initEntityMainData,
} from '@/services/universal/forms.ts'

/**
 * The record in a reference field fills other fields, narrows what they offer, and brings detail lines. Except for these,
 * all of it stays in the form itself, or in the line that the reference stands in.
 */
export function followReferences(form: OpenForm, followUps: FollowUps) {
  const { family, step } = form
  /** Lines are typed in steps as anywhere else. */
  const asksIn = (line?: string) => (step && (line === undefined || !family.hasLines) ? family.step : family.form).asks
  const action = form.purpose === 'edit' ? 'update' : 'create'
  /** The keys of the lines that came with a record. */
  const brought = new Map<string, readonly string[]>()
  /** When each field was last filled, counted in changes by users, formulas and scripts. What follows from one is as old as that. */
  const filled = new WeakMap<FormControl, number>()
  let changes = 0
  /** Of the record that now has its effects: when it was asked about. What was filled since stays. */
  let asked = 0

  form.onChange(change => {
    const { field, line, control, cause, before, mapping } = change
    const present = cause === 'entered' || cause === 'chosen' ? ++changes : asked
    filled.set(control, present)
    if (control.type !== 'reference') return
    // Another customer empties the order of a delivery: its lines do not go to them.
    if (cause === 'cascadedByChoice' && !control.g_fieldValue && line === undefined) sources.forEach(source => drop(`${source} ${field}`))
    const isLast = line !== undefined && cause === 'cascadedByChoice' && !mapping && !family.lines.cascadesOn
    const id = isLast ? '' : askedOf(control)
    const left = cause !== 'entered' && before.g_fieldValue !== control.g_fieldValue ? askedOf(before) : ''
    followUps.plan(`reference ${line} ${field}`, 0, async () => {
      const effects = await Promise.all([
        ...left ? [release(change, left)] : [],
        ...id ? (asksIn(line)[cause] ?? []).map(question => ask[question](change, id)) : [],
      ])
      return () => {
        asked = present
        for (const happen of effects) happen?.()
      }
    })
  })

  const ask: Record<Question, (change: Change, id: string, mapping?: readonly MappingEntry[]) => Promise<Effect>> = {
    async filters(change, id) {
      const cascade = await cascadeOf(change, id)
      return () => narrow(change, change.control.g_fieldValue, cascade)
    },
    async relations(change, id) {
      const cascade = await cascadeOf(change, id)
      return () => relate(change, change.control.g_fieldValue, cascade)
    },
    async mapping(change, id) {
      const { success, data, msg } = await req_GetEntityFieldMappingManager(id, change.control.entity, change.field, action)
      return () => success ? fill(change, data ?? []) : toast(msg)
    },
    async mainData(change, id) {
      const { success, data } = await req_initEntityMainData(id, change.control.entity, change.field, action)
      if (!success) return undefined
      const entries = Object.values(data.data)
      const further = await Promise.all([
        ...entries.filter(isHalfTold).map(entry => lookUp(change, entry)),
        ...data.hasDetailEntity ? [ask.lines(change, id, entries)] : [],
      ])
      return () => {
        fill(change, entries)
        for (const entry of entries) relate(change, entry.destValue, relationsIn(entry))
        for (const happen of further) happen?.()
      }
    },
    async lines(change, id, mapping = []) {
      if (!form.lines.entity || change.line !== undefined) return undefined
      const { success, data } = await req_initEntityDetailData(id, change.control.entity, change.field, action)
      return success ? () => bring(change, 'lines', data.map(line => Object.values(line)), mapping) : undefined
    },
  }

  async function cascadeOf({ control }: Change, id: string): Promise<readonly CascadeEntry[]> {
    const { success, data } = await req_GetEntityCascade(id, control.entity, control.name)
    return success && data?.cascade || []
  }

  async function lookUp(change: Change, { destName: field, destValue }: MappingEntry): Promise<Effect> {
    const control = form.control({ field, line: change.line })
    return control && ask.relations({ ...change, field, control }, destValue)
  }

  /** What belonged to the record that was there before goes with it, unless the same choice filled it anew. */
  async function release(change: Change, id: string): Promise<Effect> {
    const cascade = await cascadeOf(change, id)
    return () => {
      narrow(change, '', cascade)
      for (const { associateField: field = '' } of cascade) {
        const control = form.control({ field, line: change.line })
        if (control && filled.get(control) !== asked) put(change, field, nothing, 'cascadedByChoice')
      }
    }
  }

  function put({ line, cause, chain }: Change, field: string, value: FieldValue, byChoice: Cause) {
    const control = form.control({ field, line })
    if (!control || filled.get(control)! > asked) return
    form.change({ field, line }, value, { cause: causeAfter(cause, byChoice), chain: chain + 1 })
  }

  /** Without a record, fields offer all that they may hold. */
  function narrow({ line }: Change, id: string | undefined, cascade: readonly CascadeEntry[]) {
    for (const { associateField: field = '', relationField: fieldName = '' } of cascade) {
      const control = form.control({ field, line })
      if (control) control.referenceFilterCondition = id ? { type: 'AND', filters: [{ fieldName, operator: '=', value: id }] } : undefined
    }
  }

  function relate(change: Change, id: string | undefined, cascade: readonly CascadeEntry[]) {
    narrow(change, id, cascade)
    for (const { mainField, result } of cascade) {
      const [first] = result ?? []
      if (!mainField) continue
      if (first) put(change, mainField, { g_value: first.name, g_fieldValue: first.id }, 'cascadedByChoice')
      else if (result && change.cause === 'cascadedByChoice') put(change, mainField, nothing, 'cascadedByChoice')
    }
  }

  function fill(change: Change, entries: readonly MappingEntry[]) {
    for (const entry of entries) {
      const control = form.control({ field: entry.destName, line: change.line })
      // A line that came with an order keeps the order's price, not that of the product.
      const isTold = change.mapping && control?.g_fieldValue
      if (control && !isTold) put(change, entry.destName, mappedValue(control, entry), 'mappedByChoice')
    }
    const lines = entries.flatMap(({ details }) => details ?? [])
    if (change.line === undefined) bring(change, 'mapping', lines, entries)
  }

  function drop(key: string) {
    form.lines.list.filter(line => brought.get(key)?.includes(line.key)).forEach(form.lines.remove)
    brought.delete(key)
  }

  /** Lines take the place of those that came with an earlier record of the field, and of what was left blank. */
  function bring(change: Change, source: typeof sources[number], lines: readonly MappingEntry[][], mapping: readonly MappingEntry[]) {
    const key = `${source} ${change.field}`
    drop(key)
    if (lines.length) form.lines.list.filter(isBlank).forEach(form.lines.remove)
    brought.set(key, lines.map(entries => {
      const { key: line } = form.lines.add()
      for (const entry of entries) relate({ ...change, line, cause: 'brought' }, entry.destValue, relationsIn(entry))
      for (const entry of entries) {
        const control = form.control({ field: entry.destName, line })
        // What follows from a record comes with it, or is asked for.
        const cause = entry.cascade ? 'brought' : 'cascadedByChoice'
        if (control) form.change({ field: entry.destName, line }, mappedValue(control, entry), { cause, chain: change.chain + 1, mapping })
      }
      return line
    }))
  }
}

/** What brings lines along with a record. */
const sources = ['lines', 'mapping'] as const

const nothing: FieldValue = { g_value: '', g_fieldValue: '' }

/** The record about which the server is asked: of a branch, the uppermost one. */
const askedOf = ({ topId, g_fieldValue = '' }: FieldValue) => topId ?? g_fieldValue

const relationsIn = ({ cascade = [] }: MappingEntry) => Array.isArray(cascade) ? cascade : cascade.cascade

/** The server leaves it to the form to ask what else follows. */
const isHalfTold = (entry: MappingEntry) => relationsIn(entry).some(({ result, lookupLevel }) => !result && lookupLevel)

function mappedValue(control: FormControl, { destName, destValue, destLabel }: MappingEntry): FieldValue {
  // It keeps its pictures and files.
  if (control.type === 'docComponent') return enterText(control, destLabel || destValue)
  // Pictures and files are known by where they are stored, not by a label.
  const label = Array.isArray(control.g_value) ? '' : destLabel
  const { g_value, g_fieldValue, lnglat } = mergeField(control, { fieldName: destName, fieldValue: destValue, label })
  return { g_value, g_fieldValue, lnglat }
}
