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
  /** What a field held before, until all that belonged to that has gone: a second choice may come before the first is answered. */
  const former = new WeakMap<FormControl, string>()
  /** Before the form is saved, a lost question is asked again: who has left by then need not know. */
  const failed = (reply: ResponseData): Effect | null =>
    isLost(reply) ? tellAt(form.page, isThere(form.page) ? reply.msg : '') : () => toast(reply.msg)

  form.onChange(change => {
    const { field, line, control, cause, before } = change
    if (control.type !== 'reference') return
    const { isUnchanged, followsChoice } = causes[cause]
    if (isUnchanged) {
      former.delete(control)
      effects.dropLines(control)
      narrow(form, change, control.g_fieldValue, control.narrows ?? [])
    } else if (cause !== 'entered' && before.g_fieldValue !== control.g_fieldValue && askedOf(before)) {
      former.set(control, askedOf(before))
    }
    const id = askedOf(control)
    const left = former.get(control)
    const isChosen = cause === 'chosen' || followsChoice
    const apply = effects.about(control)
    let open = [
      ...left ? [() => release(change, left)] : [],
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
      const fitting = cascade && await Promise.all(cascade.map(entry => fit(change, entry)))
      return fitting?.every(entry => entry !== null) ? () => effects.relate(change, change.control.g_fieldValue, fitting) : null
    },
    async mapping(change, id) {
      const reply = await req_GetEntityFieldMappingManager(id, change.control.entity, change.control.name, action)
      return reply.success ? () => effects.fill(change, reply.data ?? []) : failed(reply)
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
    const further = await Promise.all([
      ...narrows ? entries.filter(isHalfTold).map(entry => lookUp(change, id, entry)) : [],
      ...data.hasDetailEntity ? [ask.lines(change, id, entries)] : [],
    ])
    return further.includes(null) ? null : () => {
      effects.fill(change, entries.filter(entry => entry.destValue || !isHalfTold(entry)))
      for (const entry of entries) {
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

  async function release(change: Change, id: string): Promise<Effect | null> {
    const cascade = change.control.narrows ?? await cascadeOf(change, id)
    return cascade && (() => {
      former.delete(change.control)
      effects.release(change, cascade)
    })
  }

  /**
   * A field that a record narrows holds only what belongs to that: a contract that was chosen before its customer goes if it is
   * another one's. Where the record proposes another one in place of the parent, such as a first contact, the parent comes before it.
   * An order after which a new one is modelled may be anybody's.
   */
  async function fit({ line, control: owner }: Change, entry: CascadeEntry): Promise<CascadeEntry | null> {
    const { associateField: field = '', relationField, result } = entry
    const control = form.control({ field, line })
    const isProposed = !!result?.length
    const isParents = line === undefined && field === parent?.field
    if (!control || control.to === control.entity || isProposed && !isParents) return entry
    const held = !former.has(owner) && effects.isBefore(control, owner) && control.g_fieldValue
    const wanted = held || isProposed && parent?.id
    if (!wanted) return entry
    const unproven = held ? { ...entry, result: undefined } : entry
    const reply = await quietly(() => readRecord(control.to ?? '', wanted))
    if (!reply.success) return isLost(reply) ? null : unproven
    const stored = (name?: string) => reply.data.entityMessage.find(({ fieldName }) => fieldName === name)
    const { fieldValue: ownerOfWanted = owner.g_fieldValue } = stored(relationField) ?? {}
    if (ownerOfWanted !== owner.g_fieldValue) return isProposed ? entry : { ...entry, mainField: field, result: [{ id: '', name: '' }] }
    const { label, fieldValue = '' } = stored(shownFields(control)[0]) ?? {}
    return held ? unproven : { ...entry, result: [{ id: wanted, name: label || fieldValue }] }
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
