import { quietly } from '@/core/request/gwRequest.ts'
import { isLost } from '@/core/request/types.ts'
import type { FieldValue, FormControl } from '@/fields/control.ts'
import { filesIn } from '@/fields/files.ts'
import type { Cause } from '@/form/causes.ts'
import type { Form } from '@/form/form.ts'
import { req_GetEntityFieldMappingManager } from '@/services/universal/forms.ts'
import type { EntityField } from '@/services/universal/records.ts'

/** Those `paths` of a stored record's files that came with the one in a field; null when nobody can say now. */
async function broughtBy({ entity, name }: FormControl, id: string, paths: readonly string[]): Promise<string[] | null> {
  const reply = await quietly(() => req_GetEntityFieldMappingManager(id, entity, name, 'update'))
  if (!reply.success) return isLost(reply) ? null : []
  return paths.filter(path => reply.data.some(({ destValue = '' }) => destValue.split('|').includes(path)))
}

/**
 * The pictures and files that a copy starts with are those of its customer, such as a signed contract: they go with them. Of a stored
 * record, only those go that came with its contract, once that is taken out. What was added since stays. Whoever returns to the first
 * customer, and chose no other contract meanwhile, finds contract and files again.
 */
export function followCustomer(form: Form, stored: readonly EntityField[], isCopy: boolean) {
  const customer = form.controls().find(({ type, to, entity }) => type === 'reference' && to === 'Account' && entity !== to)
  const storedIn = (name: string) => stored.find(({ fieldName }) => fieldName === name)?.fieldValue
  const owner = customer && storedIn(customer.name)
  if (!owner) return
  const first = form.controls().flatMap(filesIn).flatMap(({ path }) => path || [])
  const gone = new Map<FormControl, FieldValue>()

  form.onChange(({ control, line, cause, before, chain }) => {
    if (line !== undefined || cause === 'adopted') return
    const isTheirs = customer.g_fieldValue === owner
    const put = ({ name: field }: FormControl, value: FieldValue, how: Cause) => form.change({ field }, value, { cause: how, after: { chain } })
    function take(paths: readonly string[], comesBack = true) {
      for (const each of form.controls()) {
        const moved = Array.isArray(each.g_value) ? each.g_value.filter(({ path }) => paths.includes(path)) : []
        if (!moved.length) continue
        if (comesBack) gone.set(each, { g_value: [...filesIn(gone.get(each) ?? {}), ...moved] })
        put(each, { g_value: filesIn(each).filter(file => !moved.includes(file)) }, 'mappedByChoice')
      }
    }
    if (control !== customer) {
      if (control.type !== 'reference') return
      if (cause === 'chosen' && gone.has(control)) gone.clear()
      // The next customer's contact comes with their phone number, which only a contact who comes anew replaces.
      gone.delete(control)
      const left = before.g_fieldValue
      if (!left || control.g_fieldValue || left !== storedIn(control.name)) return
      if (cause === 'cascadedByChoice' && !isTheirs) gone.set(control, before)
      if (isCopy || !first.length) return
      // Another contract that is chosen takes the place of its files, too.
      form.plan(`left ${control.name}`, 0, async () => {
        const brought = control.g_fieldValue ? [] : await broughtBy(control, left, first)
        return brought && (() => { if (!control.g_fieldValue) take(brought, gone.has(control)) })
      })
    } else if (isTheirs) {
      for (const [each, value] of gone) {
        if (Array.isArray(value.g_value)) put(each, { g_value: [...value.g_value, ...filesIn(each)] }, 'mappedByChoice')
        // Newer than all that still follows from the choice of a customer.
        else put(each, value, 'entered')
      }
      gone.clear()
    } else if (isCopy && control.g_fieldValue) take(first)
  })
}
