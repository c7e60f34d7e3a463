/*
 * Holds a whole document in `g_value`, where simpler fields have a text. `merge` builds it from
 * what the server stored, `enter` replaces its text alone, and `send` turns it into JSON. That
 * JSON is also what `join` gets back as `before`, so the two must agree on its form.
 */
import type { DocumentValue } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { fileMark, filesIn, joinStored, missingFiles, pictureMark, sentFiles, storedFiles } from '../files.ts'
import { typed } from '../filters.ts'
import { joinLists } from '@/utils/joinLists.ts'

/** What the server gets. */
interface SentDocument {
  docComponentId: string
  content: string
  /** Joined by commas. */
  tags: string
  pictures: { g_fieldValue: string }
  files: { g_fieldValue: string }
}

/** A text with pictures, files and labels. */
export default {
  stands: 'below',
  filter: typed('cl', 'longText'),
  keyboard: 'lines',
  start: () => ({ g_value: { docComponentId: '', content: '', pictures: [], files: [], labels: [] } }),
  // The document comes under one of four names, and the first that is there counts. Stored
  // pictures arrive as a list and are joined, because `storedFiles` splits a text; files are one
  // already. Without tags there must be no split, which would give one empty label.
  merge({ charge_OA, report_OA, approve_OA, follow_OA }) {
    const { docComponentId = '', content = '', tags, pictures, files } = charge_OA ?? report_OA ?? approve_OA ?? follow_OA ?? {}
    return {
      g_value: {
        docComponentId,
        content,
        pictures: storedFiles(pictureMark, pictures?.label, pictures?.fieldValue.join(pictureMark)),
        files: storedFiles(fileMark, files?.label, files?.fieldValue),
        labels: tags ? tags.split(',') : [],
      },
    }
  },
  show({ g_value }) {
    const { content, pictures, files, labels } = g_value as DocumentValue
    return { text: content, pictures: pictures.map(({ address }) => address), files, tags: labels.map(label => ({ label })) }
  },
  enter: (content, { g_value }) => ({ g_value: { ...g_value as DocumentValue, content } }),
  // Pictures and files without a path are left out; `mistake` reports those still on their way or
  // failed.
  send({ g_value }) {
    const { docComponentId, content, pictures, files, labels } = g_value as DocumentValue
    return JSON.stringify({
      docComponentId,
      content,
      tags: labels.join(','),
      pictures: { g_fieldValue: sentFiles(pictures, pictureMark) },
      files: { g_fieldValue: sentFiles(files, fileMark) },
    } satisfies SentDocument)
  },
  /** Two records that share a document would change it for each other. */
  copy: ({ g_value }) => ({ g_value: { ...g_value as DocumentValue, docComponentId: '' } }),
  // The user's text wins only if they changed it. Before "a", mine "a", stored "b" gives "b"; mine
  // "c" gives "c", whatever is stored. The id comes from the stored document.
  join({ g_value: mine }, { g_value: stored }, before) {
    const [own, theirs] = [mine, stored] as [DocumentValue, DocumentValue]
    const { content, tags, pictures, files } = JSON.parse(before) as SentDocument
    return {
      g_value: {
        ...theirs,
        content: own.content === content ? theirs.content : own.content,
        pictures: joinStored(pictureMark, pictures.g_fieldValue, own.pictures, theirs.pictures),
        files: joinStored(fileMark, files.g_fieldValue, own.files, theirs.files),
        labels: joinLists(tags.split(','), own.labels, theirs.labels),
      },
    }
  },
  // Only the text counts: pictures alone do not fill the field.
  isEmpty: ({ g_value }) => !(g_value as DocumentValue).content,
  mistake: control => missingFiles(filesIn(control)),
} satisfies FieldType
