import { reactive, ref, shallowRef, watch } from 'vue'
import { followAccounts } from './followAccounts.ts'
import type { MoneyKind } from './kinds.ts'
import { dayText, moneyControls, optionsOf } from './moneyControls.ts'
import { hasNewerFields, learnNewerFields } from './newerFields.ts'
import { MONEY_FIELD_LIST } from '../../login/picklists.ts'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { translate } from '@/core/translate.ts'
import { plainText } from '@/fields/control.ts'
import { causes } from '@/form/causes.ts'
import { newSection } from '@/form/controls.ts'
import { createForm, type Form } from '@/form/form.ts'
import { recordKind } from '@/form/entryKinds.ts'
import { NewEntry } from '@/form/outbox.ts'
import { pause } from '@/platform/index.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { req_GetEntityFieldMappingManager } from '@/services/universal/forms.ts'
import { type EntityField, req_genericEntityGetEntityData } from '@/services/universal/records.ts'
import { today } from '@/utils/periods.ts'

export interface MoneyForm {
  readonly kind: MoneyKind
  readonly entry: NewEntry
  /** Empty until there is a record. */
  id: string
  readonly form: Form
  readonly state: 'blank' | 'loading' | 'shown' | 'failed'
  /** Why the record could not be read. */
  readonly refusal?: string
  load(): Promise<unknown>
  /** The user turned here from another kind: the account that they chose comes along, the amount does not. */
  comeFrom(other: MoneyForm): void
  chosenAccount(): string | undefined
  /** The user has seen what the form holds, and saves it: no default takes its place while the answer is on its way. */
  confirm(): Promise<unknown>
  /** What the record had when it was opened. */
  storedValue(field: string): string
}

/** By entity, the ids of what belongs to the user, as the server said last. */
const lastOwned = new Map<string, readonly string[]>()
onSessionReset(() => lastOwned.clear())

/** A money record that is typed: a new one, or the stored one with that id. */
export function createMoneyForm(kind: MoneyKind, accounts: () => readonly ListRecord[], id = ''): MoneyForm {
  const form = createForm()
  const entry = new NewEntry(recordKind(kind.entity), form)
  const state = ref<'blank' | 'loading' | 'shown' | 'failed'>('blank')
  const refusal = ref<string>()
  let hasFields: Promise<void> | undefined
  /** What the record has. */
  let stored: readonly EntityField[] = []
  /** What the user chose gives way to no default. */
  const chosen = new Set<string>()
  const wasChosen = (field: string) => chosen.has(field)
  const control = (field: string) => form.control({ field })

  const owned = shallowRef<readonly string[]>()

  followAccounts({ form, kind, isNew: !id, accounts, owned: () => owned.value, wasChosen })
  form.onChange(({ field, cause, before, control: changed }) => {
    if (causes[cause].isEntered) chosen.add(field)
    if (causes[cause].isEntered && !id) void entry.begin()
    if (field === kind.date) nameDay()
    if (field !== 'accountId') return
    offerOrders()
    // An order belongs to its customer.
    if (before.g_fieldValue !== changed.g_fieldValue && !causes[cause].isUnchanged) form.change({ field: 'orderId' }, plainText())
  })

  watch(today, nameDay)

  function nameDay() {
    const date = control(kind.date)
    if (date) date.g_value = dayText(date.g_fieldValue)
  }

  async function load() {
    state.value = 'loading'
    const reply = id ? await req_genericEntityGetEntityData(kind.entity, id) : undefined
    stored = reply?.data?.entityMessage ?? []
    state.value = id && !stored.length ? 'failed' : 'shown'
    refusal.value = reply?.msg || undefined
    if (state.value === 'failed') return
    form.sections = [newSection(kind.title, moneyControls(kind, stored))]
    nameDay()
    showFields(hasNewerFields())
    hasFields = learnNewerFields().then(showFields)
    void readChoices()
    if (!id) void findOwnAccount()
  }

  /** Companies have the older fields or the newer ones. */
  function showFields(isNewer: boolean) {
    for (const { name, since } of kind.fields) {
      const isMissing = since && since !== (isNewer ? 'newer' : 'older')
      if (since) Object.assign(control(name)!, { hidden: isMissing, access: isMissing ? 'locked' : undefined })
    }
    if (!isNewer) offerOrders()
  }

  function offerOrders() {
    const [order, customer] = [control('orderId'), control('accountId')?.g_fieldValue]
    if (!order || order.hidden) return
    Object.assign(order, {
      access: customer ? undefined : 'settled',
      desc: customer ? '请选择' : translate('addWater.tips'),
      referenceFilterCondition: { type: 'AND', filters: [{ fieldName: 'accountId', operator: '=', value: customer }] },
    })
  }

  /** Lists that the phone keeps are there at once, and are read anew meanwhile. What was chosen stays. */
  async function readChoices() {
    startChoices()
    await Promise.all(kind.fields.map(({ name, choices }) =>
      choices && MONEY_FIELD_LIST({ module: kind.entity, field: name, storage: choices })))
    startChoices()
  }

  /** A new record starts with the first of each list. */
  function startChoices() {
    for (const { name, choices } of kind.fields.filter(field => field.choices)) {
      const options = control(name)!.g_pickListOptions = optionsOf(choices)
      if (!id && options[0] && !wasChosen(name) && !control(name)!.g_fieldValue) form.change({ field: name }, options[0].value, { cause: 'default' })
    }
  }

  /** The server knows which account a user writes down most. */
  async function findOwnAccount() {
    owned.value = lastOwned.get(kind.entity)
    const { success, data } = await req_GetEntityFieldMappingManager(signedInUser()?.userId ?? '', kind.entity, 'owningUser', 'create')
    if (success) lastOwned.set(kind.entity, data.map(({ destValue }) => destValue))
    owned.value = lastOwned.get(kind.entity) ?? []
  }

  function comeFrom(other: MoneyForm) {
    if (state.value === 'blank') void load()
    form.change({ field: kind.amount }, '')
    const account = other.chosenAccount()
    if (account && kind.balance) form.change({ field: Object.keys(kind.accounts)[0]! }, { g_fieldValue: account }, { cause: 'chosen' })
  }

  return reactive({
    kind, entry, id, form, state, refusal, load, comeFrom,
    chosenAccount: (): string | undefined => {
      const [field = ''] = Object.keys(kind.accounts)
      return kind.balance && wasChosen(field) ? control(field)?.g_fieldValue : undefined
    },
    confirm() {
      for (const { name } of form.controls()) chosen.add(name)
      // Whoever types the same again sends the same fields.
      return Promise.race([hasFields, pause(3000)])
    },
    storedValue: (field: string) => stored.find(({ fieldName }) => fieldName === field)?.fieldValue ?? '',
  })
}
