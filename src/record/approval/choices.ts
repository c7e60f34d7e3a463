export const agree = 1
export const refuse = -1
export const transfer = 7

/**
 * What users decide on a record in approval, how its history tells of it, and the states that the entry there may have. All but
 * a transfer are offered for many records at once, too, where nobody is asked to whom they go (`AgencyDecision.vue`).
 */
export const choices = [
  { state: agree, name: '同意', look: 'primary', outcome: '审核通过', tone: 'good', entries: [1, 5] },
  { state: refuse, name: '拒绝', look: 'danger', outcome: '审核拒绝', tone: 'bad', entries: [-1] },
  { state: 3, name: '复议', look: 'soft', outcome: '审核复议', tone: 'bad', entries: [3] },
  { state: transfer, name: '转签', look: 'soft', outcome: '', tone: undefined, entries: [0, 7] },
] as const

export type Choice = typeof choices[number]

export const choiceOf = (state?: number) => choices.find(choice => choice.state === state)
