import type { FieldValue, FormControl } from './control.ts'
import { joinLists } from '@/utils/joinLists.ts'

/** Names, or people and records with their ids, of which two people chose some. */
export function joinChosen(mine: FormControl, stored: FormControl, before: string): FieldValue {
  const all = joinLists(before.split(','), chosenIn(mine), chosenIn(stored), ({ value }) => value)
  return { g_value: all.map(({ name }) => name).join(','), g_fieldValue: all.map(({ value }) => value).join(',') }
}

function chosenIn({ g_value, g_fieldValue = '' }: FormControl) {
  const names = String(g_value ?? '').split(/,\s*/)
  return g_fieldValue.split(',').filter(Boolean).map((value, index) => ({ value, name: names[index] ?? '' }))
}
