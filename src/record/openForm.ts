/*
 * Builds the reactive form on which a record is made, copied or changed, or a step is done. `load`
 * picks where layout and values come from, `build` turns them into sections, lines and controls,
 * and `start` reports the values that are there at the beginning. From then on `change` writes a
 * value into its control and tells the listeners. Formulas, references, rules and scripts all work
 * on this same form object. `save` waits for their work, asks the rules, and only then hands the
 * form to `saveForm`.
 */
import { computed, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { newLayouts } from './entities.ts'
import type { Cause, Change, FormLine, FormLines, FormPurpose, FormStep, OpenForm, Place, SaveCheck, StoredLine } from './family.ts'
import { searchByCode } from './form/codeSearch.ts'
import { createFollowUps } from './form/followUps.ts'
import { runFormulas } from './form/formulas.ts'
import { createFormLines, isBlank } from './form/formLines.ts'
import { formSections } from './form/formSections.ts'
import { useMissingRecord } from './form/missingRecord.ts'
import { followReferences } from './form/references.ts'
import { createRegistry, isCompanyName } from './form/registry.ts'
import { followRules } from './form/rules.ts'
import { saveForm } from './form/saveForm.ts'
import { runScripts } from './form/scripts.ts'
import { countSerialNumbers, holdSerialNumbers } from './form/serialNumbers.ts'
import { createOpenRecord, shownRecord } from './openRecord.ts'
import type { FormSection } from './sections.ts'
import { readLines } from './storedLines.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { type FieldValue, type FormControl, valueOf } from '@/fields/control.ts'
import { enterText, sentText } from '@/fields/fieldType.ts'
import { presentPlace } from '@/fields/location/presentPlace.ts'
import type { EntityLayout } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { perPage } from '@/utils/perPage.ts'

/** Formulas, scripts and mappings that set off one another end here. */
const longestChain = 20

/** These belong to what a new form starts with, in place of what the user put into it. */
const starting: readonly Cause[] = ['default', 'parent', 'mapped']

type FormAddress = Pick<OpenForm, 'family' | 'entity' | 'purpose' | 'id' | 'title' | 'step'>

/**
 * Call it where a scope is active, such as the setup of a component, because the end of that scope
 * closes the form.
 */
export function createOpenForm({ layoutId = '', ...address }: FormAddress & { layoutId?: string }): OpenForm {
  const { entity, id, purpose, step, family } = address
  const { demands } = step ? family.step : family.form
  const state = ref<OpenForm['state']>('loading')
  const failure = shallowRef<ResponseData>()
  const layout = shallowRef<EntityLayout>()
  const sections = shallowRef<FormSection[]>([])
  const lines = shallowRef<FormLines>(createFormLines())
  const idField = ref('')
  const listeners = new Set<(change: Change) => void>()
  const checks: SaveCheck[] = []
  let isClosed = false
  // Answers that arrive after the page has gone, such as a location, still reach `change`, which
  // then writes and reports nothing.
  onScopeDispose(() => { isClosed = true })

  async function load(): Promise<boolean> {
    state.value = 'loading'
    // A step goes before the purpose, because it brings layout and values along. `startStep` gives
    // back undefined, which counts as success here.
    failure.value = await (step ? startStep(step) : purpose === 'new' ? loadNew() : loadStored())
    state.value = failure.value ? 'failed' : 'shown'
    return !failure.value
  }

  /** A form that was open before shows at once, while its layout is asked for again. */
  async function loadNew(): Promise<ResponseData | undefined> {
    // With entity `a` and layout `7` this is `a 7`. Without a layout the trim leaves just `a`.
    const key = `${entity} ${layoutId}`.trim()
    // Looked up before the wait, to tell whether the layout was known before this load. Only such
    // a layout is renewed below, so `build` can run a second time while the user is already
    // typing.
    const held = newLayouts.known[key]
    const reply = await newLayouts.of(key)
    if (!reply.success) return reply
    build(reply.data)
    if (held) void newLayouts.renew(key).then(isOther => isOther && build(newLayouts.known[key]!))
  }

  /** The record page below has the record already; after a reload there may be none. */
  async function loadStored(): Promise<ResponseData | undefined> {
    const record = shownRecord(entity, id) ?? createOpenRecord(address)
    if (record.state !== 'shown' && !await record.load()) return record.failure
    const { lines: stored, failed } = await readLines(record.lines.entity, record.lines.records.map(line => line.id))
    if (failed) return failed
    idField.value = record.idFieldName
    build(record.layout!, record.fields, stored)
  }

  function startStep({ layout, fields, lines: stored, presets }: FormStep): undefined {
    build(layout, fields, stored)
    // Presets follow `build`, because `change` looks for the control by its name and drops a value
    // that finds none.
    for (const { fieldName: field, label = '', fieldValue = '' } of presets) {
      change({ field }, { g_value: label, g_fieldValue: fieldValue }, { cause: 'default' })
    }
  }

  const isSent = (inLine: boolean) => (control: FormControl) => !!family.form.sendsLocked?.(control, purpose, inLine)

  /** Fills the form. A layout that comes anew takes nothing from what the form holds by then. */
  function build(built: EntityLayout, fields?: readonly EntityField[], storedLines: readonly StoredLine[] = []) {
    // Taken before `sections` is replaced, since `controls()` reads from it. It serves twice: to
    // carry content over, and to tell which controls are new.
    const held = controls()
    const builtSections = formSections(built, purpose, fields, isSent(false))
    for (const section of builtSections) section.controls = section.controls.map(control => renewed(control, held))
    layout.value = built
    sections.value = builtSections
    for (const control of controls()) {
      equip(control)
      // In an edited record, a required field stays so only if the record came with an entry for
      // it. New and copied forms keep what the layout says, and so does a family that demands
      // `editable`.
      if (purpose === 'edit' && demands !== 'editable') control.req &&= !!fields?.some(({ fieldName }) => fieldName === control.name)
    }
    // Controls that were kept are not reported again. Their content would otherwise count as a
    // default, even where the user has entered it.
    start(controls().filter(control => !held.includes(control)), purpose)
    // `every` also holds for an empty list, so the first build gets its lines here. A later one
    // replaces them only as long as all are blank.
    if (lines.value.list.every(isBlank)) buildLines(built, storedLines)
  }

  function buildLines({ hasDetail, areas }: EntityLayout, stored: readonly StoredLine[]) {
    lines.value = createFormLines(step || family.hasLines ? hasDetail : undefined, purpose, stored, startLine, isSent(true))
    for (const [index, line] of lines.value.list.entries()) {
      // Relies on the lines standing in the order of `stored`, as the index is all that ties a
      // line to its fields.
      if (line.id && family.lines.numbers) holdSerialNumbers(line.controls, stored[index]!.fields)
      // What the fields of a stored line offer is of interest once somebody opens it.
      if (line.isOpen || purpose !== 'edit') startLine(line, purpose)
      else watch(() => line.isOpen, () => startLine(line, purpose), { once: true })
    }
    const beginsWithLine = purpose === 'new' && !step && family.lines.switches && areas[0]?.packUpDetail
    if (beginsWithLine && lines.value.entity) lines.value.add()
  }

  // The key goes along so that a change finds the control in this line, and not a field of the
  // same name in the form itself.
  function startLine({ key, controls: started }: FormLine, why: FormPurpose) {
    for (const control of started) {
      equip(control, key)
      if (!family.hasLines) control.access ??= 'settled'
    }
    start(started, why, key)
  }

  /** What a field can do in this form alone. */
  function equip(control: FormControl, line?: string) {
    control.selectionFinalLevel &&= family.form.lastLevel
    // `onOffer` is set at the end of `createOpenForm` and read only when the event comes. In a
    // step, or in a family without scripts, it stays undefined and the event leads to nothing.
    if (control.dynamicScript) control.onOffer = event => onOffer?.({ field: control.name, line }, event)
    if (isCompanyName(control)) control.onLookUp = accountName => form.registry.GS_DEFINE_QUERY({ accountName })
  }

  /** Reports what a form or a line starts with. */
  function start(started: readonly FormControl[], why: FormPurpose, line?: string) {
    for (const control of started) {
      const place = { field: control.name, line }
      const cause = why === 'edit' ? 'stored' : why === 'copy' ? 'copied' : control.name === 'owningUser' ? 'owner' : 'default'
      // Goes straight to the listeners, because the value is in the control already and `change`
      // would stop at `holds`.
      if (control.g_fieldValue) report({ ...place, control, cause, before: {}, chain: 0 })
      if (control.autoLocation) void locate(place, control, why)
    }
  }

  /** A new record says where it was made. Whoever has a step before them stands where that is done. */
  async function locate(place: Place, { canUpdate }: FormControl, why: FormPurpose) {
    const isStored = why === 'edit'
    // A stored place stays as it is, except in a step, and there only for a field outside the
    // lines that the user can update.
    if (isStored && !(step && place.line === undefined && canUpdate)) return
    const found = await presentPlace()
    if (found) change(place, found, { cause: isStored ? 'entered' : 'default' })
  }

  const ownControls = computed(() => sections.value.flatMap(section => section.controls))
  const controls = (line?: string): readonly FormControl[] => line === undefined
    ? ownControls.value
    : lines.value.list.find(({ key }) => key === line)?.controls ?? []

  const control = ({ field, line }: Place) => controls(line).find(({ name }) => name === field)

  const change: OpenForm['change'] = (place, value, { cause = 'entered', chain = 0, mapping } = {}) => {
    const changed = control(place)
    if (!changed || isClosed) return
    const before = valueOf(changed)
    const next = typeof value === 'string' ? enterText(changed, value) : value
    // Here a chain comes to rest once a value no longer differs. What was `chosen` passes even so,
    // and picking the same entry again is reported.
    if (holds(before, next) && cause !== 'chosen') return
    // A change with chain 20 is still written; one with 21 is logged and dropped.
    if (chain > longestChain) return console.error('The changes of a form set off one another without end', place)
    // The order counts: `topId` and `serialData` belong to the old value and survive only if
    // `next` brings them anew, while `mistake` goes in any case.
    Object.assign(changed, { topId: undefined, serialData: undefined }, next, { mistake: undefined })
    // For a starting value, what would be sent now is noted as `sentBefore`. An entered value
    // leaves that note alone.
    if (starting.includes(cause)) changed.sentBefore = sentText(changed)
    report({ ...place, control: changed, cause, before, chain, mapping })
  }

  function report(happened: Change) {
    // A listener may call `change` itself. The listeners after it then hear of that inner change
    // before they hear of this one.
    for (const react of listeners) react(happened)
  }

  const form: OpenForm = reactive({
    ...address, state, failure, layout, sections, lines, idField, load, controls, control, change,
    onChange: (react: (change: Change) => void) => void listeners.add(react),
    // The function of this name is made further down, since it needs `form`. The arrow looks it up
    // only when called.
    addRecord: (place: Place) => addRecord(place),
    registry: createRegistry(() => form),
    onSave: (check: SaveCheck) => void checks.push(check),
    async save() {
      // Must come first, or the rules would judge, and `saveForm` would get, values that are about
      // to change.
      await followUps.settle()
      if (await rulesAgree?.() === false) return null
      // The checks added through `onSave` stand before those of the family, which a step leaves
      // out.
      return saveForm(form, [...checks, ...step ? [] : family.form.beforeSave])
    },
  } satisfies { [Key in keyof OpenForm]: unknown })

  const addRecord = useMissingRecord(form)
  const followUps = createFollowUps()
  runFormulas(form, followUps)
  searchByCode(form)
  followReferences(form, followUps)
  countSerialNumbers(form, followUps)
  family.follow?.(form, followUps)
  const rulesAgree = step ? undefined : followRules(form, followUps)
  const onOffer = step || !family.form.scripts ? undefined : runScripts(form, followUps)
  return form
}

/** The field that the form has already, with all that it holds, and that is on its way to it. */
function renewed(control: FormControl, held: readonly FormControl[]): FormControl {
  // The type has to match, too: a `text` that has become a `picklist` starts afresh.
  const before = held.find(({ name, type }) => name === control.name && type === control.type)
  if (!before) return control
  const { sentBefore, referenceFilterCondition } = before
  const content = { ...valueOf(before), sentBefore, referenceFilterCondition }
  // Later arguments win: the new layout over the old properties, then the content over both. It
  // writes into the old object, so that whoever holds the control keeps the right one, and `build`
  // recognises it.
  return Object.assign(before, { hidden: undefined }, control, content)
}

/**
 * Compares only the slots that `next` names, and by identity: a new array with equal entries
 * counts as a change.
 */
const holds = (value: FieldValue, next: FieldValue) =>
  Object.entries(next).every(([slot, content]) => value[slot as keyof FieldValue] === content)

export const { top: topForm, provide: provideOpenForm, use: useOpenForm } = perPage<OpenForm>('open form')
