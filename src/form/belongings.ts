import { tellAt } from './atPage.ts'
import { isChanged, isSent } from './controls.ts'
import type { Form } from './form.ts'
import type { StoredLine } from './storedLines.ts'
import { isLost } from '@/core/request/types.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText, typeOf } from '@/fields/fieldType.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import type { EntityField } from '@/services/universal/records.ts'

/*
 * Contact and contract belong to a customer, and so do the discount and all else that this one filled in. Where two people chose
 * different customers, one of these stays, and with it what the same person has in the fields that belong to it.
 */

/** A field of a form, the same field as it is stored by now, and what would be sent of that. */
export interface Version {
  control: FormControl
  now: FormControl
  text: string
}

const narrows = (owner: FormControl, { name }: FormControl) => !!owner.narrows?.some(({ associateField }) => associateField === name)

export function belongings(versions: readonly Version[]) {
  const owners = versions.flatMap(({ control, text }) => control.type === 'reference' && sentText(control) !== text ? control : [])

  /** An order belongs to its customer, also where the order was chosen first, and filled that in. */
  const isOf = (owner: FormControl, { control, now }: Version) => narrows(owner, control)
    || control.filledBy === owner && !narrows(control, owner)
    // Numbers that were typed for a colleague's product wait for the user, who has to check them; serial numbers are of no use.
    || owner.to === 'Product' && !!typeOf(control).isNumber && (isChanged(owner) || !!control.productId || !!now.productId)

  /** The field that another one belongs to, where two people chose differently in it. */
  const ownerOf = (version: Version, above: readonly FormControl[] = [version.control]) =>
    owners.find(owner => !above.includes(owner) && isOf(owner, version))

  /** Whether the user's value of a field counts, and not the stored one. */
  function staysMine(version: Version, above: readonly FormControl[] = [version.control]): boolean {
    const { control, text } = version
    const owner = ownerOf(version, above)
    if (owner) return staysMine(versionOf(owner), [...above, owner])
    // Both chose the same customer, who brings 5 % of discount, and the colleague gave 7: these stay. What stands around a line is
    // merged before it: a record there that still differs was chosen by this user alone, and what it brought counts as typed.
    const { filledBy } = control
    const isAround = !versions.some(each => each.control === filledBy)
    const isTyped = !filledBy || (isAround ? isChanged(filledBy) : owners.includes(filledBy))
    return isChanged(control) && (isTyped || text === control.sentBefore)
  }

  const versionOf = (owner: FormControl) => versions.find(({ control }) => control === owner)!

  const losses = owners.flatMap(owner => {
    const isMine = staysMine(versionOf(owner))
    const lost = versions.filter(version => {
      const { control, now, text } = version
      if (!isSent(control) || ownerOf(version) !== owner || sentText(control) === text) return false
      return isMine ? text !== control.sentBefore && !isEmpty(now) : isChanged(control) && !isEmpty(control) && !control.filledBy
    })
    const labels = lost.map(({ control }) => control.label).join('、')
    if (!labels) return []
    return isMine ? `${owner.label}以您的为准，同事填写的${labels}没有保留` : `${owner.label}已被同事更换，您填写的${labels}没有保存`
  })

  return { ownerOf, staysMine, losses }
}

/**
 * Asks which fields belong to the records that two people chose differently, where the form does not know that yet. Null when
 * nobody can say now, and the user knows that.
 */
export async function learnBelongings(form: Form, record: readonly EntityField[], lines: readonly StoredLine[] = []): Promise<true | null> {
  const typedLines = form.groups.flatMap(({ list }) => list)
  const unknown = [
    ...unknownIn(form.controls(), record),
    ...lines.flatMap(({ id, fields }) => unknownIn(typedLines.find(line => line.id === id)?.controls ?? [], fields)),
  ]
  const replies = await Promise.all(unknown.map(({ control: { entity, name }, id }) => req_GetEntityCascade(id, entity, name)))
  const lost = replies.find(isLost)
  if (lost) return tellAt(form.page, lost.msg)
  for (const [index, { success, data }] of replies.entries()) unknown[index]!.control.narrows = success && data?.cascade || []
  return true
}

function unknownIn(controls: readonly FormControl[], stored: readonly EntityField[]) {
  const fields = new Map(stored.map(({ fieldName, fieldValue = '' }) => [fieldName, fieldValue]))
  const references = controls.filter(({ name, type, isGenerated }) => type === 'reference' && !isGenerated && fields.has(name))
  // Nobody else chose anything.
  if (references.every(({ name, sentBefore }) => fields.get(name) === sentBefore)) return []
  return references.flatMap(control => {
    const [mine, theirs] = [control.g_fieldValue ?? '', fields.get(control.name)!]
    return control.narrows || mine === theirs ? [] : { control, id: mine || theirs }
  })
}
