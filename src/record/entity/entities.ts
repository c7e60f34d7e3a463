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

export const { known: settings, of: settingOf } = remember(entitySetting)

export { rights, rightsOn } from '@/fields/rights.ts'

/** The layouts of new records, by the entity, and behind a space the id of the layout where the user chose one. */
export const newLayouts = remember((key: string) => {
  const [entity = '', layoutId = ''] = key.split(' ')
  return req_apiLayoutMobileLayout(entity, '', layoutId)
})

/** What administrators made the forms of a layout do, by its id. */
export const layoutRules = remember(layoutId => req_layoutRules_query({ layoutId, type: '' }))

/** The layouts among which a new record's form is chosen. */
export const { of: formLayoutsOf } = remember(getMultipleLayout)

/** Documents and their detail lines. */
export const { known: modules, of: moduleOf } = remember(entityName => getParentChildModule({ entityName }))

/** The categories that an organisation made for its records. */
export const categories = remember(req_apiGridGridfilter)

/** What filters offer, and the fields that a keyword is looked for in. */
export const searches = remember(req_universalGridSearch)

/** What lists show of a record, in each of their modes. */
export const layouts = {
  cards: remember(req_apiUniversalGridColumnLayout),
  table: remember(async entity => {
    const { columns } = builtIn(entity)
    return columns ? new ResponseData<ColumnRecord[]>().setData(columns) : req_apiUniversalGridColumnFields(entity)
  }),
}

/** What a record's list of related ones shows of them. */
export const relatedColumns = remember(entity => req_apiUniversalGridColumnFields(entity, '1'))
