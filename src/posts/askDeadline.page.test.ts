/*
 * Freezes the clock at 10:00 and checks which end time the date picker offers for an earlier
 * deadline.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { askDeadline } from './askDeadline.ts'
import { withdrawQuestions } from '@/platform/index.ts'
import { questions } from '@/platform/questions/questions.ts'

// On a slow machine, the date picker is announced there.
document.body.innerHTML = '<div id="phone"></div>'

afterEach(() => {
  withdrawQuestions()
  vi.useRealTimers()
})

const aDayLater = '2027-02-02 10:00'

test.each([
  ['', aDayLater],
  ['2027-01-20 08:00:00', aDayLater],
  ['2027-02-01 10:00:00', aDayLater],
  ['2027-02-01 18:00:00', '2027-02-01 18:00:00'],
])('at 10:00, who had the deadline "%s" is offered %s', async (deadline, offered) => {
  // The earliest end allowed is a minute from now, so a deadline of exactly 10:00:00 is already
  // too early and a day later is offered.
  vi.setSystemTime('2027-02-01 10:00')
  void askDeadline(deadline)
  // `askDeadline` is not awaited, since nobody answers the picker here; the question is looked up
  // once pending imports are done.
  await vi.dynamicImportSettled()
  expect(questions.at(-1)?.props).toMatchObject({ value: offered })
})
