import { shallowReactive } from 'vue'
import type { FormLine, FormLines, FormPurpose, StoredLine } from '../family.ts'
import { linesTitle } from '../recordContent.ts'
import { formSections } from './formSections.ts'
import type { DetailLayout } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'

/** `started` hears of every line that comes, and why. */
export function createFormLines(
  layout: DetailLayout | undefined, purpose: FormPurpose, stored: readonly StoredLine[],
  started: (line: FormLine, purpose: FormPurpose) => void,
): FormLines {
  const { detailEntityName = '', detailEntityLabel = '', detailPickList = [], detailMulti = [], detailInfoAreas = [] } = layout ?? {}
  const lineLayout = { areas: detailInfoAreas.slice(0, 1), pickList: detailPickList, multi: detailMulti }
  const list = shallowReactive<FormLine[]>([])
  let lastKey = 0

  function append(id: string, why: FormPurpose, fields?: readonly EntityField[]): FormLine {
    const controls = formSections(lineLayout, why, fields).flatMap(section => section.controls)
    const line = shallowReactive({ key: String(++lastKey), id, controls, isOpen: true })
    list.push(line)
    started(line, why)
    return line
  }

  for (const { id, fields } of stored) append(purpose === 'edit' ? id : '', purpose, fields)

  return {
    entity: detailEntityName,
    title: linesTitle(detailEntityLabel),
    isDemanded: detailInfoAreas[0]?.useEmptyJudgment === 'true',
    list,
    add: () => append('', 'new'),
    remove: line => void list.splice(list.indexOf(line), 1),
  }
}
