import type { AuditState } from '../../src/services/universal/approval.ts'
import { Refusal } from '../call.ts'
import { type User, users, userWithTitle } from '../organisation/people.ts'
import { state } from '../state.ts'
import { tell, titleOf } from './messages.ts'
import type { Flow, FlowStep } from './model.ts'
import { canBeVoid, isVoid } from './movements.ts'
import { isStored, pathsIn } from './objectStore.ts'
import type { Found } from './rights.ts'
import { stored } from './values.ts'

/** Something that happened to a record in approval, the oldest first. */
export interface AuditEntry {
  id: string
  state: AuditState
  by: string
  on: string
  remark: string
  /** Stored paths, joined by "|||"; so are the photos. */
  attachments: string
  photos: string
  /** The step in which it was done: before the first one for a submission. */
  step: number
  /** Who must act now, and in which step. Any one of them decides. Nobody when the approval has come to its end. */
  next?: Turn
}

interface Turn {
  step: number
  users: string[]
}

export interface Approval {
  flow: Flow
  submittedBy: string
  history: AuditEntry[]
  /** Where the present submission begins. */
  start: number
}

export interface Decision {
  /** 1 agree, -1 refuse, 3 reconsider, 7 transfer. */
  state: number
  remark: string
  attachments: string
  photos: string
  /** User ids, joined by ",". */
  nextAuditers: string
  transferAuditors?: string
  end_audit?: boolean
  /** A refusal returns to this user's step. */
  backId?: string
}

const approvals = state(() => new Map<string, Approval>())

/** The approval of a record; none when it was never submitted. */
export function approvalOf(oid: string, { entity, record }: Found): Approval | undefined {
  const id = record[entity.id]!
  if (!approvals().has(id) && record.submittedBy) approvals().set(id, recall(oid, { entity, record }))
  return approvals().get(id)
}

/** The story behind a sample record that is in approval from the start. */
function recall(oid: string, { entity, record }: Found): Approval {
  const { submittedBy = '', auditedBy = '', createdOn = '' } = record
  const flow = entity.flows![0]!
  const at = { on: createdOn.slice(0, 16), attachments: '', photos: '' }
  const first = approversOf(oid, flow, 0)
  const history: AuditEntry[] = [{ ...at, id: crypto.randomUUID(), state: 0, by: submittedBy, remark: '', step: -1, next: first }]
  if (auditedBy) {
    const [auditState, remark] = record.auditState === '1' ? [1, '同意'] as const : [-1, '请补充说明后重新提交'] as const
    history.push({ ...at, id: crypto.randomUUID(), state: auditState, by: auditedBy, remark, step: 0 })
  }
  return { flow, submittedBy, history, start: 0 }
}

/** Who approves a step by office. */
function approversOf(oid: string, { steps }: Flow, step: number): Turn | undefined {
  const office = steps[step]?.by
  return office ? { step, users: [userWithTitle(oid, office).userId] } : undefined
}

export const stepOf = ({ flow }: Approval, turn?: Turn): FlowStep | undefined =>
  turn && (flow.steps[turn.step] ?? { name: turn.step < 0 ? '补充说明' : '追加审批', by: '' })

/** Who is proposed when the present step is agreed to. */
export function proposed(oid: string, { flow, history }: Approval): Turn | undefined {
  const turn = history.at(-1)!.next
  return turn && approversOf(oid, flow, turn.step + 1)
}

export function submit(user: User, found: Found, flowId: string) {
  const { entity, record } = found
  const flow = entity.flows?.find(({ id }) => id === flowId)
  if (!flow) throw new Refusal(`${entity.label}没有审批流程 ${flowId}`)
  if (canBeVoid(entity) && isVoid(record)) throw new Refusal(`${entity.label}已作废，不能提交审批`)
  const before = approvalOf(user.oid, found)
  const last = before?.history.at(-1)
  if (last?.next) throw new Refusal('审批正在进行，不能重复提交')
  if (last?.state === 1) throw new Refusal('审批已通过，不能重新提交')
  if (![record.owningUser, record.createdBy, before?.submittedBy].includes(user.userId)) throw new Refusal('只有负责人和创建人可以提交审批')
  const history = before?.history ?? []
  const approval = { flow, submittedBy: user.userId, history, start: history.length }
  approvals().set(record[entity.id]!, approval)
  add(user, found, approval, { state: 0, by: user.userId, step: -1, next: approversOf(user.oid, flow, 0) })
}

/** Cancels an approval: its submitter may until it is approved, and then who approved it last. */
export function repeal(user: User, found: Found) {
  const approval = presentApproval(user, found)
  const last = approval.history.at(-1)!
  const entitled = isApproved(last) ? last.by : approval.submittedBy
  if (entitled !== user.userId || last.state === 2 || last.state === 5) throw new Refusal('您不能撤销该流程')
  add(user, found, approval, { state: 2, by: user.userId, step: -1 })
}

/** A void document takes no approval any more, whatever came of the last one. */
export const end = (user: User, found: Found, approval: Approval) =>
  add(user, found, approval, { state: 5, by: user.userId, step: -1 })

export const isApproved = ({ state: code, next }: AuditEntry) => code === 1 && !next

/** Checks a decision, and answers what writes it: so several of them can be made together or not at all. */
export function decide(user: User, found: Found, decision: Decision): () => void {
  const approval = presentApproval(user, found)
  const turn = approval.history.at(-1)!.next
  if (!turn?.users.includes(user.userId)) throw new Refusal(`${titleOf(user, found)}没有等待您审批`)
  const lost = pathsIn(decision.photos).find(path => !isStored('img', path))
    ?? pathsIn(decision.attachments).find(path => !isStored('file', path))
  if (lost) throw new Refusal(`文件尚未上传：${lost}`)
  const follow = decisions[decision.state]
  if (!follow) throw new Refusal(`不支持的审批结果 ${decision.state}`)
  const { remark, attachments, photos } = decision
  const [own, ...more] = follow({ user, approval, turn, decision })
  return () => {
    add(user, found, approval, { ...own!, by: user.userId, step: turn.step, remark, attachments, photos }, ...more)
  }
}

interface Deciding {
  user: User
  approval: Approval
  turn: Turn
  decision: Decision
}

type NewEntry = Pick<AuditEntry, 'state' | 'by' | 'step'> & Partial<AuditEntry>

/** What follows from a decision: the entry for it, and others that the system makes. */
const decisions: Record<number, (deciding: Deciding) => [Pick<AuditEntry, 'state' | 'next'>, ...NewEntry[]]> = {
  1({ user, approval, turn, decision }) {
    const step = stepOf(approval, turn)!
    if (decision.end_audit && !step.mayEnd) throw new Refusal('您不能结束该流程')
    if (decision.end_audit) return [{ state: 5 }]
    const next = proposed(user.oid, approval)
    const chosen = colleagues(user, decision.nextAuditers)
    // After the last step of a flow, an approver may still add one.
    const isFree = step.choosesNext || !next
    if (!isFree && chosen.length && chosen.join() !== next.users.join()) throw new Refusal('该流程不能自选下一步审批人')
    return [{ state: 1, next: chosen.length ? { step: turn.step + 1, users: chosen } : next }]
  },
  [-1]({ approval, decision: { backId } }) {
    if (!backId) return [{ state: -1 }]
    const target = returnTargets(approval).findLast(({ by }) => by === backId)
    if (!target) throw new Refusal('不能退回到该步骤')
    // The record goes on from there as if it were submitted to that step anew.
    return [{ state: -1 }, { state: 0, by: approval.submittedBy, step: -1, next: { step: target.step, users: [backId] } }]
  },
  3({ approval }) {
    const { by, step } = approval.history.at(-1)!
    return [{ state: 3, next: { step, users: [by] } }]
  },
  7({ user, approval, turn, decision }) {
    if (!approval.flow.transfers) throw new Refusal('该流程不能转签')
    const [transferee, ...others] = colleagues(user, decision.transferAuditors)
    if (!transferee || others.length || transferee === user.userId) throw new Refusal('请选择另一位转签人')
    return [{ state: 0, next: { step: turn.step, users: [transferee] } }]
  },
}

/** The entries whose step a refusal may return to: the present submission, and what was agreed to or handed on since. */
export const returnTargets = ({ history, start }: Approval): AuditEntry[] =>
  history.at(-1)!.next ? history.slice(start).filter(({ state: code }) => code === 0 || code === 1) : []

/** A user's own decision, as long as nobody acted after it. */
export const mayTakeBack = ({ userId }: User, { history }: Approval, entry: AuditEntry) =>
  entry === history.at(-1) && Boolean(entry.next) && entry.by === userId && entry.step >= 0

export function takeBack(user: User, found: Found, historyId: string) {
  const approval = presentApproval(user, found)
  const last = approval.history.at(-1)!
  if (last.id !== historyId || !mayTakeBack(user, approval, last)) throw new Refusal('该审批已不能收回')
  approval.history.pop()
  mark(found, approval)
}

/** The record that an entry belongs to. */
export function recordOfEntry(historyId: string): string {
  const [id] = [...approvals()].find(([, { history }]) => history.some(entry => entry.id === historyId)) ?? []
  if (!id) throw new Refusal('审批记录不存在')
  return id
}

function presentApproval(user: User, found: Found): Approval {
  const approval = approvalOf(user.oid, found)
  if (!approval) throw new Refusal(`${titleOf(user, found)}尚未提交审批`)
  return approval
}

function colleagues(user: User, ids = ''): string[] {
  return ids.split(',').filter(Boolean).map(id => {
    const found = users().find(({ userId, oid }) => userId === id && oid === user.oid)
    if (!found || found.profile.isDisabled !== '0') throw new Refusal(`用户 ${id} 不存在或已停用`)
    return id
  })
}

/** Writes what happened: what the user did, and what the system makes of it. */
function add(user: User, found: Found, approval: Approval, ...entries: [NewEntry, ...NewEntry[]]) {
  const at = { on: stored(new Date(), 5), remark: '', attachments: '', photos: '' }
  approval.history.push(...entries.map(entry => ({ ...at, id: crypto.randomUUID(), ...entry })))
  mark(found, approval)
  announce(user, found, approval, entries[0])
}

/** Whoever must act hears of it, the submitter of the outcome, and colleagues that they were mentioned. */
function announce(user: User, found: Found, { submittedBy, history }: Approval, { state: code, step, remark = '' }: NewEntry) {
  const name = user.profile.userName!
  const { next } = history.at(-1)!
  if (next) tell(user, next.users, 'Submit', found, title => `${title}等待您审批`)
  if (code === -1 && !next) tell(user, [submittedBy], 'Refuse', found, title => `${name}拒绝了${title}：${remark}`)
  else if (step >= 0) tell(user, [submittedBy], 'Audit', found, title => `${name}审批了${title}：${remark}`)
  const mentioned = users().filter(({ oid, profile }) => oid === user.oid && remark.includes(`@${profile.userName}`))
  tell(user, mentioned.map(({ userId }) => userId), 'Mention', found, title => `${name}在${title}的审批中提到了您`)
}

/** Keeps on the record how far it is, which lists and the to-do centre ask for. */
function mark({ record }: Found, { submittedBy, history }: Approval) {
  const last = history.at(-1)!
  Object.assign(record, {
    submittedBy,
    auditState: String(last.state),
    nextAuditers: last.next?.users.join(',') ?? '',
    auditedBy: [...new Set(history.filter(({ step }) => step >= 0).map(({ by }) => by))].join(','),
  })
}
