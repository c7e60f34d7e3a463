import { isThere, tellAt } from './atPage.ts'
import { mistakeIn } from './controls.ts'
import type { Form } from './form.ts'
import { mistakeInLine } from './lines.ts'
import { rememberUser } from '@/core/session.ts'
import type { FormControl } from '@/fields/control.ts'
import { failedAdvice, uploadingText } from '@/fields/files.ts'
import { type Page, pause, toast } from '@/platform/index.ts'

/** Nobody waits for an upload to read that something else is missing. */
export const uploadsLast = (mistakes: readonly string[]): string[] =>
  mistakes.toSorted((one, other) => Number(one.includes(uploadingText)) - Number(other.includes(uploadingText)))

/** With `demandsLocked`, fields outside of lines that the user only reads are demanded, too. */
export const findMistakes = (form: Form, demandsLocked = false): string[] => uploadsLast([
  ...mark(form.controls(), control => mistakeIn(control, demandsLocked)),
  ...form.groups.filter(({ isFixed }) => !isFixed).flatMap(({ title, list }) => list.flatMap((line, index) => {
    const name = form.groups.length > 1 ? `${title}第${index + 1}条` : `第${index + 1}条明细`
    return mark(line.controls, control => mistakeInLine(line, control)).map(text => `${name}：${text}`)
  })),
])

function mark(controls: readonly FormControl[], mistakeOf: (control: FormControl) => string | undefined): string[] {
  for (const control of controls) control.mistake = mistakeOf(control)
  return controls.flatMap(({ mistake }) => mistake ?? [])
}

/**
 * Whether something can go out as it is; if not, its user knows why. Whoever has left cannot wait for their files and try again:
 * the page does that. Each upload ends, at the latest when nothing of it has arrived for a while.
 */
export async function checkAt(page: Page | undefined, findMistake: () => string | undefined): Promise<boolean> {
  const isSameUser = rememberUser()
  let mistake = findMistake()
  let isTold = false
  while (mistake?.includes(uploadingText) && !isThere(page)) {
    // No list has it so far: whoever believes it lost types it again.
    if (!page!.opened && !isTold) {
      toast('图片上传完后会自动提交')
      isTold = true
    }
    await pause(500)
    if (!isSameUser()) return false
    mistake = findMistake()
  }
  if (!mistake) return true
  const why = page?.opened === false ? mistake.replace(failedAdvice, '请重新填写') : mistake
  return !!tellAt(page, isThere(page) ? why : `没有提交，${why}`)
}
