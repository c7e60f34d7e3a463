// Other services have functions of the same names with other arguments: take them from the module that is meant.
export * from './accounting.ts'
export * from './approval.ts'
export * from './forms.ts'
export * from './lists.ts'
export * from './records.ts'
export * from './trade.ts'
