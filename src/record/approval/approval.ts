import { computed, reactive, ref, shallowRef } from 'vue'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { actionSheet, toast, whileLoading } from '@/platform/index.ts'
import {
  type AuditDecision, type AuditFlow, type AuditHistoryEntry, type AuditState, type CurrentAudit, recorvery, req_AuditFlow,
  req_CurrentAuditFlow, req_doAudit, req_RepealAudit, req_ShowAudit, req_SubmitAudit,
} from '@/services/universal/approval.ts'
import { recordChanged } from '@/utils/changes.ts'

/** What differs between the kinds of records. */
export interface ApprovalRules {
  /** Next approvers whom the user picks stand instead of the proposed ones, or besides them. */
  chosen: 'instead' | 'besides'
  /** Where the user may pick them, every decision but a transfer waits until somebody is named. */
  picksFirst: boolean
  /** States in which everybody is offered to submit the record anew. */
  resubmits: readonly AuditState[]
}

export type Decision = Omit<AuditDecision, 'entityId' | 'nextStepId'>

/** The approval of one record, as the signed-in user sees it. */
export interface Approval {
  readonly rules: ApprovalRules
  /** Absent until it has arrived. */
  readonly flow?: AuditFlow
  /** Absent when the record was never submitted. */
  readonly current?: CurrentAudit | null
  /** What happened last. */
  readonly last?: AuditHistoryEntry
  /** The user is one of those who must decide now. */
  readonly awaitsUser: boolean
  /** What the user may do to start it, in words. */
  readonly submission?: '提交审批' | '重新提交'
  readonly isRepealable: boolean
  /** The user may decide or submit now. */
  readonly isActionable: boolean
  /** Something was done, and what came of it is not here yet. */
  readonly isOutdated: boolean
  readonly failed: boolean
  /** The server keeps it from this user. */
  readonly isRefused: boolean
  load(): Promise<void>
  // These answer null once the user knows why nothing was done.
  submit(): Promise<true | null>
  decide(decision: Decision): Promise<true | null>
  repeal(): Promise<true | null>
  takeBack(entry: AuditHistoryEntry): Promise<true | null>
}

export function createApproval(entity: string, id: string, rules: ApprovalRules): Approval {
  const flow = shallowRef<AuditFlow>()
  const current = shallowRef<CurrentAudit | null>()
  const isOutdated = ref(false)
  const failed = ref(false)
  const isRefused = ref(false)
  let lastReading = 0
  /** What the user had done in it when they did more that got no answer; until that is known, nothing else is sent. */
  let unanswered: string | undefined

  const last = computed(() => flow.value?.his.at(-1))
  const isUser = (userId: string) => userId === signedInUser()?.userId
  const isSubmitter = computed(() =>
    flow.value?.his.some(({ auditState, auditerId }) => [0, 4].includes(auditState) && isUser(auditerId)))

  const doneByUser = () => (flow.value?.his ?? []).filter(({ auditerId }) => isUser(auditerId)).map(({ historyId }) => historyId).join()

  const awaitsUser = computed(() => !!last.value?.nextAuditers?.some(({ userId }) => isUser(userId)))
  const submission = computed(() => {
    const state = last.value?.auditState
    if (state === 4 && isSubmitter.value) return '提交审批'
    return state === 2 && isSubmitter.value || rules.resubmits.includes(state!) ? '重新提交' : undefined
  })

  /** Returns why it could not be read. */
  async function read(): Promise<ResponseData | undefined> {
    const mine = ++lastReading
    const [history, present] = await Promise.all([req_AuditFlow(id), req_CurrentAuditFlow(id)])
    if (mine !== lastReading) return failure('http')
    const failures = [history, present].filter(({ success }) => !success)
    isRefused.value = failures.some(({ reason }) => reason === 'refused')
    failed.value = !!failures.length && (!flow.value || isOutdated.value)
    if (failures.length) return failures[0]
    flow.value = history.data
    // Some servers answer the state as a text.
    current.value = present.data && { ...present.data, auditState: Number(present.data.auditState) as AuditState }
    isOutdated.value = false
  }

  async function load() {
    await read()
  }

  async function act(call: () => Promise<ResponseData>, done = '成功'): Promise<true | null> {
    if (unanswered !== undefined) {
      const counts = await hasCounted()
      if (counts !== false) return counts && finish('上次的操作已经生效')
      unanswered = undefined
    }
    const before = doneByUser()
    const { success, reason, msg } = await whileLoading('正在提交', call)
    if (success) return finish(done)
    if (reason !== 'refused') {
      unanswered = before
      if (await hasCounted()) return finish(done)
    } else void load() // Somebody else was faster.
    return tell(msg)
  }

  /** Looks what became of an action without an answer; null when nobody can say now, and the user was told. */
  async function hasCounted(): Promise<boolean | null> {
    const lost = await whileLoading('正在核对', read)
    return lost ? tell(lost.msg) : doneByUser() !== unanswered
  }

  function finish(done: string): true {
    toast(done, 1200, 'success')
    unanswered = undefined
    isOutdated.value = true
    // What was asked before does not count any more.
    lastReading++
    recordChanged({ entity, id, how: 'updated' })
    return true
  }

  async function submit(): Promise<true | null> {
    const { success, data: flows, msg } = await req_ShowAudit(id)
    if (!success) return tell(msg)
    if (!flows.length) return tell('请添加审批流程')
    const index = await actionSheet(flows.map(({ flowName }) => flowName), '选择审批流程')
    return index === null ? null : act(() => req_SubmitAudit({ entityId: id, flowId: flows[index]!.flowId }))
  }

  return reactive({
    rules, flow, current, last, isOutdated, failed, isRefused, load, submit, awaitsUser, submission,
    isActionable: computed(() => !isOutdated.value && !failed.value && (awaitsUser.value || !!submission.value)),
    isRepealable: computed(() => {
      const { auditState, auditerId = '' } = last.value ?? {}
      if (auditState === undefined || [2, 4, 5].includes(auditState)) return false
      return auditState === -1 || isUser(auditerId) && (auditState !== 1 || !!current.value?.isRepeal)
    }),
    decide: (decision: Decision) => act(() =>
      req_doAudit({ ...decision, entityId: id, nextStepId: flow.value?.nextStepMessage?.nextStepId ?? '' })),
    repeal: () => act(() => req_RepealAudit(id), '已撤销'),
    takeBack: ({ historyId }: AuditHistoryEntry) => act(() => recorvery(historyId)),
  } satisfies { [Key in keyof Approval]: unknown })
}
