import { ref, shallowRef, watch } from 'vue'
import { newLayouts } from '../entity/entities.ts'
import type { RecordFamily } from '../family.ts'
import { shownRecord } from '../page/openRecord.ts'
import type { FormStep } from '../page/steps.ts'
import { searchByCode } from './codeSearch.ts'
import { hasRead, longDocument, mostAtOnce, readComing } from './comingLines.ts'
import { withoutGone } from './copiedRecord.ts'
import { createDetailLines, deleteLine, type DetailLines } from './detailLines.ts'
import { followCustomer } from './followCustomer.ts'
import { formSections } from './formSections.ts'
import { runFormulas } from './formulas.ts'
import { useMissingRecord } from './missingRecord.ts'
import { nameParent, placeParent } from './parentRecord.ts'
import { followRecordReferences } from './references.ts'
import { createRegistry } from './registry.ts'
import { followRules } from './rules.ts'
import { type SaveCheck, type SavedForm, saveForm, type SentForm } from './saveForm.ts'
import { runScripts } from './scripts.ts'
import { countSerialNumbers, renewNumbers, withNumbers } from './serialNumbers.ts'
import { failUnforeseen, quietly } from '@/core/request/gwRequest.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { contentOf, type FieldValue, type FormControl, plainText } from '@/fields/control.ts'
import { inTime, presentPlace } from '@/fields/location/presentPlace.ts'
import { tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { causes } from '@/form/causes.ts'
import { mistakeIn } from '@/form/controls.ts'
import { createForm, extendForm, type Place } from '@/form/form.ts'
import type { FormLine } from '@/form/lines.ts'
import { recordKind } from '@/form/entryKinds.ts'
import { actOn } from '@/form/lastAct.ts'
import { NewEntry } from '@/form/outbox.ts'
import type { ParentRecord } from '@/form/recordEffects.ts'
import type { TypedDocument } from '@/form/sentLines.ts'
import { readDocument, readRecord, type StoredLine } from '@/form/storedLines.ts'
import { pause } from '@/platform/index.ts'
import { type EntityLayout, req_apiLayoutMobileLayout } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { today } from '@/utils/periods.ts'

export type FormPurpose = 'new' | 'edit' | 'copy'

/** Each page has its own, whatever lies above or below it. */
export interface OpenForm extends TypedDocument {
  readonly family: RecordFamily
  readonly entity: string
  readonly purpose: FormPurpose
  readonly id: string
  readonly title: string
  readonly step?: FormStep
  readonly parent?: ParentRecord
  readonly state: 'loading' | 'shown' | 'failed'
  /** Why it could not be read, or some of its lines. */
  failure?: ResponseData
  readonly layout?: EntityLayout
  readonly lines: DetailLines
  /** Whether it is refused without required fields outside of lines that the user only reads. Lines have a rule of their own. */
  readonly demandsLocked: boolean
  /** What the form makes. */
  readonly entry: NewEntry<SentForm>
  /** The record that is changed by a save. Empty when that makes a new one. */
  storedId: string
  idField: string
  /** The user has chosen to overwrite a record that was there before. */
  overwrites?: boolean
  load(): Promise<boolean>
  /** Whether the fields of a line are there, or those of all. What follows from a change of the form waits for the lines that it reaches. */
  hasRead(line?: string): Promise<boolean>
  /** These run before the checks of the family. */
  onSave(check: SaveCheck): void
  save(): Promise<SavedForm | null>
}

/** In milliseconds. A form waits for its rules, as they may hide fields. */
const patience = 3000

const startCauses = { new: 'default', edit: 'stored', copy: 'copied' } as const

type FormAddress = Pick<OpenForm, 'family' | 'entity' | 'purpose' | 'id' | 'title' | 'step' | 'parent'>

export function createOpenForm({ layoutId = '', ...address }: FormAddress & { layoutId?: string }): OpenForm {
  const { entity, id, purpose, step, family, parent } = address
  const { demands } = step ? family.step : family.form
  const demandsLocked = demands === 'all' || demands === 'new' && purpose !== 'edit'
  const keepsSystem = !!step && purpose === 'edit'
  const form = createForm(() => !!open.storedId)
  const { controls, change } = form
  const state = ref<OpenForm['state']>('loading')
  const failure = shallowRef<ResponseData>()
  const layout = shallowRef<EntityLayout>()
  const lines = shallowRef(detailLines([]))
  const idField = ref('')
  const checks: SaveCheck[] = []
  /** What a save waits for: each settles once the phone has told its place, or cannot. */
  const locating = new Set<Promise<void>>()
  /** By fields whose place a save has waited for: each looks for that once more. */
  const searches = new Map<FormControl, () => void>()
  /** Whoever edits the stored record is where it belongs. */
  let isAtRecord = () => true
  /** The lines came with no more than their document tells of them. */
  let areBrief = false
  /** Under which new records find their layout. */
  const layoutKey = `${entity} ${layoutId}`.trim()

  async function load(): Promise<boolean> {
    state.value = 'loading'
    failure.value = await begin().catch(failUnforeseen)
    if (!failure.value) await Promise.race([rules?.opened(), pause(patience)])
    state.value = failure.value ? 'failed' : 'shown'
    return !failure.value
  }

  const begin = async () => step ? startStep(step) : purpose === 'new' ? loadNew() : loadStored()

  /** A form that was open before shows at once, while its layout is read again. */
  async function loadNew(): Promise<ResponseData | undefined> {
    // The layout may have been mended since.
    if (failure.value) newLayouts.forget(layoutKey)
    const held = newLayouts.known[layoutKey]
    const reply = await newLayouts.of(layoutKey)
    if (!reply.success) return reply
    build(reply.data)
    if (held) void renewLayout()
  }

  /** Another form may have read the new one before. */
  async function renewLayout() {
    await newLayouts.renew(layoutKey)
    const present = newLayouts.known[layoutKey]
    if (present && JSON.stringify(present) !== JSON.stringify(layout.value)) build(present)
  }

  /** The record page below has the layout, except after a reload. The record is read again: colleagues may have changed it. */
  async function loadStored(): Promise<ResponseData | undefined> {
    const page = failure.value ? undefined : shownRecord(entity, id)
    const reading = readRecord(entity, id)
    let known = page?.layout
    const renewing = known ? renewNumbers(address, known, id) : req_apiLayoutMobileLayout(entity, id)
    if (!known) {
      const reply = await renewing
      if (!reply.success) return reply
      known = reply.data
    }
    rules?.read(known)
    const lineEntity = family.hasLines && known.hasDetail?.detailEntityName || ''
    const shown = page?.lines.records.map(line => line.id)
    const mayBeLong = purpose === 'edit' && !!lineEntity && !(shown && shown.length <= mostAtOnce)
    const long = mayBeLong ? await longDocument(reading) : null
    const [stored, present] = await Promise.all([
      long ?? readDocument(entity, id, lineEntity, { lines: mayBeLong ? [] : shown, reading }), renewing,
    ])
    areBrief = !!long
    if (stored.failed) return stored.failed
    if (!present.success) return present
    idField.value = stored.record.idFieldName
    if (purpose === 'edit') open.knownLines = stored.lines
    const { record, lines: kept } = purpose === 'copy' ? await withoutGone(present.data, stored) : stored
    build(present.data, record.entityMessage, kept)
    followCustomer(form, stored.record.entityMessage, purpose === 'copy')
  }

  function startStep({ layout, fields, lines: stored, presets }: FormStep): undefined {
    build(layout, fields, stored)
    for (const { fieldName: field, label = '', fieldValue = '' } of presets) {
      change({ field }, { g_value: label, g_fieldValue: fieldValue }, { cause: 'default' })
    }
  }

  function isSent(inLine: boolean) {
    return (control: FormControl) => !!family.form.sendsLocked?.(control, purpose, inLine)
  }

  /** Builds the form, perhaps a second time with a newer layout. Fields keep what was typed meanwhile. */
  function build(built: EntityLayout, fields?: readonly EntityField[], storedLines: readonly StoredLine[] = []) {
    const held = controls()
    const builtSections = formSections(built, purpose, fields, { isSent: isSent(false), keepsSystem, accessTo: family.form.accessTo })
    if (parent) placeParent(builtSections, parent)
    for (const section of builtSections) {
      section.controls = section.controls.map(control => renewed(control, held))
      section.isOpen = form.sections.find(each => each.id === section.id)?.isOpen ?? section.isOpen
    }
    layout.value = built
    form.sections = builtSections
    for (const control of controls()) {
      equip(control)
      if (purpose === 'edit' && demands !== 'editable') control.req &&= !!fields?.some(({ fieldName }) => fieldName === control.name)
    }
    if (purpose === 'edit' && !step) followVisit(fields)
    start(controls().filter(control => !held.includes(control)), purpose)
    if (parent) nameParent(open, parent)
    if (!lines.value.list.length) return buildLines(built, purpose === 'edit' ? withNumbers(address, built, storedLines) : storedLines)
    for (const line of lines.value.list) {
      const before = line.controls
      line.controls = lines.value.newControls().map(control => renewed(control, before))
      startLine(line, purpose, before)
    }
  }

  function buildLines({ areas }: EntityLayout, stored: readonly StoredLine[]) {
    lines.value = detailLines(stored)
    form.groups = lines.value.entity ? [lines.value] : []
    for (const line of lines.value.list) {
      line.isComing = areBrief
      // The server is asked about the fields of a stored line only once somebody opens that.
      if (line.isOpen || purpose !== 'edit') startLine(line, purpose)
      else watch(() => line.isOpen && !line.isComing, () => startLine(line, purpose), { once: true })
    }
    if (areBrief) readComing(open)
    const beginsWithLine = purpose === 'new' && !step && family.lines.switches && areas[0]?.packUpDetail
    if (beginsWithLine && lines.value.entity) lines.value.add()
  }

  function detailLines(stored: readonly StoredLine[]): DetailLines {
    return createDetailLines(form, () => step || family.hasLines ? layout.value?.hasDetail : undefined, {
      purpose, stored,
      isFixed: !family.hasLines,
      isSent: isSent(true),
      keepsSystem,
      started: (line, isCopy) => startLine(line, isCopy ? 'copy' : 'new'),
      mayDelete: line => deleteLine(open, line),
    })
  }

  function startLine({ key, controls: present }: FormLine, why: FormPurpose, before: readonly FormControl[] = []) {
    for (const control of present) {
      equip(control, key)
      if (!family.hasLines) control.access ??= 'settled'
    }
    start(present.filter(control => !before.includes(control)), why, key)
  }

  function equip(control: FormControl, line?: string) {
    if (control.type === 'reference') control.onAdd = () => addRecord({ field: control.name, line })
    control.selectionFinalLevel &&= family.form.lastLevel
    if (control.dynamicScript) control.onOffer = event => onOffer?.({ field: control.name, line }, event)
    if (control.name === family.form.companyName && control.type === 'text') control.onLookUp = accountName => registry.GS_DEFINE_QUERY({ accountName })
  }

  function start(started: readonly FormControl[], why: FormPurpose, line?: string) {
    // What follows from defaults leaves the parent as it is.
    const kept = new Set(controls().filter(({ name }) => name === parent?.field))
    for (const control of started) {
      const cause = kept.has(control) ? 'begun' : why === 'new' && control.name === 'owningUser' ? 'owner' : startCauses[why]
      form.start([control], cause, line, kept)
      if (control.autoLocation) locate({ field: control.name, line }, control, why)
    }
  }

  /** Nobody else can enter the place, also where it is demanded. Whoever has forgotten something reads that at once. */
  async function awaitPlace() {
    const [own, inLines] = [controls(), lines.value.isFixed ? [] : lines.value.list.flatMap(line => line.controls)]
    if ([...own, ...inLines].some(control => mistakeIn(control, false))) return
    // Without these, nothing would go out, however often its user tries.
    const missing = [...own.filter(control => mistakeIn(control, demandsLocked)), ...inLines.filter(control => mistakeIn(control, true))]
    for (const control of missing) searches.get(control)?.()
    if (locating.size) await whileLoadingAt(form.page, '定位中', () => Promise.all(locating))
  }

  /**
   * A visit says when it is made: that date starts with the present one. Its user is there on that day alone, and the place that was
   * found goes with the day. Any other record is where it is edited.
   */
  function followVisit(fields: readonly EntityField[] = []) {
    const date = controls().find(({ type, defaultValue, isGenerated }) => type.startsWith('date') && defaultValue === '$NOW$' && !isGenerated)
    if (!date) return
    const isOwn = fields.some(({ fieldName, fieldValue }) => fieldName === 'owningUser' && fieldValue === signedInUser()?.userId)
    const isToday = ({ g_value }: FieldValue) => isOwn && String(g_value).startsWith(today.value)
    isAtRecord = () => isToday(date)
    form.onChange(({ control, cause, before }) => {
      if (control !== date || causes[cause].isUnchanged || isToday(before) === isAtRecord()) return
      // No save waits for a place that is no longer wanted.
      if (!isAtRecord()) locating.clear()
      for (const each of controls().filter(({ autoLocation, sentBefore }) => autoLocation && !sentBefore)) {
        const place = { field: each.name }
        if (isAtRecord()) locate(place, each, 'edit', true)
        else change(place, { ...plainText(), lnglat: '' })
      }
    })
  }

  /**
   * A new record keeps where it was made. A stored one without a place gets one when it is edited there, if that comes in time, or was
   * moved to today; in a step, the place where that is done replaces it.
   */
  function locate(place: Place, control: FormControl, why: FormPurpose, isMoved = false) {
    const isStored = why === 'edit'
    const isWanted = () => !isStored || control.canUpdate && place.line === undefined && (step || isAtRecord() && !control.g_value)
    if (!isWanted()) return
    const search = presentPlace().then(found => {
      if (found && isWanted()) change(place, found, { cause: isStored ? 'entered' : 'default' })
    })
    if (isStored && !step && !isMoved) return
    searches.delete(control)
    const awaited = inTime(search).finally(() => {
      locating.delete(awaited)
      searches.set(control, () => locate(place, control, why))
    })
    locating.add(awaited)
  }

  const open: OpenForm = extendForm(form, {
    ...address, state, failure, layout, lines, demandsLocked, idField, load,
    storedId: purpose === 'edit' ? id : '',
    sentLines: [],
    hasRead: (line?: string) => hasRead(open, line),
    entry: new NewEntry<SentForm>(step?.kind ?? recordKind(entity), form),
    onSave: (check: SaveCheck) => void checks.push(check),
    save: () => actOn(({ id: changed }) => changed === open.storedId, async () => {
      await form.settle()
      if (!await open.hasRead()) return tellAt(form.page, failure.value?.reason === 'refused' ? failure.value.msg : '明细没有加载完，请稍后再次保存')
      await awaitPlace()
      if (await rules?.agree() === false) return null
      const saved = await saveForm(open, [...checks, ...step ? [] : family.form.beforeSave])
      // The server may demand a field that the form does not have so far, or refuse one that was removed.
      if (!saved && purpose === 'new' && !step) void quietly(renewLayout)
      return saved
    }),
  })

  form.onChange(({ cause, chain }) => { if (!open.storedId && !chain && causes[cause].isEntered) void open.entry.begin() })
  const registry = createRegistry(form)
  const addRecord = useMissingRecord(form)
  runFormulas(open)
  searchByCode(open)
  followRecordReferences(open)
  countSerialNumbers(open)
  family.follow?.(open)
  const rules = step ? undefined : followRules(open)
  const onOffer = step || !family.form.scripts ? undefined : runScripts(open)
  return open
}

/** The field that the form has already, so that answers on their way still find it. It keeps its value. */
function renewed(control: FormControl, held: readonly FormControl[]): FormControl {
  const before = held.find(({ name, type }) => name === control.name && type === control.type)
  if (!before) return control
  const { sentBefore, referenceFilterCondition } = before
  const content = { ...contentOf(before), sentBefore, referenceFilterCondition }
  return Object.assign(before, { hidden: undefined }, control, content)
}
