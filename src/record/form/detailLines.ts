/*
 * Builds the detail lines of a form from the layout and the stored document, and deletes stored
 * lines on the server. The controls of new and stored lines come from the same section builder,
 * while `createLines` keeps the list itself. Deletion reads the document again when the server
 * reports a failure, to learn whether the line is gone anyway.
 */
import { linesTitle } from '../page/recordContent.ts'
import { linesOf, readRecord, type StoredLine } from '@/form/storedLines.ts'
import { formSections } from './formSections.ts'
import type { FormPurpose, OpenForm } from './openForm.ts'
import { communalModalBox } from '@/core/globalData.ts'
import type { FormControl } from '@/fields/control.ts'
import type { Form } from '@/form/form.ts'
import { createLines, type FormLine, type LineGroup } from '@/form/lines.ts'
import { keepPage, toast, whileLoading } from '@/platform/index.ts'
import type { DetailLayout } from '@/services/universal/entities.ts'
import { req_detelt } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

export interface DetailLines extends LineGroup {
  /** Empty when records of this kind have no lines. */
  readonly entity: string
  /**
   * `hasLines` refuses to save a form without lines when this is set.
   */
  readonly isDemanded: boolean
}

/**
 * `isFixed`, `started` and `mayDelete` go on to `createLines` as they are; the others decide here
 * which controls and ids the lines get.
 */
interface DetailWays {
  purpose: FormPurpose
  stored: readonly StoredLine[]
  isFixed: boolean
  isSent(control: FormControl): boolean
  keepsSystem: boolean
  started(line: FormLine, isCopy: boolean): void
  mayDelete(line: FormLine): Promise<boolean>
}

/**
 * Only an edit keeps the ids of stored lines. For any other purpose they become '', which marks a
 * line that the server does not have yet.
 */
export function createDetailLines(form: Form, layout: () => DetailLayout | undefined, { purpose, stored, isSent, keepsSystem, ...ways }: DetailWays): DetailLines {
  const { detailEntityName = '', detailEntityLabel = '', detailInfoAreas: [area] = [] } = layout() ?? {}

  // Asks for the layout on each call, so a line that is added later follows the layout of that
  // moment. Only the first area counts.
  function controlsOf(why: FormPurpose, fields?: StoredLine['fields']) {
    const { detailPickList: pickList = [], detailMulti: multi = [], detailInfoAreas = [] } = layout() ?? {}
    return formSections({ areas: detailInfoAreas.slice(0, 1), pickList, multi }, why, fields, { isSent, keepsSystem })
      .flatMap(section => section.controls)
  }

  return {
    entity: detailEntityName,
    isDemanded: area?.useEmptyJudgment === 'true',
    ...createLines(form, {
      ...ways,
      title: linesTitle(detailEntityLabel),
      newControls: () => controlsOf('new'),
      stored: stored.map(({ id, fields }) => ({ id: purpose === 'edit' ? id : '', controls: controlsOf(purpose, fields) })),
    }),
  }
}

/** A stored line is deleted at once, whether the form is saved later or not. */
export async function deleteLine({ page, entity, storedId, lines, layout, step, family }: OpenForm, line: FormLine): Promise<boolean> {
  const asks = layout?.hasDetail?.detailInfoAreas?.[0]?.useDeleteTips === 'true' || step || !family.lines.switches
  if (asks && !await communalModalBox({ title: '提示', content: '确定删除吗？' })) return false
  // Without an id there is nothing on the server to delete.
  if (!line.id) return true
  const { success, code, msg } = await whileLoading('正在删除', () => keepPage(page!, req_detelt(lines.entity, line.id)))
  // A failure with a code is looked up in the stored document; one without a code counts as not
  // deleted, and the line stays.
  const isGone = success || code !== undefined && await isMissing(entity, storedId, line.id)
  if (isGone) recordChanged({ entity, id: storedId, how: 'updated' })
  else toast(msg)
  return isGone
}

/** A colleague may have deleted it before, or the answer to an earlier try got lost. */
export async function isMissing(entity: string, id: string, line: string): Promise<boolean> {
  // A document that cannot be read gives false, so a failed read never passes for a missing line.
  const { success, data } = await readRecord(entity, id)
  return success && !linesOf(data).some(stored => stored.id === line)
}
