/*
 * Keeps pictures as a list of files in `g_value`. The helpers for files translate between that
 * list and the stored text, each time with the mark for pictures.
 */
import type { FieldFile } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { addressesIn, filesIn, joinFiles, missingFiles, pictureMark, sentFiles, storedFiles } from '../files.ts'

export default {
  // The text "[]" means no pictures and is answered before any addresses are looked for.
  pictures: value => value === '[]' ? [] : addressesIn(value, pictureMark),
  start: () => ({ g_value: [] }),
  merge: ({ label, fieldValue, photoFileSizes }) => ({ g_value: storedFiles(pictureMark, label, fieldValue, photoFileSizes) }),
  show: ({ g_value }) => ({ pictures: (g_value as FieldFile[]).map(({ address }) => address) }),
  enter: text => ({ g_value: storedFiles(pictureMark, '', text) }),
  send: ({ g_value }) => sentFiles(g_value as FieldFile[], pictureMark),
  mistake: control => missingFiles(filesIn(control)),
  join: joinFiles(pictureMark),
} satisfies FieldType
