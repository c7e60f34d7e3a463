import {
  addChildren, addDatasource, addExpression, addLayoutItem, genDsName, setValue, upMainDatasource,
} from '../../src/material/edit/index.ts'
import type { DataSource, FormLayout, Material, MaterialOf, MaterialType } from '../../src/material/index.ts'
import type { Field } from '../engine/model.ts'
import { entityNamed } from '../entities/index.ts'

/** Values by their paths, as in `{ 'css.w': 24 }`. */
type Changes = Record<string, unknown>

const types = {
  text: 'ConfigInput',
  phone: 'ConfigInput',
  textarea: 'ConfigTextarea',
  int: 'ConfigNumber',
  decimal: 'ConfigNumber',
  money: 'ConfigMoney',
  percent: 'ConfigPercent',
  date: 'ConfigDate',
  picklist: 'ConfigSelect',
  reference: 'ConfigReference',
  location: 'ConfigLocation',
  picture: 'ConfigPicture',
} as const

type FieldMaterial = MaterialOf<typeof types[keyof typeof types] | 'ConfigArea'>

/** A new material, called by its type and this name: `select-c__danwei`. */
export function create<T extends MaterialType>(type: T, name: string, changes: Changes = {}): MaterialOf<T> {
  const { success, data, msg } = addLayoutItem(type, `${type.slice(6).toLowerCase()}-${name}`)
  if (!success) throw new Error(msg)
  for (const [path, value] of Object.entries(changes)) {
    const change = setValue(data, path, value)
    if (!change.success) throw new Error(`${type} ${path}: ${change.msg}`)
  }
  return data
}

export function createForm(name: string, entity: string, changes: Changes = {}): FormLayout {
  const form = create('ConfigContainerForm', entity, { 'name.text': name, 'childcss.margin_bottom': 16, ...changes })
  upMainDatasource(form, entity)
  return form
}

type EntitySource = Exclude<DataSource, { type: 'webservice' }>

/** The name of such a data source of the form, which is added when it has none. */
function sourceLike(form: FormLayout, source: Pick<EntitySource, 'type' | 'entityname'> & Partial<EntitySource>): string {
  const { type, entityname, fieldname = '' } = source
  const known = form.datasource.find(each =>
    each.type === type && each.entityname === entityname && each.fieldname === fieldname)
  if (known) return known.name
  const name = genDsName(form, entityname)
  addDatasource(form, { ismain: false, ...source, name })
  return name
}

/** The records that forms write. */
export const sourceOf = (form: FormLayout, entityname: string) => sourceLike(form, { type: 'entity', entityname })

/** Where a field takes its choices from; without choices it names its own entity. */
function choicesOf(form: FormLayout, entity: string, { name, options, to }: Field): string {
  if (options) return sourceLike(form, { type: 'dropdownlist', entityname: entity, fieldname: name })
  if (!to) return sourceOf(form, entity)
  const { search, nameField: showfield, id: primarykey } = entityNamed(to)
  return sourceLike(form, { type: 'entity', entityname: to, fieldname: search.replaceAll(' ', ','), showfield, primarykey })
}

/** The material for a field; it takes half a row, unless the changes say otherwise. */
export function fieldOf(form: FormLayout, entity: string, name: string, changes: Changes = {}): FieldMaterial {
  const field = entityNamed(entity).fields.get(name)!
  const type = field.to === 'Area' ? 'ConfigArea' : types[field.type as keyof typeof types]
  const material = create(type, name, {
    'label.text': field.label,
    'datasource.isbind': true,
    'datasource.datasource': choicesOf(form, entity, field),
    'datasource.field': name,
    ...field.options && { 'listsource.datatype': 'datasource', 'listsource.listvalue': [] },
    ...changes,
  }) as FieldMaterial
  return field.req ? required(material) : material
}

/** The form does not go out without a value in this field. */
export function required(material: FieldMaterial): FieldMaterial {
  addExpression(material, { type: 'required', msg: `请填写${material.label.text}`, trigger: 'blur' })
  return material
}

/** Puts materials into a container, in this order. */
export function fill(container: Parameters<typeof addChildren>[0], materials: Material[]) {
  materials.forEach((material, index) => {
    setValue(material, 'sortindex', index)
    addChildren(container, material)
  })
}
