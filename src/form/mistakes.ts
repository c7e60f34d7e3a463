import { isThere, tellAt } from './atPage.ts'
import { mistakeIn } from './controls.ts'
import type { Form } from './form.ts'
import { rememberUser } from '@/core/session.ts'
import type { FormControl } from '@/fields/control.ts'
import { uploadingText } from '@/fields/files.ts'
import { type Page, pause } from '@/platform/index.ts'

/** With `demandsLocked`, fields outside of lines that the user only reads are demanded, too. */
export const findMistakes = (form: Form, demandsLocked = false): string[] => [
  ...mark(form.controls(), demandsLocked),
  ...form.groups.filter(({ isFixed }) => !isFixed).flatMap(({ title, list }) => list.flatMap((line, index) => {
    const name = form.groups.length > 1 ? `${title}第${index + 1}条` : `第${index + 1}条明细`
    return mark(line.controls, true).map(text => `${name}：${text}`)
  })),
]

function mark(controls: readonly FormControl[], demandsLocked: boolean): string[] {
  for (const control of controls) control.mistake = mistakeIn(control, demandsLocked)
  return controls.flatMap(({ mistake }) => mistake ?? [])
}

/**
 * Whether something can go out as it is; if not, its user knows why. Whoever has left cannot wait for their files and try again:
 * the page does that. Each upload ends, at the latest when nothing of it has arrived for a while.
 */
export async function checkAt(page: Page | undefined, findMistake: () => string | undefined): Promise<boolean> {
  const isSameUser = rememberUser()
  let mistake = findMistake()
  while (mistake?.includes(uploadingText) && !isThere(page)) {
    await pause(500)
    if (!isSameUser()) return false
    mistake = findMistake()
  }
  return !mistake || !!tellAt(page, isThere(page) ? mistake : `没有提交，${mistake}`)
}
