import { readDocument, type StoredLine } from '../page/storedLines.ts'
import type { OpenForm } from './openForm.ts'
import { holdSerialNumbers } from './serialNumbers.ts'
import { tell } from '@/core/tell.ts'
import { type FormControl, contentOf } from '@/fields/control.ts'
import { mergeField, sentText } from '@/fields/fieldType.ts'
import { isChanged } from '@/form/controls.ts'
import { holdsSent } from '@/form/findSaved.ts'
import { notice, whileLoading } from '@/platform/index.ts'
import type { EntityField } from '@/services/universal/records.ts'
import { req_detelt } from '@/services/universal/records.ts'

/**
 * Lines are sent whole, and most documents with them: what the user left alone takes the values that colleagues have stored
 * since, and what follows from these follows. Returns the lines that the document has by now; null when it could not be read, and the user was told.
 */
export async function catchUp(form: OpenForm): Promise<readonly string[] | null> {
  const { entity, storedId, lines, step, family } = form
  if (!storedId || step || !lines.entity) return []
  const had = lines.list.flatMap(({ id }) => id || [])
  const stored = await whileLoading('正在提交', () => readDocument(entity, storedId, lines.entity, had))
  if (stored.failed) return tell(stored.failed.msg)

  await adoptLines(form, stored.lines)
  await dropLines(form, stored.lines)
  if (family.form.sendsAll) renew(form, stored.record.entityMessage)
  for (const { key, id, controls } of lines.list) {
    const fields = stored.lines.find(line => line.id === id)?.fields
    if (fields && renew(form, fields, key) && family.lines.numbers) holdSerialNumbers(controls, fields)
  }
  await form.settle()
  return stored.lines.map(({ id }) => id)
}

/** New lines whose save got no answer may be stored: they are not made again. */
async function adoptLines({ lines, unanswered }: OpenForm, stored: readonly StoredLine[]) {
  const known = [...unanswered?.before ?? [], ...lines.list.map(({ id }) => id)]
  const unknown = stored.filter(({ id }) => !known.includes(id))
  for (const { line, values } of unanswered?.lines ?? []) {
    const [twin] = unknown.splice(unknown.findIndex(({ fields }) => holdsSent(fields, values)) >>> 0, 1)
    if (!twin) continue
    line.id = twin.id
    for (const control of line.controls) control.sentBefore = values[control.name] ?? control.sentBefore
    // The user has deleted it since.
    if (!lines.list.includes(line)) await req_detelt(lines.entity, twin.id)
  }
}

/** What a colleague deleted is gone. */
async function dropLines({ lines }: OpenForm, stored: readonly StoredLine[]) {
  const gone = lines.list.filter(({ id }) => id && !stored.some(line => line.id === id))
  const typed = gone.filter(({ controls }) => controls.some(control => !control.access && isChanged(control)))
  const names = typed.map(line => `${lines.title}${lines.list.indexOf(line) + 1}`)
  gone.forEach(lines.remove)
  if (names.length) await notice(`${names.join('、')}已被同事删除，您在其中的修改没有保存`)
}

/** True when a colleague has changed something. */
function renew(form: OpenForm, fields: readonly EntityField[], line?: string): boolean {
  const stored = new Map(fields.map(field => [field.fieldName, field]))
  const changes = form.controls(line).flatMap((control): [FormControl, FormControl][] => {
    const field = stored.get(control.name)
    if (!field || isChanged(control)) return []
    const next = mergeField(control, field)
    return sentText(next) === control.sentBefore ? [] : [[control, next]]
  })
  for (const [control, next] of changes) {
    form.change({ field: control.name, line }, contentOf(next))
    control.sentBefore = sentText(control)
  }
  return changes.length > 0
}
