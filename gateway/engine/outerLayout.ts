/*
 * Turns the description of a form for people outside into the layout it is drawn from. Each
 * element passes through `itemOf`, which builds headings, buttons, payments and lists of lines
 * itself and leaves single fields, and the columns of a list, to `fieldItem`. What may be read or
 * written is worked out there for the user passed in. `namesIn` walks the same elements without a
 * user and gives only field names.
 */
import type { ShareFormItem, ShareFormLayout } from '../../src/services/shareForm.ts'
import { entityNamed } from '../entities/index.ts'
import { isTree } from '../entities/trees.ts'
import type { OuterElement, OuterForm } from '../organisation/outerForms.ts'
import type { User } from '../organisation/people.ts'
import { pickerFields } from './layout.ts'
import type { Entity } from './model.ts'
import { reads, writes } from './rights.ts'

/**
 * Types missing here, such as text or email, become a plain `input`. Dates and datetimes share one
 * component, so only `format` tells them apart.
 */
const kinds: Record<string, string> = {
  phone: 'phone', mobilephone: 'mobilephone', url: 'url',
  textarea: 'textarea', location: 'location', picklist: 'select', multi: 'checkbox', date: 'date', datetime: 'date',
  int: 'input-number', decimal: 'input-number', money: 'input-number', percent: 'input-number',
  picture: 'upload', attachment: 'upload', reference: 'reference', referencelist: 'referencelist',
}

/**
 * Indexed by a field's `length`; the empty first entry makes 1 land on the year. A date with
 * length 3 gets `yyyy-MM-dd`, a datetime with 5 ends in minutes.
 */
const formats = ['', 'yyyy', 'yyyy-MM', 'yyyy-MM-dd', 'yyyy-MM-dd HH', 'yyyy-MM-dd HH:mm', 'yyyy-MM-dd HH:mm:ss']

/** A form for people outside, with the rights of the colleague who shares it. */
export function outerLayout(user: User, { entity: name, elements, pageScript }: OuterForm): ShareFormLayout {
  const entity = entityNamed(name)
  return {
    entityName: entity.label,
    hasDetail: entity.lines?.entity ?? '',
    ...entity.lines && { modult_id: entity.lines.reference },
    formConf: { pageMode: 'default' },
    fields: elements.map((element, index) => itemOf(user, entity, element, index)),
    ...pageScript && { pageScript },
  }
}

/** The fields of an entity that a form shows, whoever opens it. */
export const namesIn = ({ elements, entity: main }: OuterForm, entity: string) => elements.flatMap(element =>
  'rows' in element && element.entity === entity ? element.rows.split(' ')
    : 'field' in element && main === entity ? [element.field]
      : 'pay' in element && main === entity ? [element.pay, element.notes]
        : [])

/**
 * The key that an element has decides its kind; whatever passes all the checks must name a
 * `field`.
 */
function itemOf(user: User, entity: Entity, element: OuterElement, index: number): ShareFormItem {
  // Headings and buttons have no field name, so their position keeps them apart: the third element
  // of `Contact` gets `Contact-2`.
  const sign_id = `${entity.name}-${index}`
  if ('heading' in element) return { __config__: { componentType: 'title', sign_id, span: 24, label: element.heading } }
  if ('button' in element) {
    return { __config__: { componentType: 'button', sign_id, span: 24, label: element.button }, onChange: element.onChange }
  }
  if ('pay' in element) {
    return {
      __config__: { componentType: 'button', button_type: 'pay', sign_id, span: 24, label: '支付' },
      __vModel__: element.pay,
      entityName: entity.name,
      ...element.fee && { __field__: element.fee },
      __updateModel__: element.notes,
      __updateValue__: element.value,
    }
  }
  if ('rows' in element) {
    // Columns are looked up in the entity of the lines, not the main one. Exactly one space must
    // stand between their names, since an empty name finds no field.
    const rows = entityNamed(element.entity)
    const component = element.rows.split(' ').map(name => fieldItem(user, rows, { field: name }))
    return { __config__: { tagIcon: 'list', componentType: 'list', sign_id, span: 24, label: rows.label, children: [{ type: 'drag', component }] } }
  }
  return fieldItem(user, entity, element)
}

function fieldItem(
  user: User, entity: Entity,
  { field: name, label, span = 24, demanded, pattern, onChange }: Extract<OuterElement, { field: string }>,
): ShareFormItem {
  // The name must exist in this entity, or the next line throws.
  const field = entity.fields.get(name)!
  const { type, to } = field
  // Also limits `required`: a field that the user may not write is never demanded, even if the
  // entity or the form asks for it.
  const writable = writes(user, field)
  // The tree check comes first, or a reference to a tree would get the ordinary `reference`
  // component.
  const componentType = isTree(to) ? 'cascader' : kinds[type] ?? 'input'
  return {
    __config__: {
      tagIcon: componentType,
      componentType,
      sign_id: `${entity.name}-${name}`,
      span,
      label: label ?? field.label,
      showLabel: true,
      exhibition: 'system',
      required: (field.req || !!demanded) && writable,
      regList: pattern ? [{ pattern: pattern[0], message: pattern[1] }] : [],
      ...to && { entity: to, column: pickerFields(entityNamed(to)).split(',').map(column => ({ field: column })) },
    },
    __vModel__: name,
    entityName: entity.name,
    isReadable: reads(user, field),
    isCreatedable: writable,
    isWritable: writable,
    ...field.length && { format: formats[field.length] },
    ...type === 'picture' && { accept: 'image/*' },
    ...onChange && { onChange },
  }
}
