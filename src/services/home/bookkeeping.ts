/*
 * Reads and changes an organisation's money records and asks the server for sums over them. Paged
 * lists go through moneyRecords with the caller's filter group; single records are found by id,
 * some through queryStored and some by a direct GET. Which fields a list of receipts or payments
 * asks for depends on two stored values, the organisation id and a map of flags, so both must be
 * in storage before the request is made. The sums post their filters as one AND group and put the
 * other arguments in the query.
 */
import { advQuery, equals, notDisabled, queryStored } from '../advQuery.ts'
import type { FieldValues } from '../types.ts'
import { req_universalEntityUpdate } from '../universal/records.ts'
import type { FilterCondition, FilterGroup } from '@/core/condition.ts'
import { get, post } from '@/core/request/service.ts'
import { storage } from '@/core/storage.ts'

/**
 * Merges a key into the StoredValues interface, so that storage.get knows its type. This exists at
 * compile time alone and stores nothing.
 */
declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Organisations whose money records carry the newer fields. */
    getOrganizationIdObj: Record<string, boolean>
  }
}

export { req_getAccountMessage as rq_account } from '../customerGrid.ts'
export { req_add as rq_expenditrue } from '../universal/records.ts'

/**
 * For fields "a,b" and newer "c", a flagged organisation gets "a,b,c"; with no map, no entry or a
 * false one the result stays "a,b". Storage is read at each call, so a change of organisation
 * counts from the next request.
 */
const withNewerFields = (fields: string, newer: string) => {
  const organization = storage.get('organizationId') ?? ''
  return storage.get('getOrganizationIdObj')?.[organization] ? `${fields},${newer}` : fields
}

/**
 * Takes entity and fields first and returns the function that takes page and group. A list bound
 * straight to a constant, such as rq_diaobojilu, has its fields fixed when the module loads; one
 * that uses withNewerFields must therefore call this inside its own function.
 */
const moneyRecords = (entity: string, fields: string) => (page: number, group: FilterGroup) =>
  advQuery({ entity, fields, page, group, isDeleted: 0 })

// Accounts

const accounts = {
  entity: 'e__yhzh',
  fields: 'c__zhanghumingcheng,c__huirujine,c__huichujine,c__shourujine,c__zhichujine,c__yhzhId,c__zhanghuyue',
  size: 100,
}

export const rq_getZhanghu = () => queryStored(accounts)

/**
 * Sends the same query as rq_getZhanghu, but by advQuery instead of queryStored; a change to
 * accounts reaches both.
 */
export const rq_getZhanghu1 = () => advQuery(accounts)

// Receipts

const receiptFields = 'c__shoukuanleixing,c__tupian,remark,orderId,returnMoneyRecordId,accountId,actualAmount,'
  + 'receivedDate,createdOn,paymentMethod,returnMoneyPhase,c__shoukuanzhanghu'

/**
 * owningUser is added here and not in receiptFields because rq_huikuanjilus shares that constant
 * and does not ask for it.
 */
export const rq_huikuanjilu = (page: number, group: FilterGroup) => {
  const fields = withNewerFields(`${receiptFields},owningUser`, 'c__wanglaidanwei,c__shijishoukuan')
  return moneyRecords('ReturnMoneyRecord', fields)(page, group)
}

export const rq_huikuanjilus = (id: string) =>
  queryStored({
    entity: 'ReturnMoneyRecord',
    fields: withNewerFields(receiptFields, 'c__shijishoukuan,c__wanglaidanwei'),
    size: 1000,
    group: { type: 'AND', filters: [equals('returnMoneyRecordId', id)] },
  })

// Payments

export const rq_huikuanjilus1 = (id: string) =>
  queryStored({
    entity: 'e__fkjl',
    fields: 'c__wanglaidanwei,c__shijifukuan',
    size: 1000,
    group: { type: 'AND', filters: [equals('c__fkjlId', id)] },
  })

const paymentFields = 'c__zhaiyao,c__tupian,c__fkjlId,c__zhichujine,c__zhichuleixing,c__fukuanqici,c__zhanghu,'
  + 'c__zhichuriqi,createdOn,c__yikaipiao,c__weikaipiao,owningUser'

export const rq_fukuanjilu = (page: number, group: FilterGroup) =>
  moneyRecords('e__fkjl', withNewerFields(paymentFields, 'c__wanglaidanwei,c__shijifukuan'))(page, group)

/**
 * Keeps a field list of its own: compared with paymentFields it has c__yongtushijineirong but
 * neither c__zhaiyao nor owningUser. The newer fields are not in it either; rq_huikuanjilus1 asks
 * for those by the same id.
 */
export const rq_fukuanjilus = (record_id: string) =>
  get('/gw/customentity/get', {
    record_id,
    entity: 'e__fkjl',
    fields: 'c__tupian,c__yongtushijineirong,c__fkjlId,c__zhichujine,c__zhichuleixing,c__fukuanqici,c__zhanghu,'
      + 'c__zhichuriqi,createdOn,c__yikaipiao,c__weikaipiao',
  })

// Transfers and counts

export const rq_diaobojilu = moneyRecords('e__zjtb', 'c__tupian,c__beizhu,c__zjtbId,createdBy,createdOn,'
  + 'c__tiaobojine,c__tiaoboriqi,c__huiruzhanghu,c__huichuzhanghu,owningUser')

/**
 * Shared by the list and the single record, so a field added here is requested by both.
 */
const countFields = 'c__tupian,c__beizhu,c__zjpdId,c__guanlianzijinzhanghu,c__shijizhanghujine,createdOn'

export const rq_zijinpd = moneyRecords('e__zjpd', `${countFields},c__pandianriqi,owningUser`)

export const rq_zijinpds = (record_id: string) =>
  get('/gw/customentity/get', { record_id, entity: 'e__zjpd', fields: countFields })

/** The profit rows of a month, "YYYY-MM". */
export const rq_qijianlr = (month: string) => queryStored({
  entity: 'e__lrb', fields: 'c__yuefen,createdOn,c__lrbId', group: { type: 'AND', filters: [equals('c__yuefen', month)] },
})

// Any money record

export const rq_single_data = (value: string, entity: string, fields: string, keyField: string) =>
  advQuery({
    entity, fields, size: 1000, isDeleted: 0, userRule: notDisabled,
    group: { type: 'AND', filters: [equals(keyField, value)] },
  })

/**
 * The id comes first here but second in req_universalEntityUpdate; both are strings, so a swap
 * would compile.
 */
export const rq_edit = (record_id: string, entity: string, record: FieldValues) =>
  req_universalEntityUpdate(entity, record_id, record)

export const incomeExpensesAdvQuery = (entity: string, fields: string, page: number, group: FilterGroup) =>
  moneyRecords(entity, fields)(page, group)

// Sums

/** The result stands under the field's name, and is absent where there was nothing to sum. */
export const req_EntityAnalysisField = (
  entityName: string, fields: string, analysisType: string, filters: FilterCondition[],
) =>
  post<Record<string, number | string>>('/gw/entity/EntityAnalysisField', { type: 'AND', filters }, {
    entityName, fields, analysisType,
  }, {})

/**
 * The named properties get special treatment in the functions below; whatever else a caller gives
 * is let in by the index signature and ends up in the query.
 */
interface ReportQuery {
  json?: FilterCondition[]
  url?: string
  field_name?: string
  [argument: string]: unknown
}

/**
 * The endpoint is fixed, so a given url is dropped. { url: "x", field_name: "f", entityName: "E" }
 * posts an AND group without filters, and entityName is all that remains in the query.
 */
export const req_getAccountData = ({ json = [], url: _url, field_name: _fieldName, ...query }: ReportQuery) =>
  post('/gw/entity/EntityAnalysisField', { type: 'AND', filters: json }, query)

export const req_PostData = ({ url, json = [], field_name: _fieldName, ...query }: ReportQuery & { url: string }) =>
  post(url, { type: 'AND', filters: json }, query)

/**
 * json is not taken out here: no filter group is posted with a GET, so it stays in the query if
 * given.
 */
export const req_getData = ({ url, field_name: _fieldName, ...query }: ReportQuery & { url: string }) => get(url, query)
