/*
 * Makes a loader of record pages for one entity; a failed search tells its message and gives no
 * list.
 */
import { tell } from '@/core/tell.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { req_searchRecords } from '@/services/universal/lists.ts'

export const recordSource = (entity: string, showFields: string) =>
  async ({ keyword, page }: { keyword: string; page: number }): Promise<ListRecord[] | null> => {
    const { success, data, msg } = await req_searchRecords(entity, showFields, page, keyword)
    return success ? data.data : tell(msg)
  }
