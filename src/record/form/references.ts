import type { Change, Effect, FollowUps, OpenForm, Question } from '../family.ts'
import { createRecordEffects, relationsIn } from './recordEffects.ts'
import type { FieldValue } from '@/fields/control.ts'
import { toast } from '@/platform/index.ts'
import {
  type CascadeEntry, type MappingEntry, req_GetEntityCascade, req_GetEntityFieldMappingManager, req_initEntityDetailData,
  req_initEntityMainData,
} from '@/services/universal/forms.ts'

/** The record in a reference field fills other fields, narrows what they offer, and brings detail lines: the server says how. */
export function followReferences(form: OpenForm, followUps: FollowUps) {
  const { family, step } = form
  const effects = createRecordEffects(form)
  /** Lines are typed in steps as anywhere else. */
  const asksIn = (line?: string) => (step && (line === undefined || !family.hasLines) ? family.step : family.form).asks
  const action = form.purpose === 'edit' ? 'update' : 'create'

  form.onChange(change => {
    const { field, line, control, cause, before, mapping } = change
    if (control.type !== 'reference') return
    // Another customer empties the order of a delivery: its lines do not go to them.
    if (cause === 'cascadedByChoice' && !control.g_fieldValue && line === undefined) effects.drop(field)
    const isLast = line !== undefined && cause === 'cascadedByChoice' && !mapping && !family.lines.cascadesOn
    const id = isLast ? '' : askedOf(control)
    const left = cause !== 'entered' && before.g_fieldValue !== control.g_fieldValue ? askedOf(before) : ''
    const apply = effects.about(control)
    followUps.plan(`reference ${line} ${field}`, 0, async () => {
      const answers = await Promise.all([
        ...left ? [release(change, left)] : [],
        ...id ? (asksIn(line)[cause] ?? []).map(question => ask[question](change, id)) : [],
      ])
      return () => apply(answers)
    })
  })

  const ask: Record<Question, (change: Change, id: string, mapping?: readonly MappingEntry[]) => Promise<Effect>> = {
    async filters(change, id) {
      const cascade = await cascadeOf(change, id)
      return () => effects.narrow(change, change.control.g_fieldValue, cascade)
    },
    async relations(change, id) {
      const cascade = await cascadeOf(change, id)
      return () => effects.relate(change, change.control.g_fieldValue, cascade)
    },
    async mapping(change, id) {
      const { success, data, msg } = await req_GetEntityFieldMappingManager(id, change.control.entity, change.field, action)
      return () => success ? effects.fill(change, data ?? []) : toast(msg)
    },
    async mainData(change, id) {
      const { success, data, msg } = await req_initEntityMainData(id, change.control.entity, change.field, action)
      if (!success) return () => toast(msg)
      const entries = Object.values(data.data)
      const further = await Promise.all([
        ...entries.filter(isHalfTold).map(entry => lookUp(change, entry)),
        ...data.hasDetailEntity ? [ask.lines(change, id, entries)] : [],
      ])
      return () => {
        effects.fill(change, entries)
        for (const entry of entries) effects.relate(change, entry.destValue, relationsIn(entry))
        for (const happen of further) happen?.()
      }
    },
    async lines(change, id, mapping = []) {
      if (!form.lines.entity || change.line !== undefined) return undefined
      const { success, data, msg } = await req_initEntityDetailData(id, change.control.entity, change.field, action)
      return () => success ? effects.bring(change, 'lines', data.map(line => Object.values(line)), mapping) : toast(msg)
    },
  }

  async function lookUp(change: Change, { destName: field, destValue }: MappingEntry): Promise<Effect> {
    const control = form.control({ field, line: change.line })
    return control && ask.relations({ ...change, field, control }, destValue)
  }

  async function release(change: Change, id: string): Promise<Effect> {
    const cascade = await cascadeOf(change, id)
    return () => effects.release(change, cascade)
  }
}

async function cascadeOf({ control }: Change, id: string): Promise<readonly CascadeEntry[]> {
  const { success, data } = await req_GetEntityCascade(id, control.entity, control.name)
  return success && data?.cascade || []
}

/** The record about which the server is asked: of a branch, the uppermost one. */
const askedOf = ({ topId, g_fieldValue = '' }: FieldValue) => topId ?? g_fieldValue

/** The server leaves it to the form to ask what else follows. */
const isHalfTold = (entry: MappingEntry) => relationsIn(entry).some(({ result, lookupLevel }) => !result && lookupLevel)
