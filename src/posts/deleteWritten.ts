import { quoteLiteral } from '@/core/condition.ts'
import { tellAt } from '@/form/atPage.ts'
import { type Written, writtenIds } from '@/form/entryKinds.ts'
import type { Page } from '@/platform/index.ts'
import { req_GetQueryListViews } from '@/services/event/feed.ts'
import { req_delActivityRelated } from '@/services/event/items.ts'

/** Deletes what the user wrote. What is gone already counts as deleted: an earlier answer may have got lost. */
export async function deleteWritten(entity: Written, id: string, page?: Page): Promise<true | null> {
  const { success, msg } = await req_delActivityRelated(id)
  return success || await isGone(entity, id) || tellAt(page, msg)
}

async function isGone(entity: Written, id: string): Promise<boolean> {
  const { success, data, isBlank } = await req_GetQueryListViews(`(${writtenIds[entity]}=${quoteLiteral(id)})`, ['createdOn'], undefined, entity)
  return success && !isBlank && !data.data.length
}
