/*
 * Answers the calls about approvals: the history of a record, where it stands now, and submitting,
 * deciding, repealing and taking back. Records are fetched through findRecord with the calling
 * user before the approval engine is asked, and the engine's entries are then translated into the
 * shape the client expects, with people and file paths turned into names and full addresses. The
 * approval states and rules themselves live in the engine.
 */
import type { AuditFlow, AuditHistoryEntry, CurrentAudit, Person } from '../../src/services/universal/approval.ts'
import { type Arguments, demand, type Endpoints, Refusal, type UserCall } from '../call.ts'
import {
  type Approval, approvalOf, type AuditEntry, decide, type Decision, isApproved, mayTakeBack, proposed, recordOfEntry, repeal,
  returnTargets, stepOf, submit, takeBack,
} from '../engine/approval.ts'
import { isVoid } from '../engine/movements.ts'
import { avatarPath } from '../engine/objectStore.ts'
import { findRecord, type Found } from '../engine/rights.ts'
import { users } from '../organisation/people.ts'

export const approval: Endpoints = {
  'GET /gw/auditFlow/GetAuditFlowV2': call => historyOf(call, recordIn(call)),

  'GET /gw/auditFlow/getCurrentAuditFlow': (call): CurrentAudit | null => {
    const current = approvalOf(call.user.oid, recordIn(call))
    if (!current) return null
    const last = current.history.at(-1)!
    return {
      auditState: last.state,
      allowTransferAudit: Boolean(current.flow.transfers && last.next),
      isRepeal: isApproved(last),
      nextAuditers: people(call, last.next?.users),
    }
  },

  'GET /gw/auditFlow/GetAudits': call =>
    (recordIn(call).entity.flows ?? []).map(({ id, name }) => ({ flowId: id, flowName: name })),

  'POST /gw/auditFlow/auditFlowSubmit': ({ body, user }) =>
    submit(user, findRecord(user, demand(body, 'entityId')), demand(body, 'flowId')),

  'POST /gw/auditFlow/auditFlowRepeal': ({ body, user }) => repeal(user, findRecord(user, demand(body, 'entityId'))),

  'POST /gw/auditFlow/doAudit': call => {
    const { query, body, user } = call
    // decide returns a function that does the writing; without the last pair of brackets nothing
    // would be stored.
    decide(user, recordIn(call), decisionOf(body, demand(query, 'state'), query.remark))()
  },

  /** Decides all of the records or none. */
  'POST /gw/auditFlow/BatchAudit': ({ body, user }) => {
    const decision = decisionOf(body, demand(body, 'state'), body.remark)
    // The set drops repeated ids, so 'a,b,a' decides two records and not one of them twice.
    const records = [...new Set(demand(body, 'entityIds').split(','))].map(id => findRecord(user, id))
    const single = records.find(({ entity }) => !entity.batchApproval)
    if (single) throw new Refusal(`${single.entity.label}不能批量审批`)
    // map calls decide for the whole list before the loop runs the first write. A refusal thrown
    // on the third record therefore leaves the first two unwritten; calling write inside map would
    // break that.
    for (const write of records.map(found => decide(user, found, decision))) write()
  },

  'POST /gw/auditFlow/recorvery': ({ body, user }) => {
    const historyId = demand(body, 'historyId')
    // The client sends only the entry's id, so its record is found first and then fetched for this
    // user.
    takeBack(user, findRecord(user, recordOfEntry(historyId)), historyId)
  },
}

/**
 * The empty texts come first so that body can replace them; state and remark come last, so the
 * number and string made here win over raw values in body. A missing remark becomes an empty
 * string.
 */
const decisionOf = (body: Arguments<unknown>, code: string, remark: unknown = ''): Decision =>
  ({ attachments: '', photos: '', nextAuditers: '', ...body, state: Number(code), remark: String(remark) })

const recordIn = ({ query, user }: UserCall) => findRecord(user, demand(query, 'entityId'))

/**
 * No ids give an empty list. An id must belong to a known user, as a failed search would throw
 * when the profile is read.
 */
const people = ({ origin }: UserCall, ids: string[] = []): Person[] => ids.map(id => {
  const { userId, profile } = users().find(user => user.userId === id)!
  return { userId, userName: profile.userName!, head: `${origin}/bucket/img/${encodeURI(avatarPath(profile))}` }
})

/** A record that was never submitted waits for its owner to do so. */
function historyOf(call: UserCall, found: Found): AuditFlow {
  const { oid } = call.user
  const present = approvalOf(oid, found)
  if (!present) {
    const { owningUser = '', createdOn = '' } = found.record
    // Stands in for a history entry: 5 for a void record, 4 otherwise. The creation time is cut to
    // 16 characters.
    const entry: AuditEntry = {
      id: '', state: isVoid(found.record) ? 5 : 4, by: owningUser, on: createdOn.slice(0, 16), remark: '', attachments: '', photos: '', step: -1,
    }
    return { his: [historyEntry(call, entry)], nextStepMessage: { nextStepId: '', nextAuditers: [] }, setting: noChoice }
  }
  // The next turn comes from the newest entry. It may be missing, in which case both choices in
  // setting are false.
  const turn = present.history.at(-1)!.next
  const [step, next] = [stepOf(present, turn), proposed(oid, present)]
  return {
    his: present.history.map(entry => historyEntry(call, entry, present)),
    nextStepMessage: { nextStepId: next ? `${present.flow.id}-${next.step}` : '', nextAuditers: people(call, next?.users) },
    setting: { canSelectUser: Boolean(step?.choosesNext), canClose: Boolean(step?.mayEnd) },
  }
}

const noChoice = { canSelectUser: false, canClose: false }

/**
 * Without present, as for a record never submitted, the step name is empty and both flags are
 * false. includes compares by identity, so entry must be the very object from the history, not a
 * copy.
 */
function historyEntry(call: UserCall, entry: AuditEntry, present?: Approval): AuditHistoryEntry {
  const [auditer] = people(call, entry.by ? [entry.by] : [])
  // 'a.png|||b.png' gives two addresses; the filter removes the empty piece that splitting an
  // empty string leaves.
  const urls = (paths: string, place: string) =>
    paths.split('|||').filter(Boolean).map(path => ({ url: `${call.origin}/bucket/${place}/${path}` }))
  return {
    historyId: entry.id,
    auditState: entry.state,
    auditerId: entry.by,
    auditerName: auditer?.userName ?? '',
    head: auditer?.head ?? '',
    remark: entry.remark,
    auditOn: entry.on,
    photos: urls(entry.photos, 'img'),
    attachments: urls(entry.attachments, 'file'),
    nextAuditers: people(call, entry.next?.users),
    nextStepName: present ? stepOf(present, entry.next)?.name ?? '' : '',
    canFreeBack: Boolean(present) && returnTargets(present!).includes(entry),
    canRecovery: Boolean(present) && mayTakeBack(call.user, present!, entry),
  }
}
