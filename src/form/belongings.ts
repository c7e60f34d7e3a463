import { isChanged } from './controls.ts'
import type { Form } from './form.ts'
import type { StoredLine } from './storedLines.ts'
import { isLost } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import type { FormControl } from '@/fields/control.ts'
import { isEmpty, sentText } from '@/fields/fieldType.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import type { EntityField } from '@/services/universal/records.ts'

/*
 * Contact and contract belong to a customer. Where two people chose different customers, one of these stays, and with it what
 * the same person has in the fields that belong to it.
 */

/** A field of a form, the same field as it is stored by now, and what would be sent of that. */
export interface Version {
  control: FormControl
  now: FormControl
  text: string
}

export function belongings(versions: readonly Version[]) {
  const owners = versions.flatMap(({ control, text }) => control.narrows?.length && sentText(control) !== text ? control : [])

  /** The field that another one belongs to, where two people chose differently in it. */
  const ownerOf = (control: FormControl, above: readonly FormControl[] = [control]) =>
    owners.find(owner => !above.includes(owner) && owner.narrows!.some(({ associateField }) => associateField === control.name))

  /** Whether the user's value of a field counts, and not the stored one. */
  function staysMine(control: FormControl, above: readonly FormControl[] = [control]): boolean {
    const owner = ownerOf(control, above)
    return owner ? staysMine(owner, [...above, owner]) : isChanged(control)
  }

  const losses = owners.flatMap(owner => {
    const isMine = staysMine(owner)
    const lost = versions.filter(({ control, now, text }) => ownerOf(control) === owner && sentText(control) !== text
      && (isMine ? text !== control.sentBefore && !isEmpty(now) : isChanged(control) && !isEmpty(control)))
    const labels = lost.map(({ control }) => control.label).join('、')
    if (!labels) return []
    return isMine ? `${owner.label}已由您更换，同事选择的${labels}没有保留` : `${owner.label}已被同事更换，您选择的${labels}没有保存`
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
  if (lost) return tell(lost.msg)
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
