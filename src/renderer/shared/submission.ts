import { computed, ref } from 'vue'
import { isFilledIn, isList, partsOf, patternMistake } from './items.ts'
import type { HeldForm } from './openSharedForm.ts'
import { payment } from './payment.ts'
import { isUnanswered, mapReply, ResponseData, unsent } from '@/core/request/types.ts'
import { isVisit } from '@/core/session.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, showField, typeOf } from '@/fields/fieldType.ts'
import { adoptDocument } from '@/form/adoptDocument.ts'
import { noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { shownWords, isChanged, isSent, sentInLine, valuesOf } from '@/form/controls.ts'
import { extendForm } from '@/form/form.ts'
import { type FormLine, isBlank } from '@/form/lines.ts'
import { lineSummary } from '@/form/lineSummary.ts'
import { goOut, mayGoOut } from '@/form/goOut.ts'
import { adoptStored, continueFrom, sendChanges } from '@/form/merge.ts'
import { type EntryKind, recordKind } from '@/form/entryKinds.ts'
import { changedSince, unreadable } from '@/form/entryNews.ts'
import { checkAt, uploadsLast } from '@/form/mistakes.ts'
import { NewEntry } from '@/form/outbox.ts'
import { useSending } from '@/form/sending.ts'
import { sentLines, type TypedDocument } from '@/form/sentLines.ts'
import { linesOf } from '@/form/storedLines.ts'
import type { SentForm } from '@/record/form/saveForm.ts'
import {
  req_addWithDetail, req_GetEntityData, req_GetEntityLayout, req_SubmitAdd, req_SubmitUpdate, req_updateWithDetail, type Submission,
} from '@/services/shareForm.ts'
import type { SavedRecord } from '@/services/types.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

const isFilled = (control: FormControl) => !isEmpty(control)

/** Checks a shared form, sends it once, and takes the payment that belongs to it. */
export function submission(shared: HeldForm, beforeSubmit: (next: () => void) => void) {
  const { page, address, author, use, form, items, recordId, record, state, notice, layout, readEntries, closes } = shared
  const document: TypedDocument = extendForm(form, {
    lines: computed(() => ({ entity: layout.value.hasDetail ?? '', list: form.groups[0]?.list ?? [] })),
    sentLines: [],
  })
  const money = payment(shared)
  const isSaved = ref(false)

  const elementOf = ({ name }: FormControl, isInLine: boolean) =>
    items.value.flatMap(each => isList(each) === isInLine ? [each, ...partsOf(each)] : []).find(({ __vModel__ }) => __vModel__ === name)

  function mistakeOf(control: FormControl, isInLine: boolean): string | undefined {
    const item = elementOf(control, isInLine)
    if (control.hidden || control.access === 'locked') return undefined
    const isMissing = isEmpty(control) || typeOf(control).isNumber && Number(sentText(control)) === 0
    if (isMissing) return control.req ? `请填写或选择${control.label}` : undefined
    return typeOf(control).mistake?.(control) ?? (item && patternMistake(item, sentText(control)))
  }

  /** Fields of lines may also stand outside of them, to be read. */
  const ownControls = () => form.controls().filter(({ entity }) => !entity || entity === address.entity)

  const typedLines = () => form.groups.flatMap(({ isFixed, list }) => isFixed ? [] : list.filter(line => !isBlank(line)))

  function findMistake(): string | undefined {
    const lines = typedLines().flatMap(line => line.controls)
    for (const control of form.controls()) control.mistake = mistakeOf(control, false)
    for (const control of lines) control.mistake = mistakeOf(control, true)
    return uploadsLast([...form.controls(), ...lines].flatMap(({ mistake }) => mistake ?? []))[0]
  }

  /** Whether all is as it has to be; otherwise the reader knows what is wrong. */
  function check(): boolean {
    const mistake = findMistake()
    return !mistake || !!tellAt(page, mistake)
  }

  /** All that the form holds, for scripts. */
  const extract = () => check() ? {
    data_obj: valuesOf(ownControls().filter(isFilled)),
    mx_data: form.groups.flatMap(({ list }) => list).map(({ id, controls }) => ({ ...valuesOf(controls.filter(isFilled)), ...id && { id } })),
  } : undefined

  const lineValues = ({ controls }: FormLine) => valuesOf(controls.filter(isSent), true)

  const snapshot = (): SentForm => ({
    values: draftOf(true).entityData, lines: typedLines().map(lineValues), words: shownWords(ownControls()), held: valuesOf(form.controls()), added: addedLines(),
  })

  const addedLines = () => sentLines(typedLines().filter(({ id }) => !id), lineValues)

  /** Of what was chosen from a tree, the server wants the name in lines, and the id everywhere else. */
  const sentOfLine = (control: FormControl) => elementOf(control, true)?.__config__.componentType === 'cascader'
    ? [[control.name, encodeURI(wholeLetters(String(control.g_value || control.g_fieldValue)))]] : sentInLine(control)

  /**
   * Whoever corrects something may also empty it; what they left alone stays as it is stored by now. A server may take a missing
   * line for deleted.
   */
  const draftOf = (isNew: boolean) => ({
    entityData: valuesOf(ownControls().filter(control => isSent(control) && (isNew ? isFilled(control) : isChanged(control)))),
    detailData: typedLines().map(({ id, controls }) => ({
      id: id || undefined,
      ...Object.fromEntries(controls.filter(control => isSent(control) && (!id || isChanged(control))).flatMap(sentOfLine)),
    })),
  })

  /** The reader has put something in, or changed it. */
  const isTouched = (): boolean => [...ownControls(), ...typedLines().flatMap(({ controls }) => controls)].some(control => isSent(control) && isChanged(control))
    || typedLines().some(({ id }) => !id)

  const hasNews = () => !recordId.value || isTouched()

  function send(draft: ReturnType<typeof draftOf>): Promise<ResponseData<SavedRecord>> {
    const [{ entity }, record_id, { entityData: data }] = [address, recordId.value, draft]
    if (draft.detailData.length) return record_id ? req_updateWithDetail(draft, entity, record_id, author) : req_addWithDetail(draft, entity, author)
    return record_id ? req_SubmitUpdate({ data, entity, record_id, ...author }) : req_SubmitAdd({ data, entity, ...author })
  }

  const idsOf = (entered: readonly Submission[]) => entered.map(({ entityId }) => ({ id: entityId }))

  /**
   * A form that takes one entry of each reader refuses to tell of it. A server in trouble refuses, too: so that has to be repeated,
   * while the server still answers other questions.
   */
  async function readSurely() {
    const entered = await readEntries()
    if (entered.reason !== 'refused') return entered
    const [again, laidOut] = await Promise.all([readEntries(), req_GetEntityLayout(address.entity, address.layoutType)])
    if (again.reason === 'refused' && !laidOut.success) again.reason = 'http'
    return again
  }

  /** What people outside entered is found by who they are. Whatever is new is it, also when a colleague has corrected it. */
  const ownEntries: EntryKind = {
    entity: address.entity,
    async list() {
      const entered = await readSurely()
      if (entered.reason !== 'refused' || address.operationType !== '1') return mapReply(entered, idsOf)
      // Something has gone out: so it has arrived, and the server names nothing more.
      entry.id ??= ''
      return new ResponseData<[]>().setData([])
    },
  }

  const entry = new NewEntry<SentForm>(isVisit() ? ownEntries : recordKind(address.entity), form)
  if (!isVisit()) form.onEntered(() => { if (!recordId.value) void entry.begin() })

  /** Authors may not always read what they entered. */
  const isHidden = async (id: string) => isVisit() && (await req_GetEntityData(address.entity, id, author)).reason === 'refused'

  /** Brings the form up to what is stored by now. False when that cannot go out yet, and the reader knows why. */
  async function adoptEntry(): Promise<boolean> {
    const news = await adoptDocument(document, {
      async read() {
        const reply = await req_GetEntityData(address.entity, recordId.value, author)
        if (!reply.success) return { failed: reply }
        record.value = reply.data
        return { record: reply.data, lines: linesOf(reply.data) }
      },
      goneText: lines => `${lines.map(nameOf).join('、')}已被删除，不再提交`,
      adoptLine,
    })
    if (news?.length) await noticeAt(page, `${news.join('\n')}\n请核对后再次提交`)
    return news?.length === 0
  }

  /** Answers what colleagues made of a line that the reader changes, too: nobody orders what they did not see. */
  function adoptLine(line: FormLine, stored: readonly EntityField[]): string[] {
    const { key, controls } = line
    const name = nameOf(line)
    const shown = controls.map(control => showField(control).text)
    const losses = adoptStored(form, stored, key).map(loss => `${name}的${loss}`)
    if (!controls.some(isChanged)) return losses
    const news = controls.filter((control, index) => !control.hidden && !isChanged(control) && showField(control).text !== shown[index])
    line.isOpen ||= news.length > 0
    return news.length ? [...losses, `${name}：${news.map(control => `${control.label}已改为${showField(control).text || '空'}`).join('，')}`] : losses
  }

  const nameOf = (line: FormLine) => lineSummary(line.controls).name || `${form.groups[0]!.title}${document.lines.list.indexOf(line) + 1}`

  async function save(): Promise<boolean> {
    await form.settle()
    if (!await checkAt(page, findMistake)) return false
    const isStored = await goOut(form, async () => await mayGoOut(form) && saveChanges())
    // Its fields take no more changes, but it may still have to be paid.
    form.isOut = false
    return !!isStored
  }

  async function saveChanges(): Promise<boolean> {
    const hadNews = hasNews()
    const how = recordId.value ? 'updated' : 'created'
    if (recordId.value && !await adoptEntry()) return false
    // The last try may have stored all of it.
    if ((!hadNews || hasNews()) && !await store()) return false
    recordChanged({ entity: address.entity, id: recordId.value || undefined, how })
    entry.complete()
    closeLines()
    return true
  }

  async function store(): Promise<boolean> {
    const draft = draftOf(!recordId.value)
    if (recordId.value) {
      const added = addedLines()
      const reply = await sendChanges(form, () => send(draft))
      if (isUnanswered(reply)) document.sentLines = added
      return reply.success || !!tellAt(page, reply.msg)
    }
    const { success, msg } = await whileLoadingAt(page, '正在提交', async () =>
      await noteEntries() ?? entry.send(snapshot(), () => send(draft)))
    if (!success) return !!tellAt(page, msg)
    if (entry.id && entry.isOutdated(snapshot()) && !await isHidden(entry.id)) {
      // From now on the form changes what it has made.
      recordId.value = entry.id
      document.sentLines = entry.content.added
      continueFrom(form.controls(), entry.content.held)
      recordChanged({ entity: address.entity, id: entry.id, how: 'created' })
      return !!tellAt(page, changedSince)
    }
    await entry.tellOutdated(snapshot())
    // Only a payment needs the id. A server that takes one entry of each reader never names it afterwards.
    if (money.payButton() && !entry.id && address.operationType !== '1') {
      await entry.look()
      if (!entry.id) return !!tellAt(page, unreadable)
    }
    recordId.value = entry.id ?? ''
    return true
  }

  /**
   * What they entered before, as in another tab, is none of this one, or closes the form. Answers why nothing can go out: without
   * an answer, the next tap asks again.
   */
  async function noteEntries(): Promise<ResponseData | undefined> {
    if (!isVisit() || entry.noted) return undefined
    const entered = await readSurely()
    if (closes(entered)) return unsent()
    if (!entered.success) return entered
    entry.noted = Promise.resolve(idsOf(entered.data))
    return undefined
  }

  /** When only the payment is left, lines take no more changes. */
  function closeLines() {
    for (const control of document.lines.list.flatMap(({ controls }) => controls)) Object.assign(control, { access: 'locked', req: false, desc: '' })
    form.groups = form.groups.map(group => ({ ...group, isFixed: true }))
  }

  const { isBusy, submit: finish } = useSending({
    async send() {
      const seen = money.amountDue()
      if (isFilledIn(use)) isSaved.value ||= await save()
      if (isFilledIn(use) && !isSaved.value) return null
      if (seen && !recordId.value) return end('提交成功，但无法在此支付，请与我们联系')
      const amount = money.payButton() && !await money.untilThere() ? null : await money.amountNow(seen)
      // Whoever reads elsewhere that it failed would enter it again.
      if (amount === null || amount && !await money.pay(amount)) return isSaved.value ? '提交成功' : null
      return end(amount ? '支付成功' : '提交成功')
    },
    words: () => shownWords(ownControls()),
    makes: () => recordId.value ? undefined : entry,
    asks: () => isFilledIn(use) && state.value === 'shown' && !isSaved.value && isTouched(),
    // The page itself says what became of it.
    done: text => page.visible ? '' : text,
    next() {},
  })

  function end(text: string) {
    notice.value = text
    state.value = 'sent'
    return text
  }

  return {
    ...money,
    isBusy,
    isSaved,
    check,
    extract,
    /** Settles once it is known what became of it. */
    submit: () => isFilledIn(use) && !isSaved.value ? new Promise<void>(settle => { beforeSubmit(() => settle(finish())) }) : finish(),
  }
}
