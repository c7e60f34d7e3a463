import { builtIn } from '../entity/builtIn.ts'
import type { OpenRecord } from '../page/openRecord.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { translate } from '@/core/translate.ts'
import { tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { closePage, onceShown } from '@/platform/index.ts'
import { type RecordChange, recordChanged } from '@/utils/changes.ts'

interface Words {
  waiting?: string
  done?: string
}

/** Changes a record on the server, and tells the user. After a success, its page closes. */
export async function submitChange(
  { entity, id, page, reload, send }: OpenRecord,
  change: () => Promise<ResponseData<unknown>>,
  { waiting, done }: Words = {},
  how: RecordChange['how'] = 'updated',
): Promise<boolean> {
  let isDone = false
  await send(async () => {
    const { success, data, msg } = await whileLoadingAt(page, waiting ?? '加载中', change)
    isDone = success
    return success ? done ?? String(data || translate('popup.succeed')) : tellAt(page, msg)
  })
  if (!isDone) {
    // A colleague may have done it before, or the answer got lost.
    onceShown(page, () => void reload())
    return false
  }
  closePage(page)
  // A customer in a pool is a record there, and one among the customers.
  const { counterpart } = builtIn(entity)
  recordChanged({ entity, id, how }, ...counterpart ? [{ entity: counterpart, how: 'updated' as const }] : [])
  return true
}
