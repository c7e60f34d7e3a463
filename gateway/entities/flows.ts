/*
 * Lists the approval flows for orders, products, visits and documents, whose steps name an
 * approver by job title, and fills in the approval fields of sample records.
 */
import { userWithTitle } from '../organisation/people.ts'
import type { Flow } from '../engine/model.ts'
import type { Values } from '../engine/values.ts'

export const orderFlows: Flow[] = [
  {
    id: 'order',
    name: '订单审批',
    transfers: true,
    steps: [
      { name: '总经理审批', by: '总经理', choosesNext: true, mayEnd: true },
      { name: '总监审批', by: '销售总监', mayEnd: true },
    ],
  },
  {
    id: 'price',
    name: '特价审批',
    transfers: true,
    steps: [{ name: '总监审批', by: '销售总监' }, { name: '财务审批', by: '财务经理' }],
  },
]

export const productFlows: Flow[] = [{ id: 'product', name: '产品审批', steps: [{ name: '总监审批', by: '销售总监' }] }]

export const visitFlows: Flow[] = [{ id: 'visit', name: '拜访审批', steps: [{ name: '总经理审批', by: '总经理' }] }]

export const documentFlow: Flow[] = [{
  id: 'document',
  name: '单据审批',
  transfers: true,
  steps: [{ name: '店长审核', by: '店长', choosesNext: true }, { name: '总经理审批', by: '总经理' }],
}]

/** How far a sample record has come in the first step of a flow: submitted, approved or refused. */
export function submitted(oid: string, { steps: [step] }: Flow, submittedBy: string, auditState: '0' | '1' | '-1'): Values {
  // Looks at the first step alone, so a flow needs at least one. The same user is stored as
  // nextAuditers while the state is '0', and as auditedBy once it is '1' or '-1'.
  const { userId } = userWithTitle(oid, step!.by)
  return { submittedBy, auditState, [auditState === '0' ? 'nextAuditers' : 'auditedBy']: userId }
}
