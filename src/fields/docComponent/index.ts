import type { DocumentValue } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { fileMark, missingFiles, pictureMark, sentFiles, storedFiles } from '../files.ts'
import { typed } from '../filters.ts'

/** A text with pictures, files and labels. */
export default {
  stands: 'below',
  filter: typed('cl', 'longText'),
  keyboard: 'lines',
  start: () => ({ g_value: { docComponentId: '', content: '', pictures: [], files: [], labels: [] } }),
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
  send({ g_value }) {
    const { docComponentId, content, pictures, files, labels } = g_value as DocumentValue
    return JSON.stringify({
      docComponentId,
      content,
      tags: labels.join(','),
      pictures: { g_fieldValue: sentFiles(pictures, pictureMark) },
      files: { g_fieldValue: sentFiles(files, fileMark) },
    })
  },
  /** Two records that share a document would change it for each other. */
  copy: ({ g_value }) => ({ g_value: { ...g_value as DocumentValue, docComponentId: '' } }),
  isEmpty: ({ g_value }) => !(g_value as DocumentValue).content,
  mistake({ g_value }) {
    const { pictures, files } = g_value as DocumentValue
    return missingFiles([...pictures, ...files])
  },
} satisfies FieldType
