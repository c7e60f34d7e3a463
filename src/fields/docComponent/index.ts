import type { DocumentValue } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { addressesIn, fileMark, pictureMark } from '../files.ts'
import { typed } from '../filters.ts'

/** A text with pictures, files and labels. */
export default {
  filter: typed('cl', 'longText'),
  merge({ charge_OA, report_OA, approve_OA, follow_OA }) {
    const { docComponentId = '', content = '', tags, pictures, files } = charge_OA ?? report_OA ?? approve_OA ?? follow_OA ?? {}
    const part = (addresses: string[]) => ({ g_value: addresses, g_fieldValue: [], g_valuePicture: [] })
    return {
      g_value: {
        docComponentId,
        content,
        pictures: part(addressesIn(pictures?.label ?? '', pictureMark)),
        files: part(addressesIn(files?.label ?? '', fileMark)),
        labels: { g_value: tags ? tags.split(',').map(name => ({ name, choose: true })) : [] },
      },
    }
  },
  show({ g_value }) {
    const { content, pictures, files, labels } = g_value as DocumentValue
    return {
      text: content,
      pictures: pictures.g_value,
      files: files.g_value.map(address => ({ address })),
      tags: labels.g_value.filter(({ choose }) => choose).map(({ name }) => ({ label: name })),
    }
  },
} satisfies FieldType
