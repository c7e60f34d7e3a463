import { belongings, type Version } from './belongings.ts'
import { isChanged } from './controls.ts'
import type { Form } from './form.ts'
import { readsSame } from './sameContent.ts'
import { isUnanswered, type ResponseData } from '@/core/request/types.ts'
import { contentOf, type FormControl } from '@/fields/control.ts'
import { mergeField, sentText, typeOf } from '@/fields/fieldType.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { isSame, joinLists } from '@/utils/joinLists.ts'

/*
 * Whoever changes something that is stored may cross a colleague's work. Of each field there are three versions: what the
 * form started with, what it holds now, and what is stored by now. What the user left alone is as it is stored, what they
 * entered stays, and lists are joined.
 */

/**
 * Brings a form, or one of its lines, up to what is stored. Answers in words for the user what got lost with a record that was
 * replaced.
 */
export function adoptStored(form: Form, fields: readonly EntityField[], line?: string): string[] {
  const stored = new Map(fields.map(field => [field.fieldName, field]))
  const versions = form.controls(line).flatMap((control): Version | [] => {
    const field = stored.get(control.name)
    if (!field) return []
    const now = mergeField(control, field)
    const text = sentText(now)
    // The user's own save, whose answer got lost, has stored this. Where the field differs by now, they took that back; all else
    // is as the server writes it.
    if (control.sentInVain !== undefined && readsSame(control.sentInVain, text)) {
      control.sentBefore = sentText(control) === control.sentInVain ? control.sentInVain : text
      control.isCorrected = false
    }
    control.sentInVain = undefined
    return { control, now, text }
  })
  const { ownerOf, staysMine, losses } = belongings(versions)
  const news = versions.flatMap(version => {
    const { control, now, text } = version
    const isMine = staysMine(version)
    if (text === control.sentBefore && (isMine || !isChanged(control))) return []
    const join = isMine && !ownerOf(version) ? typeOf(control).join : undefined
    return { control, now, text, join, isMine }
  })
  for (const { control, now, text, join, isMine } of news) {
    // A contract that gave way to the colleague's may have taken its file along just now.
    const value = isMine ? join?.(control, now, control.sentBefore ?? '') : contentOf(now)
    control.sentBefore = text
    if (value) form.change({ field: control.name, line }, value, { cause: 'adopted' })
  }
  return losses
}

/** The same for an entry that no form holds. Its lists are joined by the ids, or paths, of what is in them. */
export const mergeEntry = <Entry extends object>(before: Entry, mine: Entry, stored: Entry): Entry =>
  Object.fromEntries(Object.entries(mine).map(([name, value]) =>
    [name, mergeValue(before[name as keyof Entry], value, stored[name as keyof Entry])])) as Entry

function mergeValue(before: unknown, mine: unknown, stored: unknown): unknown {
  if (isSame(before, mine)) return stored
  if (isSame(before, stored) || !Array.isArray(mine) || !Array.isArray(stored)) return mine
  return joinLists(((before ?? []) as unknown[]).map(keyOf), mine, stored, keyOf)
}

function keyOf(entry: unknown): string {
  const { id, path } = Object(entry) as { id?: string; path?: string }
  return id || path || JSON.stringify(entry)
}

/** Sends what a form changes of something that is stored. Without an answer, `adoptStored` finds out whether it arrived. */
export async function sendChanges<Reply extends ResponseData>(form: Form, send: () => Promise<Reply>): Promise<Reply> {
  const sent = [form.controls(), ...form.groups.flatMap(({ list }) => list.map(({ controls }) => controls))].flat()
    .filter(isChanged).map(control => ({ control, text: sentText(control) }))
  const reply = await send()
  if (!isUnanswered(reply)) return reply
  for (const { control, text } of sent) control.sentInVain = text
  return reply
}

/** The first try has stored a new entry after all: from now on the form changes that one. */
export function continueFrom(controls: readonly FormControl[], sent: Record<string, string>) {
  for (const control of controls) control.sentBefore = sent[control.name] ?? control.sentBefore
}
