import { computed, reactive, ref, shallowRef } from 'vue'
import { choiceOf } from './choices.ts'
import { isUnanswered, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { askAt, noticeAt, tellAt, whileLoadingAt } from '@/form/atPage.ts'
import { findOutcome } from '@/form/entryNews.ts'
import { actionSheet, type Page } from '@/platform/index.ts'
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
  /** Of the record; empty while nobody knows that. */
  readonly name: string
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
  /** Where the user acts: on the page of the record, or on one above it. */
  page?: Page
  load(): Promise<void>
  // These answer what to tell the user of a success; null once they know why nothing was done.
  submit(): Promise<string | null>
  /** Empty: the record was not what the user decides on any more; now the page shows it as it is. */
  decide(decision: Decision): Promise<string | null>
  repeal(): Promise<string | null>
  takeBack(entry: AuditHistoryEntry): Promise<string | null>
}

/** Something that users do in an approval, and how its history tells afterwards that it was done. */
interface Action {
  name: string
  call: () => Promise<ResponseData>
  done?: string
  isIn(history: readonly AuditHistoryEntry[], before: ReadonlySet<string>): boolean
}

const overtaken = '审批已有新的进展，请查看后再决定'

/** `isAsShown` tells whether the page shows the record as it is stored; if not, it does from then on. Null when nobody can say now, and the user was told. */
export function createApproval(
  entity: string, id: string, rules: ApprovalRules, isAsShown = async (): Promise<boolean | null> => true, name = () => '',
): Approval {
  const flow = shallowRef<AuditFlow>()
  const current = shallowRef<CurrentAudit | null>()
  const isOutdated = ref(false)
  const failed = ref(false)
  const isRefused = ref(false)
  const page = shallowRef<Page>()
  /** Absent after an action: what was asked before it does not count any more. */
  let newest: Promise<ResponseData | undefined> | undefined

  const last = computed(() => flow.value?.his.at(-1))
  const isUser = (userId: string) => userId === signedInUser()?.userId
  const isSubmitter = computed(() =>
    flow.value?.his.some(({ auditState, auditerId }) => [0, 4].includes(auditState!) && isUser(auditerId)))

  const awaitsUser = computed(() => !!last.value?.nextAuditers?.some(({ userId }) => isUser(userId)))
  const submission = computed(() => {
    const state = last.value?.auditState
    if (state === 4 && isSubmitter.value) return '提交审批'
    return state === 2 && isSubmitter.value || rules.resubmits.includes(state!) ? '重新提交' : undefined
  })

  /** Returns why it could not be read. A reading that was overtaken waits for the newest. */
  function read(): Promise<ResponseData | undefined> {
    const reading = ask(() => reading === newest)
    return newest = reading
  }

  async function ask(isNewest: () => boolean): Promise<ResponseData | undefined> {
    const [history, present] = await Promise.all([req_AuditFlow(id), req_CurrentAuditFlow(id)])
    if (!isNewest()) return newest ?? read()
    const failures = [history, present].filter(({ success }) => !success)
    const isUnknown = !flow.value || isOutdated.value
    isRefused.value = isUnknown && failures.some(({ reason }) => reason === 'refused')
    failed.value = isUnknown && !!failures.length
    if (failures.length) return failures[0]
    flow.value = history.data
    current.value = present.data
    isOutdated.value = false
  }

  async function load() {
    await read()
  }

  async function act({ name: action, call, done = '成功', isIn }: Action): Promise<string | null> {
    const turn = last.value?.historyId
    const before = new Set(flow.value?.his.map(({ historyId }) => historyId))
    const reply = await whileLoadingAt(page.value, '正在提交', call)
    if (reply.success) return finish(done)
    const outcome = isUnanswered(reply)
      ? await findOutcome({ page: page.value, name: action, reply }, () => req_AuditFlow(id), ({ his }) =>
        isIn(his, before) || his.at(-1)?.historyId !== turn && 'elsewhere')
      : tellAt(page.value, reply.msg)
    if (outcome === 'elsewhere') await noticeAt(page.value, overtaken)
    if (outcome) return finish(outcome === true ? done : '')
    // Somebody else may have been faster. What was written stays, also when the record is refused by now.
    isOutdated.value = isUnanswered(reply)
    void load()
    return null
  }

  function finish(done: string): string {
    isOutdated.value = true
    newest = undefined
    recordChanged({ entity, id, how: 'updated' })
    return done
  }

  async function submit(): Promise<string | null> {
    const { success, data: flows, msg } = await req_ShowAudit(id)
    if (!success) return tellAt(page.value, msg)
    if (!flows.length) return tellAt(page.value, '请添加审批流程')
    const index = await askAt(
      page.value, () => actionSheet(flows.map(({ flowName }) => flowName), '选择审批流程'), '有多个审批流程，请打开记录选择',
    )
    return index === null ? null : act({
      name: '提交', call: () => req_SubmitAudit({ entityId: id, flowId: flows[index]!.flowId }), isIn: newEntry([0]),
    })
  }

  /** Whoever decides has seen what they decide on. */
  async function decide(decision: Decision): Promise<string | null> {
    const turn = last.value?.historyId
    const [isSame, lost] = await whileLoadingAt(page.value, '正在核对', () => Promise.all([isAsShown(), read()]))
    if (isSame === null) return null
    if (lost) return tellAt(page.value, lost.msg)
    if (!isSame || last.value?.historyId !== turn) {
      await noticeAt(page.value, isSame ? overtaken : '这条记录刚被修改，请核对后再决定')
      return ''
    }
    const choice = choiceOf(decision.state)!
    return act({
      name: choice.name,
      call: () => req_doAudit({ ...decision, entityId: id, nextStepId: flow.value?.nextStepMessage?.nextStepId ?? '' }),
      isIn: newEntry(choice.entries, decision.remark),
    })
  }

  return reactive({
    rules, page, name: computed(name), flow, current, last, isOutdated, failed, isRefused, load, submit, awaitsUser, submission,
    isActionable: computed(() => !isOutdated.value && !failed.value && (awaitsUser.value || !!submission.value)),
    isRepealable: computed(() => {
      const { auditState, auditerId = '' } = last.value ?? {}
      if (auditState === undefined || [2, 4, 5].includes(auditState)) return false
      return auditState === -1 || isUser(auditerId) && (auditState !== 1 || !!current.value?.isRepeal)
    }),
    decide,
    repeal: () => act({ name: '撤销', call: () => req_RepealAudit(id), done: '已撤销', isIn: newEntry([2]) }),
    takeBack: ({ historyId }: AuditHistoryEntry) => act({
      name: '收回',
      call: () => recorvery(historyId),
      isIn: history => !history.some(entry => entry.historyId === historyId),
    }),
  } satisfies { [Key in keyof Approval]: unknown })
}

/** An entry of this user that was not there before. */
export const newEntry = (states: readonly number[], said?: string): Action['isIn'] => (history, before) =>
  history.some(({ historyId, auditerId, auditState, remark }) => !before.has(historyId) && auditerId === signedInUser()?.userId
    && states.includes(auditState!) && (said === undefined || (remark ?? '') === said))
