/*
 * Offers templates for a record and carries out the chosen one as a payment, a contract link or a
 * printed file. getBtn lists the templates that fit the record's entity; the other requests hand
 * the chosen id to sheetOf, which checks the match again and gathers title and rows. A payment
 * leaves its title in the shared payments map, where payPage finds it by its number. A payment
 * therefore has to be generated before its page can open.
 */
import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import { fieldsIn } from '../engine/layout.ts'
import { linesOf, nameOf, shown } from '../engine/records.ts'
import { findRecord } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import { escapeMarkup } from '../markup.ts'
import { pdf } from '../organisation/documents.ts'
import { letter, workbook } from '../organisation/office.ts'
import type { User } from '../organisation/people.ts'
import { page } from '../pages.ts'
import { state } from '../state.ts'
import { drawCode } from './codes.ts'

interface Template {
  id: string
  name: string
  kind: 'pay' | 'contract' | 'excel' | 'word' | 'common'
  entity: string
}

/**
 * A template is offered only for the entity named here, and its kind decides in which group it
 * appears.
 */
const templates: Template[] = [
  { id: 'pay-1', name: '订单收款', kind: 'pay', entity: 'SalesOrder' },
  { id: 'contract-1', name: '销售合同', kind: 'contract', entity: 'SalesOrder' },
  { id: 'excel-1', name: '订单明细表', kind: 'excel', entity: 'SalesOrder' },
  { id: 'word-1', name: '发货通知', kind: 'word', entity: 'SalesOrder' },
  { id: 'common-1', name: '送货单', kind: 'common', entity: 'SalesOrder' },
  { id: 'common-2', name: '客户资料卡', kind: 'common', entity: 'Account' },
]

const officeTypes = 'application/vnd.openxmlformats-officedocument'

/** What is paid for, by the number of the payment. */
const payments = state(() => new Map<string, string>())

/** What the company's rules offer for a record: payments, contracts and prints. */
export const ruleButtons: Endpoints = {
  'POST /gw/rule/getBtn': ({ query, user }) => {
    const { entity } = findRecord(user, demand(query, 'id'))
    const offered = templates.filter(template => template.entity === entity.name)
    // Payments and contracts are listed as arrays with the id wrapped in an object, while prints
    // are objects keyed by template id.
    const rules = (kind: Template['kind']) =>
      offered.filter(template => template.kind === kind).map(({ id, name }) => ({ id: { id }, name }))
    const prints = (kind: Template['kind']) =>
      Object.fromEntries(offered.filter(template => template.kind === kind).map(({ id, name }) => [id, { name }]))
    // templateSize counts the prints over the three groups: a SalesOrder has one of each, so 3; an
    // Account has one common print, so 1. Payments and contracts are not counted.
    const printRule = { excelTemplates: prints('excel'), wordTemplates: prints('word'), commonTemplates: prints('common') }
    return {
      payRule: { createUnifiedPayRuleModels: rules('pay') },
      pdfRule: { createContractPDFRuleModels: rules('contract') },
      printRule: { ...printRule, templateSize: Object.values(printRule).flatMap(Object.keys).length },
    }
  },

  'POST /gw/pay/generateOrder': ({ query, user }) => {
    const { title } = sheetOf(user, demand(query, 'ruleId'), demand(query, 'viewEntityId'))
    const serialNo = `PAY${Date.now()}`
    // The page behind the payment gets only the number, so the title has to be kept here under it.
    payments().set(serialNo, title)
    return { formToken: crypto.randomUUID(), serialNo, payType: 'unified' }
  },

  'POST /gw/contract/generateLink': async ({ query, user, origin }) => {
    const { template } = sheetOf(user, demand(query, 'ruleId'), demand(query, 'viewEntityId'))
    // The template's name is encoded because it becomes part of a URL path. The QR code then holds
    // this same link.
    const signLink = `${origin}/bucket/file/document/${encodeURIComponent(template)}.pdf`
    const { image } = await drawCode(signLink, 'QRCode', 400)
    return { signLink, qrCode: `data:image/png;base64,${Buffer.from(await image.arrayBuffer()).toString('base64')}` }
  },

  'GET /gw/report/reportGenerate': ({ query, user }) => {
    const { kind, title, rows } = sheetOf(user, demand(query, 'templateId'), demand(query, 'viewEntityId'))
    // Only the excel kind becomes a workbook, with cells kept apart; any other kind is written as
    // a letter, with each row joined into one line.
    return kind === 'excel'
      ? new FileReply(`${officeTypes}.spreadsheetml.sheet`, workbook([[title], ...rows]))
      : new FileReply(`${officeTypes}.wordprocessingml.document`, letter([title, ...rows.map(join)]))
  },

  'GET /gw/download/htmlToPdf': ({ query, user }) => {
    const { title, rows } = sheetOf(user, demand(query, 'templateId'), demand(query, 'recordIds'))
    return new FileReply('application/pdf', pdf(title, rows.map(join)))
  },
}

/** Where a payer gets to by the code of a payment. */
export const payPage: Endpoints<Call> = {
  'GET /createUnifiedPayRule/payInterspacePage': ({ query }) => {
    const title = payments().get(demand(query, 'serialNo'))
    if (!title) throw new Refusal('付款单不存在')
    // The title contains the record's name, which users enter, so it is escaped before it goes
    // into the markup.
    return page('在线收款', `<h2>${escapeMarkup(title)}</h2><p>样例组织不会真正收款。</p>`)
  },
}

const join = (cells: string[]) => cells.join('　')

/** A record as it is printed by a template: its fields, then its lines. */
function sheetOf(user: User, templateId: string, id: string) {
  const template = templates.find(each => each.id === templateId)
  const { entity, record } = findRecord(user, id)
  // An unknown template id leaves template undefined, which equals no entity name, so it is
  // refused here together with templates of another entity.
  if (template?.entity !== entity.name) throw new Refusal(`${entity.label}没有模板 ${templateId}`)
  const columns = entity.lines ? fieldsIn(user, entityNamed(entity.lines.entity), 'productId c__shuliang c__danjia c__jine') : []
  const lines = linesOf(user.oid, entity, id)
  // Rows hold label and value pairs of the record first, then one row of column headings, then one
  // row per line in the same column order.
  return {
    kind: template.kind,
    template: template.name,
    title: `${template.name} ${nameOf(user.oid, entity, id)}`,
    rows: [
      ...fieldsIn(user, entity, entity.columns).map(field => [field.label, shown(user.oid, field, record[field.name])]),
      columns.map(({ label }) => label),
      ...lines.map(({ values }) => columns.map(field => shown(user.oid, field, values[field.name]))),
    ],
  }
}
