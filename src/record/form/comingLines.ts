import { isMissing } from './detailLines.ts'
import type { OpenForm } from './openForm.ts'
import { withNumbers } from './serialNumbers.ts'
import { quietly } from '@/core/request/gwRequest.ts'
import { isLost } from '@/core/request/types.ts'
import { contentOf } from '@/fields/control.ts'
import { isEmpty, mergeField, sentText } from '@/fields/fieldType.ts'
import { isUnderWay } from '@/form/lastAct.ts'
import type { FormLine } from '@/form/lines.ts'
import { linesOf, readLines, type readRecord, type StoredDocument, type StoredLine } from '@/form/storedLines.ts'

/** Each line is a question of its own: a form that waited for more of them would show nothing for seconds. */
export const mostAtOnce = 20

/** Browsers ask a server six questions at once. One of these is left to whoever goes on in the form meanwhile. */
const few = 5

/** In milliseconds, after which a lost answer is asked for again. */
const rest = 2000

const reading = 'lines'

/** A long document as it comes, with no more of its lines than it tells itself; null for any other. */
export async function longDocument(reading: ReturnType<typeof readRecord>): Promise<StoredDocument | null> {
  const { success, data: record } = await reading
  const lines = success ? linesOf(record) : []
  return lines.length > mostAtOnce ? { record, lines } : null
}

/** Reads the lines that came with what their document tells of them, while the form is in use. A save waits for them. */
export function readComing(form: OpenForm) {
  const { entity, storedId, lines, layout } = form
  let next: ReturnType<typeof setTimeout> | undefined

  async function readAll() {
    clearTimeout(next)
    const asked = new Set<FormLine>()
    let hasLost = false
    async function readOn(): Promise<void> {
      const waiting = lines.list.filter(line => line.isComing && !asked.has(line))
      const line = waiting.find(({ isOpen }) => isOpen) ?? waiting[0]
      if (!line || form.isGone) return
      asked.add(line)
      const { lines: read, failed } = await quietly(() => readLines(lines.entity, [line.id]))
      for (const stored of withNumbers(form, layout!, read, false)) complete(line, stored)
      if (failed && isLost(failed)) {
        hasLost = true
        setTimeout(() => asked.delete(line), rest)
        return
      }
      if (failed) {
        // A colleague may have deleted it since the form opened.
        if (!await isMissing(entity, storedId, line.id)) {
          form.failure = failed
          return
        }
        lines.remove(line)
      }
      // A save that waits for them needs all the road there is.
      await Promise.all(isUnderWay({ id: storedId }) ? [readOn(), readOn()] : [readOn()])
    }
    await Promise.all(Array.from({ length: few }, readOn))
    if (!lines.list.some(({ isComing }) => isComing)) return form.askAgain
    // Whoever waits for them ends here, and is asked again once they are there.
    if (hasLost) next = setTimeout(() => form.plan(reading, 0, readAll), rest)
    return null
  }

  form.plan(reading, 0, readAll)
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

export async function hasRead(form: OpenForm, line?: string): Promise<boolean> {
  const lacks = () => form.lines.list.some(({ key, isComing }) => isComing && (line === undefined || key === line))
  if (lacks()) await form.answered(reading)
  return !lacks()
}
