import { tell } from '@/core/tell.ts'
import { actionSheet, whileLoading } from '@/platform/index.ts'
import { req_GetQuickword } from '@/services/event/lookups.ts'

/** One of the phrases that the company keeps for a kind of text; null when the user took none. */
export async function askWords(kind: string): Promise<string | null> {
  const { success, data, msg } = await whileLoading('加载中', () => req_GetQuickword(kind))
  if (!success) return tell(msg)
  if (!data.length) return tell('暂无快捷短语')
  const chosen = await actionSheet(data.map(({ content }) => content), '请选择快捷短语')
  return chosen === null ? null : data[chosen]!.content
}
