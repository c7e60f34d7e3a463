import { isThere, tellAt } from './atPage.ts'
import { causes } from './causes.ts'
import type { Effect } from './followUps.ts'
import type { Change, Form, Place } from './form.ts'
import type { LineGroup } from './lines.ts'
import { createRecordEffects, narrow, type ParentRecord, relationsIn } from './recordEffects.ts'
import { readRecord } from './storedLines.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isLost, type ResponseData } from '@/core/request/types.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import { shownFields } from '@/fields/reference/findRecords.ts'
import { toast } from '@/platform/index.ts'
import {
  type CascadeEntry, type MappingEntry, req_GetEntityCascade, req_GetEntityFieldMappingManager, req_initEntityDetailData, req_initEntityMainData,
} from '@/services/universal/forms.ts'
import type { EntityField } from '@/services/universal/records.ts'

export type Question =
  /** Which records other fields offer from now on. */
  | 'filters'
  /** The same, and which of those other fields take at once. */
  | 'relations'
  | 'mapping'
  /** All that it means for a record that starts with it. */
  | 'mainData'
  /** The same, while other fields go on offering all that they may hold. */
  | 'startData'
  | 'lines'

interface ReferenceWays {
  /** What the form does with its record. */
  action: 'create' | 'update'
  questions(change: Change): readonly Question[]
  lines?(): LineGroup | undefined
  parent?: ParentRecord
}

/** The key under which a form plans to look up a record of which a field has only the id or the name. */
export const naming = ({ field, line }: Place) => `name ${line} ${field}`

export function followReferences(form: Form, { action, questions, lines = () => undefined, parent }: ReferenceWays) {
  const effects = createRecordEffects(form, lines, parent)
  /** The record of a field to which belongs what stands around it: the user may choose several others before one is answered. */
  const settled = new WeakMap<FormControl, string>()
  /** The record that came into a field together with its files. It is asked for these only once they may have to go. */
  const untold = new WeakMap<FormControl, string>()
  /** Before the form is saved, a lost question is asked again: who has left by then need not know. */
  const failed = (reply: ResponseData): Effect | null =>
    isLost(reply) ? tellAt(form.page, isThere(form.page) ? reply.msg : '') : () => toast(reply.msg)

  form.onChange(change => {
    const { field, line, control, cause } = change
    if (control.type !== 'reference') return
    const { isUnchanged, followsChoice } = causes[cause]
    const id = askedOf(control)
    if (isUnchanged) {
      effects.dropLines(control)
      effects.dropFiles(change)
      narrow(form, change, control.g_fieldValue, control.narrows ?? [])
    }
    // What belongs to it has come with it.
    const isWhole = isUnchanged || cause === 'copied' || cause === 'brought'
    if (isWhole) untold.set(control, id)
    if (isWhole || cause === 'entered') settled.set(control, id)
    const isChosen = cause === 'chosen' || followsChoice
    const apply = effects.about(control)
    let open = [
      () => release(change, id),
      ...id ? questions(change).map(question => () => ask[question](change, id)) : [],
    ]
    form.plan(`reference ${line} ${field}`, 0, async () => {
      // Its line may be gone by now.
      if (!form.controls(line).length) return undefined
      const found = await Promise.all(open.map(answer => answer()))
      // The server needs the id of the record. Once that was found by its name, this question is replaced by a new one.
      if (!control.g_value) await form.answered(naming(change))
      const lost = found.indexOf(null)
      if (lost < 0) return () => apply(found)
      // What belonged to the former record goes at once, although no answer about the new one came.
      return () => {
        apply(found.slice(0, lost))
        open = open.slice(lost)
        return null
      }
    }, isChosen ? control.label : undefined)
  })

  const ask: Record<Question, (change: Change, id: string, mapping?: readonly MappingEntry[]) => Promise<Effect | null>> = {
    async filters(change, id) {
      const cascade = await cascadeOf(change, id)
      return cascade && (() => narrow(form, change, change.control.g_fieldValue, cascade))
    },
    async relations(change, id) {
      const cascade = await cascadeOf(change, id)
      return cascade && (() => effects.relate(change, change.control.g_fieldValue, cascade.map(entry => fit(change, entry, cascade))))
    },
    async mapping(change, id) {
      const reply = await req_GetEntityFieldMappingManager(id, change.control.entity, change.control.name, action)
      if (!reply.success) return failed(reply)
      const entries = reply.data ?? []
      learnFiles(change, id, entries)
      return () => effects.fill(change, entries)
    },
    mainData: (change, id) => begin(change, id, true),
    startData: (change, id) => begin(change, id, false),
    async lines(change, id, mapping = []) {
      if (!lines() || change.line !== undefined) return undefined
      const reply = await req_initEntityDetailData(id, change.control.entity, change.control.name, action)
      return reply.success ? () => effects.bring(change, reply.data.map(line => Object.values(line)), mapping) : failed(reply)
    },
  }

  async function begin(change: Change, id: string, narrows: boolean): Promise<Effect | null> {
    const reply = await req_initEntityMainData(id, change.control.entity, change.control.name, action)
    if (!reply.success) return failed(reply)
    const { data } = reply
    const entries = Object.values(data.data)
    learnFiles(change, id, entries)
    const further = await Promise.all([
      ...narrows ? entries.filter(isHalfTold).map(entry => lookUp(change, id, entry)) : [],
      ...data.hasDetailEntity ? [ask.lines(change, id, entries)] : [],
    ])
    return further.includes(null) ? null : () => {
      effects.fill(change, entries.filter(entry => entry.destValue || !isHalfTold(entry)))
      for (const entry of entries) {
        // The user may have chosen another one meanwhile.
        const control = form.control({ field: entry.destName, line: change.line })
        if (entry.destValue && control && control.g_fieldValue !== entry.destValue) continue
        if (narrows) effects.relate(change, entry.destValue, relationsIn(entry))
        else effects.take(change, relationsIn(entry))
      }
      for (const happen of further) happen?.()
    }
  }

  /** An entry without a value means the chosen record itself. */
  async function lookUp(change: Change, id: string, { destName, destValue }: MappingEntry): Promise<Effect | null> {
    const field = destName || change.field
    const control = form.control({ field, line: change.line })
    return control && ask.relations({ ...change, field, control }, destValue || id)
  }

  /** What belonged to the former record goes, also if there were others in between. */
  async function release(change: Change, id: string): Promise<Effect | null> {
    const { control } = change
    const left = settled.get(control)
    const cascade = left && left !== id ? control.narrows ?? await cascadeOf(change, left) : undefined
    return cascade === null ? null : () => {
      settled.set(control, id)
      if (cascade) effects.release(change, cascade)
    }
  }

  /** If nobody can say which files came with the former record, all stay: one may be the signed contract. */
  function learnFiles(change: Change, id: string, entries: readonly MappingEntry[]) {
    const { field, line, control } = change
    effects.learnFiles(change, entries)
    const left = untold.get(control)
    if (left === id) untold.delete(control)
    else if (left && effects.meetsFiles(change, entries)) form.plan(`files ${line} ${field}`, 0, async () => {
      const reply = await quietly(() => req_GetEntityFieldMappingManager(left, control.entity, control.name, action))
      return isLost(reply) ? null : () => {
        if (untold.get(control) === left && reply.success) effects.dropFiles(change, reply.data)
      }
    })
  }

  /**
   * A field that a record narrows holds only what belongs to that. A contract that was chosen before its customer stays until it is
   * known to be another one's; so does a contact, in whose place the customer proposes their first one. The parent comes before such
   * proposals, too. An order after which a new one is modelled may be anybody's.
   */
  function fit(change: Change, entry: CascadeEntry, cascade: readonly CascadeEntry[]): CascadeEntry {
    const { line, control: owner } = change
    // Some servers say in two entries which records a field offers, and which one it takes.
    const field = entry.associateField || entry.mainField || ''
    const { relationField } = cascade.find(({ associateField }) => associateField === field) ?? {}
    const control = form.control({ field, line })
    if (!control || !relationField || control.to === control.entity) return entry
    const proposed = cascade.find(({ mainField, result }) => mainField === field && result?.length)?.result?.[0]
    const hasBroughtOwner = owner.filledBy === control
    const held = (hasBroughtOwner || effects.isBefore(control, owner)) && control.g_fieldValue
    const wanted = held || proposed && line === undefined && field === parent?.field && parent.id
    if (!wanted || wanted === proposed?.id) return entry
    const unproposed = entry.mainField === field ? { ...entry, result: undefined } : entry
    if (hasBroughtOwner) return unproposed

    const [id = '', apply] = [owner.g_fieldValue, effects.about(owner)]
    if (held) effects.unproven.add(control)
    form.plan(`whose ${line} ${field}`, 0, async () => {
      const reply = await quietly(() => readRecord(control.to ?? '', wanted))
      const stored = (name?: string) => reply.success ? reply.data.entityMessage.find(({ fieldName }) => fieldName === name) : undefined
      const owners = idsIn(stored(relationField))
      const isForeign = owners.length > 0 && !owners.includes(id)
      const { label, fieldValue = '' } = stored(shownFields(control)[0]) ?? {}
      const fitting = reply.success && !isForeign ? { id: wanted, name: label || fieldValue } : proposed ?? { id: '', name: '' }
      return () => {
        if (owner.g_fieldValue !== id) return undefined
        if (!held || isForeign) apply([() => effects.take(change, [{ mainField: field, result: [fitting] }])])
        if (isLost(reply)) return null
        effects.unproven.delete(control)
      }
    })
    return unproposed
  }

  async function cascadeOf({ control }: Change, id: string): Promise<readonly CascadeEntry[] | null> {
    const reply = await req_GetEntityCascade(id, control.entity, control.name)
    if (!reply.success) return isLost(reply) ? null : []
    return control.narrows = reply.data?.cascade ?? []
  }
}

/** Of a branch of a tree, the server is asked about the uppermost one. */
const askedOf = ({ topId, g_fieldValue = '' }: FieldValue) => topId ?? g_fieldValue

/** The server names a relation, but leaves it to the form to ask what follows from it. */
const isHalfTold = (entry: MappingEntry) => relationsIn(entry).some(({ result, lookupLevel }) => !result && lookupLevel)

/** A contract may belong to several customers, or to nobody yet. */
const idsIn = ({ fieldValue = '', fieldValues }: Partial<EntityField> = {}) =>
  (fieldValues?.map(each => each.fieldValue) ?? fieldValue.split(',')).filter(Boolean)
