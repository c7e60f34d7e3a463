import type { DrawnLayout, EntitySource, Option } from '../drawnLayout.ts'
import { departments } from './departments.ts'
import { colleagues, peopleOf, recordsOf } from './records.ts'
import { subjectsOf } from './subjects.ts'
import type { FormControl } from '@/fields/control.ts'
import type { MaterialOf, MaterialType } from '@/material/index.ts'
import type { PickListOption } from '@/services/universal/entities.ts'

/** What a field of a drawn form finds around its material. */
export interface Surroundings {
  drawn: DrawnLayout
  /** Where its choices come from; else the entity that it belongs to. */
  source?: EntitySource
  /** The choices of the layout, or those of the data source. */
  options: readonly Option[]
}

type Kinds = {
  [Type in MaterialType]?: (material: MaterialOf<Type>, around: Surroundings) => Pick<FormControl, 'type'> & Partial<FormControl>
}

const picklist = (options: readonly Option[]): PickListOption[] => options.map(({ name, value }) => ({ lable: name, value }))

const chosenFrom = (source: EntitySource | undefined) => ({
  to: source?.entityname, nameField: source?.showfield, showFields: source?.fieldname, records: source && recordsOf(source),
})

/** Which field of `src/fields` each material is, and what it is given besides the usual. */
export const fieldKinds = {
  ConfigText: () => ({ type: 'text', access: 'settled' }),
  ConfigInput: () => ({ type: 'text' }),
  ConfigTextarea: () => ({ type: 'textarea' }),
  ConfigNumber: () => ({ type: 'decimal' }),
  ConfigMoney: () => ({ type: 'money' }),
  ConfigPercent: () => ({ type: 'percent' }),
  ConfigDate: ({ datasource }) => ({ type: 'datetime', length: precisionOf(datasource.valueformat) }),
  ConfigSelect: (_, { options }) => ({ type: 'picklist', g_pickListOptions: picklist(options) }),
  ConfigRadio: (_, { options }) => ({ type: 'picklist', isSpread: true, g_pickListOptions: picklist(options) }),
  ConfigMulti: (_, { options }) => ({ type: 'multi', g_pickListOptions: picklist(options) }),
  ConfigCheckbox: (_, { options }) => ({ type: 'multi', g_pickListOptions: picklist(options) }),
  ConfigTime: ({ datasource }) => ({ type: 'time', length: datasource.valueformat.includes('ss') ? 6 : 5 }),
  ConfigPeriod: () => ({ type: 'period' }),
  ConfigLocation: () => ({ type: 'location', defaultValue: '' }),
  ConfigEMail: () => ({ type: 'email' }),
  ConfigMobileNo: () => ({ type: 'mobilephone' }),
  ConfigBizEq: () => ({ type: 'text' }),
  ConfigAutoNumber: () => ({ type: 'autonumber', access: 'locked', isGenerated: true, desc: '保存后自动生成' }),
  ConfigReference: (_, { source }) => ({ type: 'reference', ...chosenFrom(source) }),
  ConfigReferenceMulti: (_, { source }) => ({ type: 'referencelist', ...chosenFrom(source) }),
  ConfigDepartment: () => ({ type: 'reference', to: 'BusinessUnit', branches: departments() }),
  ConfigEmployee(_, { source }) {
    // Without a field to show, it is no list of people, but for instance the form's own entity.
    const people = source?.showfield ? source : colleagues
    return { type: 'reference', ...chosenFrom(people), records: peopleOf(people) }
  },
  ConfigSubject: (_, { source }) => ({ type: 'reference', to: 'Subject', subjectType: source?.typename, branches: subjectsOf(source?.typename ?? '') }),
  // Kept by the names of province, city and district, unless the field refers to a record.
  ConfigArea: (_, { source }) => source?.entityname === 'Area' ? { type: 'reference', ...chosenFrom(source) } : { type: 'area' },
  ConfigSignatureHand: () => ({ type: 'signature' }),
  ConfigAttachment: () => ({ type: 'attachment' }),
  // Both are allowed until one of them is set.
  ConfigPicture({ datasource: { allow_photograph: camera, allow_upload: album } }) {
    const isFree = !camera && !album
    return { type: 'picture', allowPhotograph: camera || isFree, allowUpload: album || isFree }
  },
} satisfies Kinds

/** Years are 1 long, months 2, days 3, hours 4, minutes 5, seconds 6. */
const precisionOf = (format = '') => format.match(/yyyy|MM|dd|HH|mm|ss/g)?.length ?? 3
