import type { FilterOperator } from '../../src/core/condition.ts'
import { escapeMarkup } from '../markup.ts'
import type { User } from '../organisation/people.ts'
import type { Maker } from './maker.ts'
import type { Values } from './values.ts'

export type Role = 'manager' | 'clerk'

export interface Option {
  value: string
  label: string
  color: string
}

/** A field of an entity. What has no comment of its own goes into form layouts as it stands. */
export interface Field {
  name: string
  label: string
  type: string
  /** The choices of a picklist. */
  options?: Option[]
  /** The choices of a multiple choice, which is stored by its labels. */
  choices?: string[]
  /** The entity that a reference points at. */
  to?: string
  /** Holds the id of a record of any entity. */
  relates?: boolean
  /** What clerks may do with the field: everything, unless it says otherwise. */
  clerk?: 'reads' | 'writes' | 'nothing'
  /** Set by the server alone. */
  readOnly?: boolean
  /** Records that pass may be chosen in a reference. */
  only?: Condition[]
  /** Runs in the form when the event happens to the field. */
  script?: { on: 'open' | 'close' | 'change'; text: string }
  /** What the numbers that the server gives begin with. */
  prefix?: string
  /** The text of a code that belongs to the record, with "$ID$" for the record's id. */
  code?: string
  /** Has a row of its own in layouts; long texts, pictures and files always have. */
  wide?: boolean
  /** Users sign in with it: it belongs to one person, in all companies. */
  signsIn?: boolean
  req?: boolean
  /** The precision of a date: 1 year, 2 month, 3 day, 4 hour, 5 minute, 6 second. */
  length?: number
  defaultValue?: string
  defaultValueLabel?: string
  /** Whether the value comes from the formula in `express`. */
  compute?: boolean
  express?: string
  /** The kind of subjects that a reference to them offers, and whether only the last level may be chosen. */
  subjectType?: string
  selectionFinalLevel?: boolean
  autoLocation?: boolean
  allowPhotograph?: boolean
  allowUpload?: boolean
  allowUploadPicture?: boolean
  allowUploadAttachment?: boolean
  allowSelectLabels?: boolean
}

export type Condition = [fieldName: string, operator: FilterOperator, value: string]

export interface Category {
  name: string
  filters: Condition[]
  /** One of them is enough. */
  any?: boolean
  isDefault?: boolean
}

/** What a form does while the conditions hold: say an error, or change what the named fields are. */
export interface Rule extends Partial<Record<Effect, string>> {
  /** When it counts: 0 while saving, 1 while the form is open, 2 both. */
  type: 0 | 1 | 2
  when: Condition[]
}

export type Effect = 'error' | 'readonly' | 'unReadonly' | 'hide' | 'show' | 'require' | 'unRequire'

/** What a record that was chosen in a reference means for the rest of the form. */
export interface Choice {
  /** References that now offer only records whose field, named here, holds the chosen one. */
  narrows?: Record<string, string>
  /** Of these, the ones that take the first such record. */
  takesFirst?: string
  /** Fields that take a value of the chosen record, or of one that it refers to: `{ c__youhui: 'c__jiagebiao.c__youhui' }`. */
  fills?: Record<string, string>
  /** The same for the lines of the chosen record, which become lines of the form. */
  fillsLines?: Record<string, string>
}

export type Operation = 'create' | 'update' | 'delete' | 'assign' | 'share'

export interface Rights {
  sees: 'all' | 'own' | 'nothing'
  may: readonly Operation[]
}

/** A way through approval. */
export interface Flow {
  id: string
  name: string
  steps: FlowStep[]
  /** Whether an approver may hand a step on to somebody else. */
  transfers?: boolean
}

export interface FlowStep {
  name: string
  /** The office whose holder approves. */
  by: string
  /** Whether the approver chooses who is next, and may end the flow early. */
  choosesNext?: boolean
  mayEnd?: boolean
}

/** What a record puts into a warehouse or takes out of it. All but `out` name fields. */
export interface StockMove {
  product: string
  warehouse: string
  number: string
  /** How many of the product's own units the number counts by. */
  rate?: string
  out?: boolean
}

/** What a record does to money accounts. All but `kind` name fields. */
export interface MoneyMove {
  kind: string
  amount: string
  date: string
  note: string
  /** The accounts that get the amount, that pay it, or that were found to hold it. */
  into?: string
  from?: string
  counted?: string
}

/** What a user is about to write into a record, a stored one or a new one. */
export interface Writing {
  user: User
  changed: Values
  stored?: Values
  about?: Values
}

/** Lists of field names are texts with the names between spaces, as in `'accountName phone'`. */
export interface Definition {
  name: string
  label: string
  /** Begins the ids of all records, which tells their entity. */
  code: string
  /** The name of the id field. */
  id: string
  nameField: string
  /** The sections of the form with their fields. */
  form: Record<string, Field[]>
  /** The fields of a second, shorter layout. */
  shortForm?: string
  /** The rows of a card; without them the entity has no card layout. */
  card?: string[]
  columns: string
  /** What the filter screen offers. */
  filters?: string
  /** Where the keyword is looked for, and what a picker of these records shows. */
  search: string
  totals?: string
  categories?: Category[]
  /** The entity of the detail lines, and its field that points back here. */
  lines?: { entity: string; reference: string }
  /** Fields that add up a field of the records that point here. */
  sums?: { field: string; entity: string; reference: string; of: string }[]
  /** The order that a document delivers or receives: the fields that name it and hold its state, and the states in which that is done. */
  settles?: { order: string; state: string; done: string[] }
  /** What records do to the stock, unless their document is void. */
  moves?: readonly StockMove[]
  /** What records do to money accounts. One without a date gets today's. */
  pays?: MoneyMove
  /** Only the companies that keep receipts apart have such records. */
  ofReceiptsApart?: boolean
  /** The field that says when a record was last pushed to the bookkeeping system; without it, records are not pushed. */
  pushedOn?: string
  /** Whether records have lists of their follow-ups and applications. */
  followUps?: boolean
  /** Fields that name people: those see the record besides its owner. */
  seenBy?: string
  /** The field with the id of a record of any entity, to which these belong: whoever sees it sees them. */
  about?: string
  /** Nobody changes or deletes what others wrote. */
  isPersonal?: boolean
  /** Refuses changes that its rights alone would allow. `about` is the record to which this one belongs. */
  guard?: (writing: Writing) => void
  /** Nobody deletes such a record any more. */
  isKept?: (record: Values) => boolean
  /** What roles may do: everything, unless it says otherwise. */
  rights?: Partial<Record<Role, Rights>>
  /** They are records of another entity, those alone that pass; both show and change the same. */
  partOf?: { entity: string; test(record: Values): boolean }
  /** Records say themselves when they were made. */
  isDated?: boolean
  /** Computed rows that nobody edits. */
  virtual?: boolean
  /** What the form does by itself. */
  rules?: Rule[]
  /** By the field in which a record is chosen. */
  choices?: Record<string, Choice>
  /** The ways through approval that records may take. */
  flows?: Flow[]
  /** Whether several records may be decided at once. */
  batchApproval?: boolean
  /** Fields that no layout shows. */
  unseen?: Field[]
  /** In a tree: the field with the record above. A condition for a record also finds what belongs to those below it. */
  above?: string
  /** What differs from the usual entity setting. */
  setting?: Record<string, unknown>
  records?: (make: Maker) => Values[]
}

export interface Entity extends Definition {
  fields: Map<string, Field>
}

export function define(definition: Definition): Entity {
  const form = definition.virtual ? definition.form : { ...definition.form, 系统信息: definition.isDated ? ownDate : systemFields }
  const id: Field = { name: definition.id, label: 'ID', type: 'text', readOnly: true }
  const unseen = [...definition.unseen ?? [], ...definition.flows ? approvalFields : []]
  const fields = new Map([id, ...Object.values(form).flat(), ...unseen].map(field => [field.name, field]))
  return { ...definition, form, fields }
}

/** The rights on what clerks see, but leave to others. */
export const mayRead = { clerk: { sees: 'all', may: [] } } as const

const kind = (type: string) =>
  (name: string, label: string, more: Partial<Field> = {}): Field => ({ name, label, type, ...more })

export const text = kind('text')
export const textarea = kind('textarea')
export const url = kind('url')
export const phone = kind('phone')
export const email = kind('email')
export const mobilephone = kind('mobilephone')
export const int = kind('int')
export const decimal = kind('decimal')
export const money = kind('money')
export const percent = kind('percent')
export const barcode = kind('barcode')
/** Finds a record by a code that is scanned or typed, and chooses it in a reference of the same form. */
export const finder = (name: string, label: string, assignmentField: string, queryField: string) =>
  kind('queryAssignment')(name, label, { express: escapeMarkup(JSON.stringify({ assignmentField, queryField })) })
/** A code that the server makes: scanning it opens the record, or changes it by a rule. */
export const recordCode = (name: string, label: string, code: string) => barcode(name, label, { code, readOnly: true })
export const location = kind('location')
/** A time of the day, as in "09:30". */
export const time = kind('time')
/** A first and a last day, joined by ",". */
export const period = kind('period')
/** The names of a province, a city and a district. */
export const area = kind('area')
export const docComponent = kind('docComponent')
export const attachment = kind('attachment')
export const autonumber = (name: string, label: string, prefix = '') => kind('autonumber')(name, label, { prefix, readOnly: true })
export const picture = (name: string, label: string, more: Partial<Field> = {}) =>
  kind('picture')(name, label, { allowPhotograph: true, allowUpload: true, ...more })
export const date = (name: string, label: string, more: Partial<Field> = {}) =>
  kind('date')(name, label, { length: 3, ...more })
export const datetime = (name: string, label: string, more: Partial<Field> = {}) =>
  kind('datetime')(name, label, { length: 5, ...more })

const colours = ['#e8684a', '#5b8ff9', '#5ad8a6', '#f6bd16', '#9270ca', '#6dc8ec', '#ff9d4d', '#8a94a6']
/** What does not count any more looks like it. */
const ended = ['已作废', '已取消']

/** A picklist whose values are "1", "2" and so on, unless the labels say otherwise: `'0:在职'`. */
export function picklist(name: string, label: string, labels: string[], more: Partial<Field> = {}): Field {
  const options = labels.map((named, index) => {
    const [first = '', second] = named.split(':')
    const [value, text] = second ? [first, second] : [String(index + 1), first]
    return { value, label: text, color: ended.includes(text) ? '#8a94a6' : colours[index % colours.length]! }
  })
  return { name, label, type: 'picklist', options, ...more }
}
export const multi = (name: string, label: string, choices: string[], more: Partial<Field> = {}): Field =>
  ({ name, label, type: 'multi', choices, ...more })
export const reference = (name: string, label: string, to: string, more: Partial<Field> = {}): Field =>
  ({ name, label, type: 'reference', to, ...more })
export const referencelist = (name: string, label: string, to: string, more: Partial<Field> = {}): Field =>
  ({ name, label, type: 'referencelist', to, ...more })
/** Users, units and roles, or the whole company. */
export const people = kind('people')
export const applyUser = (name: string, label: string, more: Partial<Field> = {}): Field =>
  ({ name, label, type: 'applyUser', to: 'User', ...more })

const systemFields = [
  reference('owningUser', '负责人', 'User'),
  reference('owningBusinessUnit', '所属部门', 'BusinessUnit', { readOnly: true }),
  reference('createdBy', '创建人', 'User', { readOnly: true }),
  datetime('createdOn', '创建时间', { length: 6, readOnly: true }),
  reference('modifiedBy', '修改人', 'User', { readOnly: true }),
  datetime('modifiedOn', '最近修改时间', { length: 6, readOnly: true }),
]

const ownDate = systemFields.map(field => field.name === 'createdOn' ? { ...field, readOnly: false } : field)

/** What lists of records in approval ask for. */
const approvalFields = [
  picklist('auditState', '审批状态', ['0:审核提交', '1:审核通过', '-1:审核拒绝', '2:审核取消', '3:审核复议', '5:已结束'], { readOnly: true }),
  reference('submittedBy', '提交人', 'User', { readOnly: true }),
  referencelist('nextAuditers', '待审批人', 'User', { readOnly: true }),
  referencelist('auditedBy', '已审批人', 'User', { readOnly: true }),
]
