import { isMissing } from './detailLines.ts'
import type { OpenForm } from './openForm.ts'
import { withNumbers } from './serialNumbers.ts'
import { contentOf } from '@/fields/control.ts'
import { isEmpty, mergeField, sentText } from '@/fields/fieldType.ts'
import type { FormLine } from '@/form/lines.ts'
import { readLines, type StoredLine } from '@/form/storedLines.ts'

/** Each line is a question of its own: a form that waited for more of them would show nothing for seconds. */
export const mostAtOnce = 20

/** Browsers ask a server six questions at once. One of these is left to whoever goes on in the form meanwhile. */
const few = 5

const reading = 'lines'

/** Reads the lines that came with what their document tells of them, while the form is in use. A save waits for them. */
export function readComing(form: OpenForm) {
  const { entity, storedId, lines, layout } = form
  const coming = () => lines.list.filter(({ isComing }) => isComing)

  form.plan(reading, 0, async () => {
    while (coming().length) {
      const some = coming().toSorted((one, other) => Number(other.isOpen) - Number(one.isOpen)).slice(0, few)
      const { lines: read, failed } = await readLines(lines.entity, some.map(({ id }) => id))
      if (form.isGone) return undefined
      for (const [index, stored] of withNumbers(form, layout!, read, false).entries()) complete(some[index]!, stored)
      if (failed && !(failed.reason === 'refused' && await dropMissing(some))) return null
    }
    return undefined
  })

  /** Whether a colleague has deleted some of them since the form opened. */
  async function dropMissing(some: readonly FormLine[]) {
    const areGone = await Promise.all(some.map(({ id }) => isMissing(entity, storedId, id)))
    some.filter((_, index) => areGone[index]).forEach(lines.remove)
    return areGone.includes(true)
  }
}

/** Nobody has changed it so far, so nothing follows from that. */
function complete(line: FormLine, { fields }: StoredLine) {
  for (const control of line.controls) {
    const field = fields.find(({ fieldName }) => fieldName === control.name)
    if (field) Object.assign(control, contentOf(mergeField(control, field)))
    control.sentBefore = sentText(control)
    control.isUnread &&= isEmpty(control)
  }
  line.isComing = false
}

/** Whether the fields of a line are there, or those of all. What follows from a change of the form waits for the lines that it reaches. */
export async function areRead(form: OpenForm, line?: string): Promise<boolean> {
  const lacks = () => form.lines.list.some(({ key, isComing }) => isComing && (line === undefined || key === line))
  if (lacks()) await form.answered(reading)
  return !lacks()
}
