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
  mistake({ time, endTime, amount, city, person, costs }) {
    if (absence && !(time && endTime)) return '起止时间不能为空'
    if (asksAmount === 'required' && !amount) return '预计金额不能为空'
    if (absence === 'city' && !city.trim()) return '出差地点不能为空'
    return person ? costMistake(costs) : '审批人不能为空'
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
