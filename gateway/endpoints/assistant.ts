/*
 * Fills in a form from free text and answers simple questions about records as a stream of events.
 * A question passes through answerTo, which first looks for a record named in it, then for an
 * entity to count, and otherwise offers example questions. The finished answer goes to inPieces,
 * which cuts it into small events. Records are reached through openEntity and visibleRecords for
 * the asking user, so answers differ with that user's rights.
 */
import { setTimeout } from 'node:timers/promises'
import { demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import { fieldsIn } from '../engine/layout.ts'
import type { Entity } from '../engine/model.ts'
import { filterTest } from '../engine/query.ts'
import { findNamed, readRecord } from '../engine/reading.ts'
import { shown } from '../engine/records.ts'
import { demandRight, fieldFinder, openEntity, visibleRecords } from '../engine/rights.ts'
import type { Values } from '../engine/values.ts'
import { entities } from '../entities/index.ts'
import type { User } from '../organisation/people.ts'

/** Plays the assistant by simple rules: it tells what stands in a text and in the records, and sees nothing in pictures. */
export const assistant: Endpoints = {
  'POST /gw/ai/aiParse': ({ body, user }) => {
    const entity = openEntity(user, demand(body, 'entityName'))
    demandRight(user, entity, 'create')
    if (!body.text) throw new Refusal('样例组织看不懂图片，请用文字描述')
    const read = readRecord(user, entity, String(body.text))
    if (!Object.keys(read.mainData).length && !read.detailData.length) throw new Refusal('没有识别到可填写的内容，请补充描述')
    return read
  },

  'POST /stream': ({ body, user }) => {
    // The whole answer is worked out before the reply exists, so a refusal is thrown before any
    // event is sent.
    const answer = answerTo(user, demand(body, 'question'))
    return new FileReply('text/event-stream', inPieces(body.picture ? `图片已收到，但样例助手还看不懂图片。\n\n${answer}` : answer))
  },
}

const pieceLength = 4

async function* inPieces(answer: string) {
  // Spreading splits by code points, so a sign made of two UTF-16 units is not torn between two
  // events.
  const signs = [...answer]
  for (let start = 0; start < signs.length; start += pieceLength) {
    const lines = signs.slice(start, start + pieceLength).join('').split('\n')
    // A line break inside a piece needs its own data line, or it would end the event's field
    // early: "a\n- b" goes out as "data: a" and "data: - b".
    yield `${lines.map(line => `data: ${line}`).join('\n')}\n\n`
    await setTimeout(25)
  }
  yield 'data: [DONE]\n\n'
}

function answerTo(user: User, question: string): string {
  const known = ['Account', 'Product'].map(name => openEntity(user, name))
  for (const entity of known) {
    const record = findNamed(user, entity, question)
    if (record) return describe(user, entity, record)
  }
  // The last two signs of a label are enough, so a label 销售订单 is also met by a question about 订单.
  const entity = [...entities().values()].find(({ label, virtual }) =>
    !virtual && (question.includes(label) || question.includes(label.slice(-2))))
  if (entity) return count(user, openEntity(user, entity.name), question)
  const examples = known.flatMap(each => visibleRecords(user, each).slice(0, 1).map(record => `- ${record[each.nameField]}的资料`))
  return ['我可以回答关于公司记录的简单问题，例如：\n', '- 本月有多少销售订单？', ...examples].join('\n')
}

function describe(user: User, entity: Entity, record: Values): string {
  const fields = fieldsIn(user, entity, entity.columns).filter(({ name }) => name !== entity.nameField && record[name])
  return [`**${record[entity.nameField]}**\n`, ...fields.map(field => `- ${field.label}：${shown(user.oid, field, record[field.name])}`)].join('\n')
}

/**
 * The first pattern that fits wins, so a question with both 今天 and 本月 is counted for today.
 */
const periods: [words: RegExp, name: string, placeholder: string][] = [
  [/今天|今日/, '今天', '$TODAY$'], [/昨天/, '昨天', '$YESTERDAY$'], [/上周/, '上周', '$LAST_WEEK$'], [/本周|这周/, '本周', '$THIS_WEEK$'],
  [/上个?月/, '上月', '$LAST_MONTH$'], [/本月|这个?月/, '本月', '$THIS_MONTH$'],
]

/** How many records there are, what they come to, and the newest of them. */
function count(user: User, entity: Entity, question: string): string {
  // Without a period in the question the name falls back to 目前 and no date filter is set.
  const [, name = '目前', period] = periods.find(([words]) => words.test(question)) ?? []
  // The period is measured on the entity's first date field, or on the creation time if it has
  // none.
  const day = [...entity.fields.values()].find(({ type }) => type === 'date')?.name ?? 'createdOn'
  const test = filterTest({ filters: period ? [{ fieldName: day, operator: '=', value: period }] : [] }, user.oid, fieldFinder(user, entity))
  const records = visibleRecords(user, entity).filter(test)
  const sums = fieldsIn(user, entity, entity.totals ?? '').map(field =>
    `，${field.label}合计 ${records.reduce((sum, record) => sum + Number(record[field.name] || 0), 0).toLocaleString('en')}`)
  // Creation times are compared as texts, newest first; toSorted leaves the filtered list as it
  // was.
  const newest = records.toSorted((a, b) => b.createdOn!.localeCompare(a.createdOn!)).slice(0, 3)
    .map(record => `- ${shown(user.oid, entity.fields.get(entity.nameField)!, record[entity.nameField])}`)
  return [`${name}有 **${records.length}** 条${entity.label}${sums.join('')}。`, ...newest.length ? ['\n最新的是：\n', ...newest] : []].join('\n')
}
