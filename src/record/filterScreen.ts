import type { FilterCondition, FilterOperator } from '@/core/condition.ts'
import type { SearchField } from '@/services/universal/lists.ts'

/** One applied filter choice as text. */
export interface FilterLabel {
  key: string
  value: string
}

export interface ScreenOption {
  label: string
  value?: string
  choose: boolean
}

/** A field of the filter screen with the user's choice. */
export interface ScreenField extends Omit<SearchField, 'list' | 'options'> {
  list?: ScreenOption[]
  options?: ScreenOption[]
  /** The typed text, the name of the picked record, or the chosen period. */
  g_value: string
  /** Id of the picked record. */
  valueFile: string
  /** Start and end of a range of numbers or dates. */
  qs_value: string
  jz_value: string
}

const periods: Record<string, string> = {
  今日: '$TODAY$',
  昨日: '$YESTERDAY$',
  本周: '$THIS_WEEK$',
  上周: '$LAST_WEEK$',
  本月: '$THIS_MONTH$',
  上月: '$LAST_MONTH$',
  本季度: '$THIS_SEASON$',
}

export const ownPeriod = '自定义'
export const periodNames = [...Object.keys(periods), ownPeriod]

type Control = 'text' | 'phone' | 'longText' | 'range' | 'date' | 'record' | 'choice'

const controls: Record<string, Control> = {
  text: 'text',
  autonumber: 'text',
  referencelist: 'text',
  phone: 'phone',
  mobilephone: 'phone',
  docComponent: 'longText',
  money: 'range',
  int: 'range',
  datetime: 'date',
  reference: 'record',
  picklist: 'choice',
  multi: 'choice',
}

/** How the screen asks for a field; fields that it cannot ask for are left out. */
export const controlOf = ({ type }: { type: string }): Control | undefined => controls[type]

const blank = { g_value: '', valueFile: '', qs_value: '', jz_value: '' }
const unchosen = (options?: { label: string; value?: string }[]) => options?.map(option => ({ ...option, choose: false }))

/** The fields with nothing chosen, as the server sent them or as the user leaves them. */
export const blankFields = (fields: readonly (SearchField | ScreenField)[]): ScreenField[] => fields
  .filter(({ name }) => name !== 'area')
  .map(field => ({ ...field, ...blank, list: unchosen(field.list), options: unchosen(field.options) }))

interface Applied {
  conditions: FilterCondition[]
  labels: FilterLabel[]
}

/** What the choices ask of the server, and how they read; or why they cannot be applied. */
export function applyFields(fields: readonly ScreenField[]): Applied | { refusal: string } {
  const parts = fields.map(applyField)
  // A date range without dates is told first, wherever it stands.
  const refusals = parts.filter(part => 'refusal' in part)
  const refusal = refusals.find(({ isDate }) => isDate) ?? refusals[0]
  if (refusal) return { refusal: refusal.refusal }
  const applied = parts as Applied[]
  return { conditions: applied.flatMap(part => part.conditions), labels: applied.flatMap(part => part.labels) }
}

function applyField(field: ScreenField): Applied | { refusal: string; isDate?: boolean } {
  const { name, label, type, g_value, valueFile, qs_value, jz_value } = field
  const condition = (operator: FilterOperator, value: string): FilterCondition => ({ fieldName: name, operator, value, type })
  const one = (operator: FilterOperator, value: string): Applied =>
    value ? { conditions: [condition(operator, value)], labels: [{ key: label, value: g_value }] } : nothing

  switch (controlOf(field)) {
    case 'text': return one(type === 'autonumber' ? '=' : 'cl', g_value)
    case 'longText': return one('cl', g_value)
    case 'phone': return one('=', g_value)
    case 'record': return one('=', valueFile)
    case 'choice': return applyChoice(field, condition)
    case 'date': return applyDate(field, condition)
    case 'range':
      if (parseInt(qs_value) > parseInt(jz_value)) return { refusal: '截至值要小于起始值' }
      return {
        conditions: [...qs_value ? [condition('>=', qs_value)] : [], ...jz_value ? [condition('<=', jz_value)] : []],
        labels: [
          ...qs_value ? [{ key: `${label}起始值`, value: qs_value }] : [],
          ...jz_value ? [{ key: `${label}截至值`, value: jz_value }] : [],
        ],
      }
    default: return nothing
  }
}

const nothing: Applied = { conditions: [], labels: [] }

type MakeCondition = (operator: FilterOperator, value: string) => FilterCondition

/** One option out of several matches a single choice; a multiple choice holds them all. */
function applyChoice({ label, list, options }: ScreenField, condition: MakeCondition): Applied {
  const chosen = (list ?? options ?? []).filter(({ choose }) => choose)
  if (!chosen.length) return nothing
  return {
    conditions: list
      ? [condition('=', chosen.map(({ value }) => value).join(','))]
      : chosen.map(option => condition('cl', option.label)),
    labels: [{ key: label, value: chosen.map(option => option.label).join(',') }],
  }
}

function applyDate({ label, g_value, qs_value, jz_value }: ScreenField, condition: MakeCondition) {
  if (!g_value) return nothing
  if (g_value === ownPeriod && !qs_value && !jz_value) return { refusal: `${label}值不能为空`, isDate: true }
  const period = periods[g_value]
  const conditions = period
    ? [condition('=', period)]
    : [...qs_value ? [condition('>=', qs_value)] : [], ...jz_value ? [condition('<=', jz_value)] : []]
  return {
    conditions: conditions.map(each => ({ ...each, filterType: 'AND' as const })),
    labels: [{ key: label, value: g_value }],
  }
}
