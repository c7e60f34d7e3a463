/*
 * Finds the first thing that keeps a draft from being saved and returns it as a message, or
 * undefined if there is none. General mistakes of the writing are looked up first, then
 * `draftMistake` picks one check by the kind of the draft. Missing text comes before what the kind
 * demands, and that comes before the other general mistakes. Within a check, the order of the
 * tests decides which message the user reads first.
 */
import type { Draft } from './draft.ts'
import { application, post } from './item.ts'
import { isReport } from './startDraft.ts'
import { mistakeIn } from './writing.ts'
import { translate } from '@/core/translate.ts'

const spans: readonly string[] = [application.leave, application.overtime, application.travel]
/**
 * Travel is in both lists: it needs a begin and an end as well as an amount.
 */
const estimates: readonly string[] = [application.travel, application.quotation, application.contract]

/** The first reason why a draft cannot be saved yet. */
export function draftMistake(draft: Draft): string | undefined {
  const checks = { Fresh: checkPost, Activity: checkFollowUp, Task: checkTask, Approval: checkApplication }
  const found = mistakeIn(draft)
  // Nobody waits for an upload to read that something else is missing.
  return !draft.text.trim() ? found : checks[draft.kind](draft) ?? found
}

function checkPost(draft: Draft): string | undefined {
  const { type, vote, notice, time, person } = draft
  // A report needs nothing but its reviewer, so the tests for votes and notices are skipped.
  if (isReport(draft)) return person ? undefined : translate('dynamic.Approver')
  if (type === post.vote) {
    if (vote.options.some(({ content }) => !content.trim())) return translate('dynamic.Optionalcontent')
    // Nobody could choose anything.
    if (vote.type === '1' && !/^0*[1-9]\d*$/.test(vote.limit)) return '请输入投票上限'
    if (!time) return translate('dynamic.Votingtime')
    if (!vote.voters.length) return translate('dynamic.Votingrange')
  }
  if (type === post.notice) {
    if (!notice.range.length) return translate('dynamic.Announcementscope')
    // Receivers are demanded only while the notice asks for a receipt.
    if (notice.asksReceipt && !notice.receivers.length) return translate('dynamic.Receiptscope')
  }
  return undefined
}

/**
 * Where there are no steps to choose from, a required progress does not block saving, as the user
 * could not fulfil it.
 */
const checkFollowUp = ({ progress }: Draft) =>
  progress.isRequired && progress.steps.length && !progress.chosen ? '跟进进度不能为空' : undefined

const checkTask = ({ person }: Draft) => person ? undefined : '负责人不能为空'

function checkApplication({ type, time, endTime, amount, city, person, costs }: Draft): string | undefined {
  if (spans.includes(type) && !(time && endTime)) return '起止时间不能为空'
  if (estimates.includes(type) && !amount) return '预计金额不能为空'
  if (type === application.travel && !city.trim()) return '出差地点不能为空'
  if (!person) return '审批人不能为空'
  return costMistake(costs)
}

/** Lines of costs are whole. */
export function costMistake(costs: Draft['costs']): string | undefined {
  // Stops at the first incomplete line and names its first gap: a line with a name but neither
  // amount nor description gives "金额不能为空". An empty list passes. The amount is a text, so "0"
  // counts as filled in.
  for (const { name, amount, description } of costs) {
    const missing = !name.trim() ? '费用项目' : !amount ? '金额' : !description.trim() ? '说明' : undefined
    if (missing) return `${missing}不能为空`
  }
  return undefined
}
