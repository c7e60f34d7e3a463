import { formLayoutsOf, lastSettingOf } from '../entity/entities.ts'
import type { RecordFamily } from '../family.ts'
import { pagesOf, type RecordPages } from './pages.ts'
import { actionSheet, navigateTo, rememberPage, toast } from '@/platform/index.ts'
import type { FormLayout } from '@/services/universal/entities.ts'
import { recordVisited } from '@/utils/changes.ts'

interface RecordAddress {
  entity: string
  entityId: string
  name: string
}

const posts = ['Fresh', 'Activity', 'Approval', 'AttendanceAppeal']

export async function showRecord({ entity, entityId, name }: RecordAddress, family?: RecordFamily) {
  const isStillHere = rememberPage()
  const isPost = posts.includes(entity)
  const path = isPost ? '/views/communal/communal-content' : family?.routes.detail ?? await recordRoute(entity, 'detail')
  if (!path || !isStillHere()) return
  recordVisited(entity, entityId)
  navigateTo({ path, query: isPost ? { id: entityId, entity } : { entity, entityId, name } })
}

let lastAsked = 0

/**
 * Opens the form of a new record, which starts with `query`. Where there are several layouts, the user chooses one, unless
 * `query` names it. False when no form opened.
 */
export async function newRecord(entity: string, name: string, query: Record<string, string> = {}): Promise<boolean> {
  const [isStillHere, mine] = [rememberPage(), ++lastAsked]
  const [path, { success, data, msg }] = await Promise.all([recordRoute(entity, 'form'), formLayoutsOf(entity)])
  // Of two quick taps, only the last counts.
  if (!path || mine !== lastAsked || !isStillHere()) return false
  // The form opens all the same: the server then chooses the layout.
  if (!success) toast(msg)
  const layout_id = query.layout_id ?? await chooseLayout(data?.mLayouts ?? [])
  if (layout_id === null) return false
  navigateTo({ path, query: { entity, name, ...query, layout_id } })
  return true
}

let lastLayout = ''

async function chooseLayout(layouts: readonly FormLayout[]): Promise<string | null> {
  const choices = layouts.map(layout => ({ text: layout.name, hint: layout.id === lastLayout ? '上次选择' : undefined }))
  const index = layouts.length > 1 ? await actionSheet(choices, '选择布局') : 0
  return index === null ? null : lastLayout = layouts[index]?.id ?? ''
}

/** Null when the user was told why there is no page. */
async function recordRoute(entity: string, page: keyof RecordPages): Promise<string | null> {
  const { success, data, msg } = await lastSettingOf(entity)
  if (!success) toast(msg)
  return success ? pagesOf(entity, data)[page] : null
}
