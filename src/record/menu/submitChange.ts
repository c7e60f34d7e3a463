import { builtIn } from '../entity/builtIn.ts'
import type { OpenRecord } from '../page/openRecord.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { translate } from '@/core/translate.ts'
import { navigateBack, rememberPage, toast, whileLoading } from '@/platform/index.ts'
import { type RecordChange, recordChanged } from '@/utils/changes.ts'

interface Words {
  waiting?: string
  done?: string
}

/** Changes a record on the server, and tells the user. After a success, its page closes. */
export async function submitChange(
  { entity, id, reload }: OpenRecord,
  send: () => Promise<ResponseData<unknown>>,
  { waiting, done }: Words = {},
  how: RecordChange['how'] = 'updated',
): Promise<boolean> {
  const isStillHere = rememberPage()
  const { success, data, msg } = await whileLoading(waiting ?? '加载中', send)
  toast(success ? done ?? String(data || translate('popup.succeed')) : msg)
  if (!success) {
    // A colleague may have done it before, or the answer got lost.
    if (isStillHere()) void reload()
    return false
  }
  if (isStillHere()) navigateBack()
  // A customer in a pool is a record there, and one among the customers.
  const { counterpart } = builtIn(entity)
  recordChanged({ entity, id, how }, ...counterpart ? [{ entity: counterpart, how: 'updated' as const }] : [])
  return true
}
