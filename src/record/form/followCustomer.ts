import { quietly } from '@/core/request/gwRequest.ts'
import { isLost } from '@/core/request/types.ts'
import type { FieldFile, FieldValue, FormControl } from '@/fields/control.ts'
import { filesIn } from '@/fields/files.ts'
import { causes } from '@/form/causes.ts'
import type { Form } from '@/form/form.ts'
import { req_GetEntityFieldMappingManager } from '@/services/universal/forms.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { joinLists } from '@/utils/joinLists.ts'

/** Those `paths` of a stored record's files that came with the one in a field; null when nobody can say now. */
async function broughtBy({ entity, name }: FormControl, id: string, paths: readonly string[]): Promise<string[] | null> {
  const reply = await quietly(() => req_GetEntityFieldMappingManager(id, entity, name, 'update'))
  if (!reply.success) return isLost(reply) ? null : []
  return paths.filter(path => reply.data.some(({ destValue = '' }) => destValue.split('|').includes(path)))
}

const pathOf = ({ path }: FieldFile) => path

/**
 * The pictures and files that a copy starts with are those of its customer, such as a signed contract: they go with them. Of a stored
 * record, only those do that came with its contract; if the user takes that out, they go at once. What was added since stays. Whoever
 * returns to the first customer finds contract and files again, unless another contract stands there.
 */
export function followCustomer(form: Form, stored: readonly EntityField[], isCopy: boolean) {
  const storedIn = (name: string) => stored.find(({ fieldName }) => fieldName === name)?.fieldValue
  const isFirst = ({ name, g_fieldValue }: FormControl) => g_fieldValue === storedIn(name)
  const customers = form.controls().filter(({ type, to, entity }) => type === 'reference' && to === 'Account' && entity !== to)
  // A dealer may stand above the customer.
  const customer = customers.find(({ name }) => name === 'accountId') ?? customers.find(({ req }) => req) ?? customers[0]
  if (!customer || !storedIn(customer.name)) return
  const fields = form.controls().filter(({ g_value }) => Array.isArray(g_value))
  const first = fields.flatMap(filesIn).map(pathOf).filter(Boolean)
  /**
   * What goes with the customer, and the field of the contract that brought it: as long as there is one, it stays. For a stored record,
   * the server says so once its contract has left.
   */
  const theirs = new Map<string, FormControl | undefined>(isCopy ? first.map(path => [path, undefined]) : [])
  const goneFiles = new Map<FormControl, readonly FieldFile[]>()
  const goneRecords = new Map<FormControl, FieldValue>()

  form.onChange(({ control, line, cause, before, chain }) => {
    if (line !== undefined || cause === 'adopted' || control.type !== 'reference') return
    // Newer than all that still follows from the choice of a customer.
    const put = ({ name: field }: FormControl, value: FieldValue) => form.change({ field }, value, { after: { chain } })

    function takeOut(paths: readonly string[], comesBack = true) {
      for (const each of fields) {
        const gone = filesIn(each).filter(({ path }) => paths.includes(path))
        if (!gone.length) continue
        if (comesBack) goneFiles.set(each, joinLists([], goneFiles.get(each) ?? [], gone, pathOf))
        put(each, { g_value: filesIn(each).filter(file => !gone.includes(file) || theirs.get(file.path)?.g_fieldValue) })
      }
    }

    function bringBack() {
      if ([...goneRecords.keys()].some(each => each.g_fieldValue && !isFirst(each))) return
      for (const [each, files] of goneFiles) put(each, { g_value: joinLists([], filesIn(each), files, pathOf) })
      goneFiles.clear()
      for (const [each, value] of goneRecords) put(each, value)
    }

    // A contract that the user chose keeps the place of the first one. The next customer's contact does not: they come with their phone
    // number, which only a contact who comes anew replaces.
    if (cause !== 'chosen' || !control.g_fieldValue) goneRecords.delete(control)
    if (isFirst(customer)) bringBack()
    else if (control === customer && (control.g_fieldValue || !isCopy)) takeOut([...theirs.keys()])

    const left = before.g_fieldValue
    if (control === customer || control.g_fieldValue || !left || left !== storedIn(control.name)) return
    const isByHand = !causes[cause].followsChoice
    if (!isByHand && !isFirst(customer)) goneRecords.set(control, before)
    // Another contract that is chosen takes the place of its files, too.
    if (!isCopy && first.length) form.plan(`left ${control.name}`, 0, async () => {
      const brought = control.g_fieldValue ? [] : await broughtBy(control, left, first)
      return brought && (() => {
        for (const path of brought) theirs.set(path, control)
        if (!control.g_fieldValue && (isByHand || !isFirst(customer))) takeOut(brought, !isByHand)
      })
    })
  })
}
