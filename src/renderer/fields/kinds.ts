import type { DrawnLayout, EntitySource, Option } from '../drawnLayout.ts'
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
  ConfigRadio: (_, { options }) => ({ type: 'picklist', g_pickListOptions: picklist(options) }),
  ConfigReference: (_, { source }) => ({ type: 'reference', to: source?.entityname, nameField: source?.showfield, showFields: source?.fieldname }),
  ConfigPicture: ({ datasource }) =>
    ({ type: 'picture', allowPhotograph: datasource.allow_photograph, allowUpload: datasource.allow_upload }),
} satisfies Kinds

/** Years are 1 long, months 2, days 3, hours 4, minutes 5, seconds 6. */
const precisionOf = (format = '') => format.match(/yyyy|MM|dd|HH|mm|ss/g)?.length ?? 3
