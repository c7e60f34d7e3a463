import type { Draft } from '../draft.ts'
import type { ItemType } from '../itemType.ts'
import { momentOf } from '@/utils/dates.ts'
import { symbols } from '@/utils/tools/texts.ts'

/** What an application asks for beside its reason. */
interface Application {
  name?: string
  /** It asks for begin and end, and for the hours of work or the city. */
  absence?: 'hours' | 'city'
  /** Whether these hours are taken off, or worked in addition. */
  sign?: '-' | '+'
  amount?: 'required' | 'optional'
  /** It asks for one. Only with "filledIn", the customer of the related record is taken over. */
  customer?: 'filledIn' | 'chosen'
  costs?: true
}

export const applications: Record<string, Application> = {
  '': {},
  1: { name: '普通申请', customer: 'chosen' },
  2: { name: '请假申请', absence: 'hours', sign: '-' },
  3: { name: '加班申请', absence: 'hours', sign: '+' },
  4: { name: '出差申请', absence: 'city', amount: 'required' },
  5: { name: '费用申请', amount: 'optional', customer: 'filledIn', costs: true },
  6: { name: '报价申请', amount: 'required', customer: 'filledIn' },
  7: { name: '合同申请', amount: 'required', customer: 'filledIn' },
}

/** The fields without which an application does not go out, as its refusal names them. Its form marks them with a star. */
export const demandsOf = ({ absence, amount }: Application): Partial<Record<keyof Draft, string>> => ({
  ...absence && { time: '起止时间', endTime: '起止时间' },
  ...absence === 'hours' && { hours: '共计工时' },
  ...amount === 'required' && { amount: '预计金额' },
  ...absence === 'city' && { city: '出差地点' },
  person: '审批人',
})

const isBlank = (value: unknown) => typeof value === 'string' ? !value.trim() : !value

const moment = (text: string) => text.slice(5, 16)

export default Object.entries(applications).map(([type, { name, absence, sign, amount: asksAmount, customer, costs: hasCosts }]): ItemType => ({
  kind: 'Approval',
  type,
  name,
  asksSuperior: true,
  takesCustomer: customer === 'filledIn',
  hasCosts,
  facts: ({ hours, city, beginTime, endTime, amount }) => [
    absence && hours ? `请假${sign ? sign + hours : ''}小时` : '',
    absence === 'city' && city ? `出差到${city}` : '',
    absence && beginTime ? `起 ${moment(beginTime)}，止 ${moment(endTime)}` : '',
    asksAmount && amount ? `${absence ? '出差费用' : '预定金额'}：￥${symbols(amount)}` : '',
  ],
  mistake(draft) {
    const lacking = Object.entries(demandsOf({ absence, amount: asksAmount })).find(([field]) => isBlank(draft[field as keyof Draft]))
    return lacking ? `${lacking[1]}不能为空` : costMistake(draft.costs)
  },
  send: ({ time, endTime, hours, city, amount }) => ({
    ...absence && { beginTime: momentOf(time), endTime: momentOf(endTime), ...absence === 'hours' ? { approvalHours: hours } : { travelCity: city } },
    ...asksAmount && { approvalAmount: amount },
  }),
}))

export function costMistake(costs: Draft['costs']): string | undefined {
  for (const { name, amount, description } of costs) {
    const missing = !name.trim() ? '费用项目' : !amount ? '金额' : !description.trim() ? '说明' : undefined
    if (missing) return `${missing}不能为空`
  }
  return undefined
}
