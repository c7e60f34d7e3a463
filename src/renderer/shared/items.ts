import { isVisit } from '@/core/session.ts'
import { createControl } from '@/form/controls.ts'
import type { FormControl } from '@/fields/control.ts'
import { mergeField } from '@/fields/fieldType.ts'
import { type TextLook, textStyle } from '../textStyle.ts'
import type { FormType, ShareFormItem } from '@/services/shareForm.ts'
import type { EntityField } from '@/services/universal/records.ts'

/** The type of field for each kind of element; all others are texts. */
const types: Partial<Record<string, string>> = {
  textarea: 'textarea', 'input-number': 'decimal', select: 'picklist', checkbox: 'multi', date: 'datetime', location: 'location',
  phone: 'phone', mobilephone: 'mobilephone', url: 'url',
  reference: 'reference', referencelist: 'referencelist', cascader: 'reference', img: 'picture', attachment: 'attachment',
}

/** Amounts are stored with two places, other numbers as they were typed. */
const isAmount = (value = '') => /^-?\d+\.\d\d$/.test(value)

const typeOf = ({ accept = '', __config__: { componentType } }: ShareFormItem, value?: string) =>
  componentType === 'input-number' && isAmount(value) ? 'money'
    : componentType === 'upload' ? accept.startsWith('image') ? 'picture' : 'attachment' : types[componentType] ?? 'text'

/** The parts of a date that a format names, as the `length` of date fields counts them. */
const lengthOf = ({ format }: ShareFormItem) => format ? format.split(/[^A-Za-z]+/).length : undefined

/** The elements within a container. */
export const partsOf = ({ __config__: { children } }: ShareFormItem) =>
  children?.find(({ type }) => type === 'drag')?.component ?? []

/** All elements, also those within others, as `change` leaves them. */
export const changeEach = (items: readonly ShareFormItem[], change: (item: ShareFormItem) => ShareFormItem): ShareFormItem[] => items.map(item => {
  const changed = change(item)
  const { __config__: config } = changed
  const children = config.children?.map(child => ({ ...child, component: child.component && changeEach(child.component, change) }))
  return children ? { ...changed, __config__: { ...config, children } } : changed
})

export const isList = ({ __config__: { tagIcon } }: ShareFormItem) => tagIcon === 'list'

export const payButtonIn = (items: readonly ShareFormItem[]) =>
  items.flatMap(item => [item, ...partsOf(item)]).find(({ __config__ }) => __config__.button_type === 'pay')

/** A button may name a field too: the one that it pays for. */
export const isField = ({ __vModel__, __config__: { componentType } }: ShareFormItem) => !!__vModel__ && componentType !== 'button'

/** How a form is used: whoever comes back to their own entry corrects it. */
export interface Use { formType: FormType; isCorrection: boolean }

export const isFilledIn = ({ formType }: Use) => formType === 'add' || formType === 'edit'

function isSeen({ isCreatedable, isReadable }: ShareFormItem, use: Use): boolean {
  if (use.formType === 'list') return true
  if (isFilledIn(use)) return !!isCreatedable || !!isReadable
  return !!isReadable || isReadable !== false && (isCreatedable === undefined || isCreatedable === null)
}

/** Scripts have the last word on what designer and rights say. */
export function isShown(item: ShareFormItem, use: Use): boolean {
  const { __config__: { exhibition }, __vModel__, see, show, hide } = item
  const isUsual = exhibition !== 'hide' && (exhibition !== 'system' || !__vModel__ || isSeen(item, use))
  return !hide && show !== false && (see ?? show ?? isUsual)
}

/** All elements but the lines, in one row: what is in a container follows it, and is hidden with it. */
export const elementsIn = (items: readonly ShareFormItem[], use: Use): ShareFormItem[] => items.flatMap(item => isList(item) ? []
  : [item, ...partsOf(item).map(part => isShown(item, use) ? part : { ...part, hide: true })])

const lookOf = (style: Record<string, string | number> = {}): TextLook => ({
  fontsize: style['font-size'], fontcolor: String(style.color ?? ''), fontweight: style['font-weight'], fontstyle: String(style['font-style'] ?? ''),
  textdecoration: String(style['text-decoration'] ?? ''), textalign: String(style['text-align'] ?? ''), letterspacing: style['letter-spacing'],
})

/** How the designer wants the texts of an element to look. */
export const stylesOf = ({ __config__, style }: ShareFormItem) =>
  ({ labelStyle: textStyle(lookOf(__config__.label_style)), valueStyle: textStyle(lookOf(style)) })

/** What follows from an element for its field: whether it is shown and can be changed, and what it asks for. */
export function attributesOf(item: ShareFormItem, use: Use): Partial<FormControl> {
  const { __config__: config, isCreatedable, isWritable, disabled, openTime, placeholder, cascadeQuery } = item
  const isCorrected = use.formType === 'edit' || use.isCorrection
  const isLocked = !isFilledIn(use) || config.exhibition === 'system' && !(isCorrected ? isWritable : isCreatedable)
  return {
    label: config.label ?? '',
    isUnlabelled: config.showLabel === false,
    hidden: !isShown(item, use),
    ...stylesOf(item),
    req: !!config.required && !isLocked,
    access: isLocked ? 'locked' : disabled || openTime ? 'settled' : undefined,
    offerCondition: cascadeQuery,
    desc: isLocked ? isCorrected ? '当前字段不可修改' : '当前字段不可新建' : placeholder,
  }
}

/** The choices of the fields that offer some, by name. */
export type Choices = ReadonlyMap<string, readonly { label: string; value: string }[]>

/** The field of an element, with what a record has in it. */
export function controlOf(item: ShareFormItem, use: Use, choices: Choices, stored?: EntityField): FormControl {
  const { __vModel__: name = '', entityName: entity = '', __config__: { entity: to, column = [], span = 24 } } = item
  const options = choices.get(name) ?? []
  const columns = column.map(({ field }) => field)
  const field = stored ?? { fieldName: name, label: item.__fieldLabel__, fieldValue: item.__field__ }
  const control = mergeField({
    name,
    entity,
    type: typeOf(item, field.fieldValue),
    // People outside cannot open the record that a field names.
    to: isFilledIn(use) ? to : undefined,
    nameField: columns[0],
    showFields: columns.join(),
    length: lengthOf(item),
    g_pickListOptions: options.map(({ label: lable, value }) => ({ lable, value })),
    g_multiOptions: options.map(({ label }) => label),
    allowPhotograph: true,
    allowUpload: true,
    isStacked: span < 24,
    label: '',
    ...attributesOf(item, use),
  }, field)
  // Nor can they open the map.
  return createControl(isVisit() && !isFilledIn(use) ? { ...control, lnglat: '' } : control)
}

/** A pattern stands between slashes, perhaps with a "g" behind; any other text tests nothing. */
function passes(pattern: string, value: string): boolean {
  const [, source, flags] = /^\/(.*)\/(g?)$/s.exec(pattern) ?? []
  try {
    return source === undefined || new RegExp(source, flags).test(value)
  } catch {
    return true
  }
}

export function patternMistake({ __config__: { regList = [], label = '' } }: ShareFormItem, value: string): string | undefined {
  const broken = regList.find(({ pattern }) => !passes(pattern, value))
  return broken && label + broken.message
}

export const handlers = ['onChange', 'onInput', 'onRemove', 'onUpload'] as const

/** Where nobody wrote a script, the designer's editor leaves an empty function. */
export const isWritten = (script = '') => !!script && !script.startsWith('()=>')
