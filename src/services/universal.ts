// Other services have functions of the same names with other arguments: take them from the module that is meant.
export * from './universal/accounting.ts'
export * from './universal/approval.ts'
export * from './universal/forms.ts'
export * from './universal/lists.ts'
export * from './universal/records.ts'
export * from './universal/trade.ts'
