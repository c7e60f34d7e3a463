import type { Draft, ProgressChoice } from './draft.ts'
import { tell } from '@/core/tell.ts'
import {
  getRelateSettingByEntityName, req_GetEventScheduleAndIsMust, req_relateEntityTrackProgress,
} from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { readJson } from '@/utils/readJson.ts'

interface Steps { trackProgressList?: { label: string; value: string }[] }

const stepsOf = ({ trackProgressList }: Steps): Named[] => (trackProgressList ?? []).map(({ label, value }) => ({ id: value, name: label }))

/** The steps in a setting, which is JSON text and may be none. */
export const stepsIn = (setting?: string) => stepsOf(readJson<Steps>(setting) ?? {})

type Progress = Pick<ProgressChoice, 'steps' | 'isRequired'>

async function scheduledProgress(): Promise<Progress | null> {
  const { success, data, msg } = await req_GetEventScheduleAndIsMust()
  return success
    ? { steps: data.listEntries.map(({ _value, _label }) => ({ id: _value, name: _label })), isRequired: data.must }
    : tell(msg)
}

async function relationProgress(relationId: string): Promise<Progress | null> {
  const { success, data, msg } = await req_relateEntityTrackProgress(relationId)
  return success ? { steps: stepsOf(data), isRequired: data.must } : tell(msg)
}

/** How far it can have come with a customer. For what is being composed, that is the progress without a relation. */
export async function loadProgress(draft: Draft, isComposed = false) {
  const progress = await (isComposed ? relationProgress('') : scheduledProgress())
  const { chosen, isOfRecord } = draft.progress
  // Those of a record may have come first.
  if (!isOfRecord) draft.progress = progress ? { ...progress, chosen, isOfRecord } : { ...draft.progress, isUnknown: true }
}

/** Back to the progress without a related record. */
export function resetProgress(draft: Draft) {
  draft.progress = { steps: [], isRequired: false, isOfRecord: false }
  return loadProgress(draft, !draft.edited)
}

/** The same with a related record, by the kind of relation. */
export const loadRelationProgress = (draft: Draft, relationId: string) => takeProgress(draft, () => relationProgress(relationId))

/** The same with a record of an entity. */
export const loadRecordProgress = (draft: Draft, entity: string) => takeProgress(draft, async () => {
  const { success, data, msg } = await getRelateSettingByEntityName(entity)
  if (!success) return tell(msg)
  return { steps: stepsIn(data[0]?.relateEntityTrackProgressConfig), isRequired: !!data[0]?.must }
})

/** Not every kind of record has steps of its own. */
async function takeProgress(draft: Draft, load: () => Promise<Progress | null>) {
  const { related } = draft
  const progress = await load()
  if (!progress || draft.related !== related) return
  if (progress.steps.length) draft.progress = { ...progress, isOfRecord: true }
  else if (draft.progress.isOfRecord) await resetProgress(draft)
}
