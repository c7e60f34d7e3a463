/*
 * Takes a sales order through its approval as clerk, manager and finance, and checks after the
 * steps what the history says and whom it waits for. Each test starts from fresh data with an
 * order that has no audit state. `submit` and `decide` send the actions, and `look` condenses the
 * flow into a few values that can be compared. The steps within a test build on each other, so
 * their order matters.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AuditFlow } from '../src/services/universal/approval.ts'
import { call, clerk, manager, signIn, startOver } from './testing.ts'

const chen = '027-100100001'
const shi = '027-100100017'

let finance: string
let entityId: string
// Starting over comes first, since the token and the order have to belong to the fresh data.
beforeEach(async () => {
  await startOver()
  finance = await signIn('13800000017')
  const { data } = await call<{ data: { id: string }[] }>('POST /gw/entity/adv-queryZn', {
    token: clerk, query: { entity: 'SalesOrder', fields: '' }, body: { type: 'AND', filters: [{ fieldName: 'auditState', operator: '=', value: '$NULL$' }] },
  })
  entityId = data.data[0]!.id
})

const submit = (token: string, flowId = 'order') =>
  call('POST /gw/auditFlow/auditFlowSubmit', { token, body: { entityId, flowId } })

/**
 * As used below, state 1 agrees, -1 returns the order to `backId`, and 7 hands the step to
 * `transferAuditors`. After 3 the clerk is asked, whose own 1 brings the order back to the
 * manager. `more` is spread last, so it replaces the blank defaults.
 */
const decide = (token: string, state: number, more: object = {}) => call('POST /gw/auditFlow/doAudit', {
  token,
  query: { entityId, state: String(state), remark: '意见' },
  body: { nextStepId: '', nextAuditers: '', transferAuditors: '', attachments: '', photos: '', end_audit: false, backId: '', ...more },
})

/**
 * `states` lists the whole history, oldest first, while `waitsFor` and `step` come from its last
 * entry alone. The history must have an entry even before anything is submitted, or `last` would
 * be undefined.
 */
const look = async () => {
  const { data } = await call<AuditFlow>('GET /gw/auditFlow/GetAuditFlowV2', { token: manager, query: { entityId } })
  const last = data.his.at(-1)!
  return {
    ...data,
    states: data.his.map(({ auditState }) => auditState).join(' '),
    waitsFor: last.nextAuditers!.map(({ userName }) => userName).join(),
    step: last.nextStepName,
  }
}

test('an order goes through approval: chosen approvers, a return, a transfer, and an early end', async () => {
  // Before it is submitted, the order shows a single entry with state 4; submitting leaves 0 in
  // its place, not after it.
  expect(await look()).toMatchObject({ states: '4', waitsFor: '', step: '' })
  expect((await submit(finance)).error_msg).toContain('负责人')
  expect((await submit(clerk)).error_code).toBe(0)
  expect((await submit(clerk)).error_msg).toContain('正在进行')
  expect(await look()).toMatchObject({
    states: '0', waitsFor: '陈思远', step: '总经理审批',
    nextStepMessage: { nextAuditers: [{ userName: '周建明' }] }, setting: { canSelectUser: true, canClose: true },
  })

  expect((await decide(finance, 1)).error_msg).toContain('等待您')
  // A refused decision leaves the step open: the manager decides again on the next line and
  // succeeds.
  expect((await decide(manager, 1, { photos: 'upload/lost.png' })).error_msg).toContain('upload/lost.png')
  expect((await decide(manager, 1, { nextAuditers: shi, photos: 'shop/1.svg' })).error_code).toBe(0)
  // The manager's step is over after one decision, so a second is turned down like that of
  // somebody whose turn has not come.
  expect((await decide(manager, 1)).error_msg).toContain('等待您')
  expect(await look()).toMatchObject({ states: '0 1', waitsFor: '施雅琴' })

  // A return adds two entries, -1 for the decision and 0 for the step that opens again: '0 1'
  // becomes '0 1 -1 0'.
  await decide(finance, -1, { backId: chen })
  expect(await look()).toMatchObject({ states: '0 1 -1 0', waitsFor: '陈思远', step: '总经理审批' })
  await decide(manager, 7, { transferAuditors: shi })
  expect(await look()).toMatchObject({ waitsFor: '施雅琴', step: '总经理审批' })
  // Agreeing with `end_audit` is recorded as 5, not 1, and nobody is asked next. That frees the
  // order for another flow, which is submitted below.
  await decide(finance, 1, { end_audit: true })
  expect(await look()).toMatchObject({ states: '0 1 -1 0 0 5', waitsFor: '', step: '' })
  expect((await submit(clerk, 'price')).error_code).toBe(0)
})

test('what was decided can be taken back until somebody acts, and an approval be cancelled by its submitter', async () => {
  await submit(clerk)
  await decide(manager, 1)
  const { his } = await look()
  const { historyId, canFreeBack, canRecovery } = his.at(-1)!
  expect([canFreeBack, canRecovery]).toEqual([true, true])
  const takeBack = (token: string) => call('POST /gw/auditFlow/recorvery', { token, body: { historyId } })
  // The clerk has to try first: once the manager has taken the decision back, there would be
  // nothing left to refuse.
  expect((await takeBack(clerk)).error_code).not.toBe(0)
  expect((await takeBack(manager)).error_code).toBe(0)
  // Taking back removes the entry and adds none, so '0 1' is '0' again. A cancelled approval, at
  // the end, keeps its history and gains a 2.
  expect(await look()).toMatchObject({ states: '0', waitsFor: '陈思远' })

  await decide(manager, 3)
  expect(await look()).toMatchObject({ states: '0 3', waitsFor: '林晓雯' })
  await decide(clerk, 1)
  expect(await look()).toMatchObject({ waitsFor: '陈思远' })
  const repeal = (token: string) => call('POST /gw/auditFlow/auditFlowRepeal', { token, body: { entityId } })
  expect((await repeal(finance)).error_msg).toContain('不能撤销')
  expect((await repeal(clerk)).error_code).toBe(0)
  expect(await look()).toMatchObject({ states: '0 3 1 2', waitsFor: '' })
})
