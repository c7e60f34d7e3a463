import type { Draft, ProgressChoice } from './draft.ts'
import { tellAt } from '@/form/atPage.ts'
import {
  getRelateSettingByEntityName, req_GetEventScheduleAndIsMust, req_relateEntityTrackProgress,
} from '@/services/event/lookups.ts'
import type { Named } from '@/utils/choosePeople.ts'
import { readJson } from '@/utils/readJson.ts'

interface Steps { trackProgressList?: { label: string; value: string }[] }

const stepsOf = ({ trackProgressList }: Steps): Named[] => (trackProgressList ?? []).map(({ label, value }) => ({ id: value, name: label }))

export const stepsIn = (setting?: string) => stepsOf(readJson<Steps>(setting) ?? {})

type Progress = Pick<ProgressChoice, 'steps' | 'isRequired'>

async function scheduledProgress({ page }: Draft): Promise<Progress | null> {
  const { success, data, msg } = await req_GetEventScheduleAndIsMust()
  return success
    ? { steps: data.listEntries.map(({ _value, _label }) => ({ id: _value, name: _label })), isRequired: data.must }
    : tellAt(page, msg)
}

async function relationProgress({ page }: Draft, relationId: string): Promise<Progress | null> {
  const { success, data, msg } = await req_relateEntityTrackProgress(relationId)
  return success ? { steps: stepsOf(data), isRequired: data.must } : tellAt(page, msg)
}

/** Loads the steps for an item without a related record. The server has an endpoint of its own for the page for new items (`isComposed`). */
export async function loadProgress(draft: Draft, isComposed = false) {
  const progress = await (isComposed ? relationProgress(draft, '') : scheduledProgress(draft))
  const { chosen, isOfRecord } = draft.progress
  // A record was chosen meanwhile, and its own steps have come.
  if (isOfRecord) return
  // Where there are no steps, nobody can choose one.
  const isRequired = !!progress?.isRequired && progress.steps.length > 0
  draft.progress = progress ? { ...progress, isRequired, chosen, isOfRecord } : { ...draft.progress, isUnknown: true }
}

/** Back to the progress without a related record. */
export function resetProgress(draft: Draft) {
  draft.progress = { steps: [], isRequired: false, isOfRecord: false }
  return loadProgress(draft, !draft.edited)
}

export const loadRelationProgress = (draft: Draft, relationId: string) => takeProgress(draft, () => relationProgress(draft, relationId))

export const loadRecordProgress = (draft: Draft, entity: string) => takeProgress(draft, async () => {
  const { success, data, msg } = await getRelateSettingByEntityName(entity)
  if (!success) return tellAt(draft.page, msg)
  return { steps: stepsIn(data[0]?.relateEntityTrackProgressConfig), isRequired: !!data[0]?.must }
})

/** Records of some kinds have steps of their own; for all others, the usual ones stay. */
async function takeProgress(draft: Draft, load: () => Promise<Progress | null>) {
  const { related } = draft
  const progress = await load()
  if (!progress || draft.related !== related) return
  if (progress.steps.length) draft.progress = { ...progress, isOfRecord: true }
  else if (draft.progress.isOfRecord) await resetProgress(draft)
}
