/*
 * Keeps attached files as a list in g_value: storedFiles builds it from stored or entered text,
 * and sentFiles turns it back for sending.
 */
import type { FieldFile } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { fileMark, filesIn, joinFiles, missingFiles, sentFiles, storedFiles } from '../files.ts'

export default {
  start: () => ({ g_value: [] }),
  merge: ({ label, fieldValue, attFileSizes }) => ({ g_value: storedFiles(fileMark, label, fieldValue, attFileSizes) }),
  show: ({ g_value }) => ({ files: g_value as FieldFile[] }),
  // Entered text comes without label or sizes, hence the empty label.
  enter: text => ({ g_value: storedFiles(fileMark, '', text) }),
  send: ({ g_value }) => sentFiles(g_value as FieldFile[], fileMark),
  mistake: control => missingFiles(filesIn(control)),
  join: joinFiles(fileMark),
} satisfies FieldType
