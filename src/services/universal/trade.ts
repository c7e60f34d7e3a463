import { get, post } from '@/core/request/service.ts'
import { named, needed, optional } from '@/core/request/shape.ts'

/** `info`, when there is one, is shown in place of the page's own success text. */
export interface Outcome {
  info?: string
}

// Stock and statements

export const changeTableGenerate = (createdId: string, entity: string) =>
  post<Outcome>('/gw/inventory/changeTableGenerate', { createdId, entity }, {}, {})

export const toVoidComplete = (entity: 'TOVOID' | 'MODFIYSTATUS', queryEntityName: string, ids: string) =>
  post<Outcome>('/gw/inventory/changeTableGenerate', { entity, queryEntityName, ids }, {}, {})

export const inventoryAvailableNumber = (num: number | string, productId: string, warehouseId: string, entity: string) =>
  get<{ isInventoryAvailable: boolean; info?: string }>(
    '/gw/inventory/inventoryAvailableNumber', { num, productId, warehouseId, entity }, needed({ isInventoryAvailable: false }))

/** Takes the detail lines as JSON text. */
export const setInventoryCheck = (entity: string, DETAIL_DATA: string) =>
  post<{ error?: string }>('/gw/inventory/inventoryCheck', { entity, DETAIL_DATA }, {}, {})

export const accountStatementGenerate = (date: string, targetId: string, type: string) =>
  post<Outcome>('/gw/inventory/accountStatementGenerate', { type, date, targetId }, {}, {})

export const accountStatementToVoid = (queryEntityName: string, ids: string) =>
  post<Outcome>('/gw/inventory/accountStatementToVoid', { queryEntityName, ids }, {}, {})

/** `confirmMsg` is a question that the user answers before the statement is made. */
export const findContainsNoComplete = (date: string, targetId: string, type: string) =>
  get<{ confirmMsg?: string }>('/gw/inventory/accountStatement/findContainsNoComplete', { date, targetId, type }, {})

// Serial numbers, code rules and batch numbers

export const isSerial = (query: { productId: string }) => get<{ isSerial: boolean }>('/gw/serial/getIsSerial', query, { isSerial: false })

export const getSerialPageParams = (body: object) => post('/gw/serial/getSerialLookup', body)

/** `page` is the offset of the first row. */
export const getSerialNumber = (query: { serialName: string; productId: string; page: number; pageSize: number }) =>
  get<{ serialData: { serialId: string; serialName: string }[] }>('/gw/serial/getSerialDataByProductId', query, { serialData: [] })

/** `error` names the serial numbers that do not exist or left the stock already. */
export const checkSerialNumber = (
  body: { serialList: string; productId: string; entity: string; isCreate: string },
) => post<{ error?: string }>('/gw/serial/getCheckOutSerial', body, {}, {})

export const updateQRCodeRule = (query: { ruleId: string; recordId: string }) => get('/gw/QRCodeRule/update', query)

export const getQRCodeRule = (
  query: { entity: string; assignmentField: string; queryField: string; queryValue: string },
) => get<{ id: string; name: string } | undefined>('/gw/query/assignment', query, optional())

export const getProductInventory = (query: { productId: string }) =>
  get<{ success: boolean; isBatchNumber: boolean; data: { id: string } & Record<string, string> }>(
    '/gw/product/findKCMX', query, { success: false, isBatchNumber: false, data: {} })

// Batch update rules

export interface QuickButton {
  id: string
  name: string
  /** "false" when the rule runs at once; else the user says what is changed. */
  isManual: string
  isSystemRule: boolean
  destEntity: string
}

export const getQuickBtn = (query: { entityName: string }) =>
  get<QuickButton[]>('/gw/batchupdateRule/getBatchUpdateRuleButtons', query, [{ isSystemRule: false }])

/** What a manual rule may change, and the field that it starts with. */
export interface BatchUpdateFields {
  allField: BatchUpdateField[]
  relationField: string
}

export interface BatchUpdateField {
  name: string
  label: string
  type: string
  /** The ways in which it may be changed, by their codes. */
  modificationType: Record<string, string>
}

export const getExecuteBeforeData = (query: { entity: string; ruleId: string }) =>
  get<BatchUpdateFields>('/gw/batchupdateRule/getBatchUpdateRuleExecuteData', query, { allField: [{ modificationType: {} }] })

/** The records' ids are joined by ",". */
interface RuleRun {
  id: string
  entityIds: string
  isSystemRule: boolean
}

export const handleQuickBtn = (body: RuleRun) => post('/gw/batchupdateRule/batchUpdateRuleExecute', body)

/** Answers a layout cell with its options as JSON text whose quotation marks are written as "&quot;". */
export const batchUpdateRuleChangeField = (body: { entity: string; field: string; type: string }) =>
  post<string | undefined>('/gw/batchupdateRule/batchUpdateRuleGetFieldByName', body, {}, optional(''))

/** `type` is the code of the modification; `replaceContent` takes the place of `content` where a text is replaced. */
export const handleQuickBtn2 = (body: RuleRun & { field: string; type: string; content: string; replaceContent: string }) =>
  post('/gw/batchupdateRule/batchUpdateRuleIsManualExecute', body)

// Customer pools and outside push; the pools answer a text to show.

export const retweetAccount = (id: string) => post<string>('/gw/accountPool/retweetAccount', { id }, {}, '')

/** Gives the customer back to its pool. */
export const accountPool = (id: string) => post<string>('/gw/accountPool/release', { id }, {}, '')

export const pickUp = (id: string) => post<string>('/gw/accountPool/pickUp', { id }, {}, '')

export const pushData = (query: { accountIds: string }) => post('/gw/customer/pushData', {}, query)

// Rule buttons of the record pages, documents

interface Rule { id: { id: string }; name: string }

type Templates = Record<string, { name: string }>

/** What the company's rules offer for a record: payments, contracts to sign, and prints. */
export interface RuleButtons {
  payRule?: { createUnifiedPayRuleModels?: Rule[] }
  pdfRule?: { createContractPDFRuleModels?: Rule[] }
  printRule?: { templateSize?: number; excelTemplates?: Templates; wordTemplates?: Templates; commonTemplates?: Templates }
}

type RuleCall = { ruleId: string; viewEntityId: string }

const templates = named<Templates[string]>({ name: '' })

export const getRuleBtn = (query: { entityName: string; id: string }) => post<RuleButtons>('/gw/rule/getBtn', {}, query, {
  payRule: optional({ createUnifiedPayRuleModels: optional([{ id: {} }]) }),
  pdfRule: optional({ createContractPDFRuleModels: optional([{ id: {} }]) }),
  printRule: optional({ templateSize: 0, excelTemplates: templates, wordTemplates: templates, commonTemplates: templates }),
})

export const generateOrderUrl = (query: RuleCall) =>
  post<{ formToken: string; serialNo: string; payType: string }>('/gw/pay/generateOrder', {}, query, needed())

/** `qrCode` is a picture as a data address. */
export const generateContractUrl = (query: RuleCall) =>
  post<{ qrCode: string; signLink: string }>('/gw/contract/generateLink', {}, query, needed())

export const exportReport = (query: object) => post('/gw/report/reportGenerate', {}, query)

export const convertToPdf = (query: object) => get('/gw/download/htmlToPdf', query)

// Verification codes

/** Answers a text to show. */
export const sendVerificationCode = (sendTarget: string) =>
  get<string>('/gw/verificationCode/sendVerificationCode', { sendTarget }, '')

export const validateCode = (sendTarget: string, code: string) =>
  post('/gw/verificationCode/validateCode', { sendTarget, code })
