import { tell } from '@/core/tell.ts'
import type { ListRecord } from '@/services/advQuery.ts'
import { req_searchRecords } from '@/services/universal/lists.ts'

/** Where a picker gets the records of an entity, found by any of the shown fields. */
export const recordSource = (entity: string, showFields: string) =>
  async ({ keyword, page }: { keyword: string; page: number }): Promise<ListRecord[] | null> => {
    const { success, data, msg } = await req_searchRecords(entity, showFields, page, keyword)
    return success ? data.data : tell(msg)
  }
