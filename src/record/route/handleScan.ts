import { showRecord } from './showRecord.ts'
import { navigateTo, toast, whileLoading } from '@/platform/index.ts'
import { getParentChildModule } from '@/services/universal/entities.ts'

/** Follows the code of a record: "view:" with a record shows it, "update:" with a record and a rule changes it. */
export async function handleScan(text: string) {
  const [, viewed] = text.split('view:')
  const update = readUpdateCode(text)
  if (viewed) await showScanned(viewed)
  else if (update) navigateTo({ path: '/views/scan/index', query: update })
}

export function readUpdateCode(text: string): { recordId: string; ruleId: string } | null {
  const [, recordId = '', ruleId = ''] = text.split(':')
  return text.includes('update') ? { recordId, ruleId } : null
}

async function showScanned(id: string) {
  const { success, data, msg } = await whileLoading('加载中', () => getParentChildModule({ id }))
  if (!success) return toast(msg === 'NullPointerException' ? '数据未匹配' : msg)
  const { masterEntityName: entity = '', masterEntityLabel: name = '' } = data
  await showRecord({ entity, entityId: id, name })
}
