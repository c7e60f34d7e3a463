import { showRecord } from './showRecord.ts'
import { navigateTo, rememberPage, toast, whileLoading } from '@/platform/index.ts'
import { isUnknownRecord } from '@/services/refusals.ts'
import { getParentChildModule } from '@/services/universal/entities.ts'

/** Anybody can send an address. Only a code that this phone's camera has just read may change something without a question. */
export type CodeSource = 'camera' | 'address'

/** "view:" with a record shows it. "update:" with a record and a rule changes it. */
export async function handleScan(text: string, source: CodeSource) {
  const [, viewed] = text.split('view:')
  const update = readUpdateCode(text)
  if (viewed) await showScanned(viewed)
  else if (update) {
    if (source === 'camera') scanned = update
    navigateTo({ path: '/views/scan/index', query: { ...update } })
  }
}

export interface UpdateCode { recordId: string; ruleId: string }

/** The code that was read last, until its page asks for it. */
let scanned: UpdateCode | undefined

export function wasScanned({ recordId, ruleId }: UpdateCode): boolean {
  const last = scanned
  scanned = undefined
  return last?.recordId === recordId && last.ruleId === ruleId
}

export function readUpdateCode(text: string): UpdateCode | null {
  const [, recordId = '', ruleId = ''] = text.split(':')
  return text.includes('update') ? { recordId, ruleId } : null
}

async function showScanned(id: string) {
  const isStillHere = rememberPage()
  const { success, data, msg } = await whileLoading('加载中', () => getParentChildModule({ id }))
  const { masterEntityName: entity, masterEntityLabel: name = '' } = success ? data : {}
  if (!entity) return toast(success || isUnknownRecord(msg) ? '数据未匹配' : msg)
  if (isStillHere()) await showRecord({ entity, entityId: id, name })
}
