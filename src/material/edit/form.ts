/*
 * Edits the data sources, filter conditions and variables of a layout in place. Given records pass
 * through the read of their description before they are stored. Filter and variable changes report
 * a bad argument as a message, while the data source functions skip a bad index silently.
 * Replacing the main data source combines the naming and the adding found here.
 */
import { dataSource, type DataSource, formVariable } from '../containers.ts'
import { cubeFilters, isFilterTree, sourceFilters } from '../filters.ts'
import type { Held } from '../fields.ts'
import type { FormLayout } from '../materials.ts'
import { type LayoutResult, setMsg } from '../result.ts'
import { done, setValue } from './values.ts'

type Variable = Held<typeof formVariable>

/** A name that no data source of the form has yet: it counts on from the last one of the entity. */
export function genDsName({ datasource }: FormLayout, entity: string): string {
  const prefix = `ds-${entity.toLowerCase().replaceAll('_', '')}`
  const names = datasource.map(({ name }) => name)
  // Only digits may follow the prefix, so 'ds-orderline' does not count for the entity 'order'.
  const last = names.findLast(name => name.startsWith(prefix) && /^\d*$/.test(name.slice(prefix.length)))
  if (last === undefined) return prefix
  // The bare prefix leaves '', which counts as 0: 'ds-order' is followed by 'ds-order01', and
  // 'ds-order09' by 'ds-order10'.
  let number = Number(last.slice(prefix.length))
  let name: string
  // The last name in the list need not have the highest number: with 'ds-order02' before
  // 'ds-order01', 02 is taken and 03 results.
  do name = prefix + String(++number).padStart(2, '0')
  while (names.includes(name))
  return name
}

/** Makes the entity the one that the form's record belongs to; fields of another one are let go. */
export function upMainDatasource(form: FormLayout, entity: string) {
  const main = form.datasource.find(({ ismain }) => ismain === true)
  if (!entity || (main && 'entityname' in main && main.entityname === entity)) return
  // Has to come before the naming below, which then finds the old main source's name free again.
  form.datasource = form.datasource.filter(source => source !== main)
  addDatasource(form, { name: genDsName(form, entity), type: 'entity', ismain: true, entityname: entity })
  // A child that holds no text at this path refuses the change and stays as it is; that answer is
  // ignored.
  for (const child of form.form) setValue(child, 'datasource.field', '')
}

export const addDatasource = ({ datasource }: FormLayout, source: Partial<DataSource>) =>
  void datasource.push(dataSource.read(source))

/** The index after the last one appends. */
export function updDatasource({ datasource }: FormLayout, index: number, source: Partial<DataSource>) {
  if (index >= 0 && index <= datasource.length) datasource[index] = dataSource.read(source)
}

export function delDatasource({ datasource }: FormLayout, index: number) {
  // Without this test, splice would take -1 as the last element.
  if (index in datasource) datasource.splice(index, 1)
}

/** For data sources, charts and tables. */
export function setFilterCondition(holder: { filtercondition?: unknown }, tree: unknown): LayoutResult {
  if (!tree) return setMsg('setFilterCondition error：miss value')
  if (!isFilterTree(tree)) return setMsg('setFilterCondition error：value structure error')
  // The presence of the key decides, whatever its value. An empty tree {} passes the test above
  // and reads as type '' with empty lists, which restricts nothing.
  holder.filtercondition = ('datasourcetype' in holder ? cubeFilters : sourceFilters).read(tree)
  return done()
}

const lacking = (variable: Partial<Variable>) => (['id', 'name', 'type', 'data'] as const)
  .find(key => !variable[key] || typeof variable[key] !== 'string')

export function addVariable({ variable }: FormLayout, given: Partial<Variable>): LayoutResult {
  const key = lacking(given)
  if (key) return setMsg(`addVariable error: param[${key}] error`)
  variable.push(formVariable.read(given))
  return done()
}

/** The index after the last one appends. */
export function updVariable({ variable }: FormLayout, index: number, given: Partial<Variable>): LayoutResult {
  // Written as a negation so that NaN and undefined fail too.
  if (!(index >= 0 && index <= variable.length)) return setMsg(`updVariable error: param[index] error (${index})`)
  const key = lacking(given)
  if (key) return setMsg(`updVariable error: param[${key}] error`)
  variable[index] = formVariable.read(given)
  return done()
}

export function delVariable({ variable }: FormLayout, index: number): LayoutResult | void {
  if (!(index in variable)) return setMsg(`delVariable error: param[index] error (${index})`)
  variable.splice(index, 1)
}
