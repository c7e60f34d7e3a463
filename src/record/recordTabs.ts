import type { EntityRecordData, RelatedList } from '@/services/universal/records.ts'

/** The record itself, or a list of what is related to it. */
export type RecordTab = RelatedList

export const information: RecordTab = { menuName: 'Information', name: '基本信息', referenceFieldName: '' }

/** Tabs have no id, and may change their places. */
export const tabKey = ({ menuName, referenceFieldName }: RecordTab) => `${menuName} ${referenceFieldName}`

const withoutRelations = ['User', 'BusinessUnit']

export const tabsOf = (entity: string, data: EntityRecordData | undefined): readonly RecordTab[] =>
  [information, ...withoutRelations.includes(entity) ? [] : data?.ReadMenu ?? []]
