import { builtIn } from './builtIn.ts'
import { ResponseData } from '@/core/request/types.ts'
import {
  entitySetting, getMultipleLayout, getParentChildModule, req_apiLayoutMobileLayout,
} from '@/services/universal/entities.ts'
import { req_layoutRules_query } from '@/services/universal/forms.ts'
import {
  type ColumnRecord, req_apiGridGridfilter, req_apiUniversalGridColumnFields, req_apiUniversalGridColumnLayout,
  req_universalGridSearch,
} from '@/services/universal/lists.ts'
import { remember } from '@/utils/remember.ts'

/** In milliseconds. Phones stay open for days, while companies change how their records are set up. */
export const fiveMinutes = 5 * 60_000

export const { known: settings, of: settingOf, lastOf: lastSettingOf } = remember(entitySetting, fiveMinutes)

export { rights, rightsOn } from '@/fields/rights.ts'

/** By the entity or, where the user chose a layout, by the entity, a space and the layout's id. */
export const newLayouts = remember((key: string) => {
  const [entity = '', layoutId = ''] = key.split(' ')
  return req_apiLayoutMobileLayout(entity, '', layoutId)
})

export const layoutRules = remember(layoutId => req_layoutRules_query({ layoutId, type: '' }))

export const { of: formLayoutsOf } = remember(getMultipleLayout, fiveMinutes)

export const { known: modules, of: moduleOf } = remember(entityName => getParentChildModule({ entityName }))

export const categories = remember(req_apiGridGridfilter)

/** The fields that filters offer, and those that a keyword is looked for in. */
export const searches = remember(req_universalGridSearch, fiveMinutes)

export const layouts = {
  cards: remember(req_apiUniversalGridColumnLayout),
  table: remember(async entity => {
    const { columns } = builtIn(entity)
    return columns ? new ResponseData<ColumnRecord[]>().setData(columns) : req_apiUniversalGridColumnFields(entity)
  }),
}

export const relatedColumns = remember(entity => req_apiUniversalGridColumnFields(entity, '1'), fiveMinutes)
