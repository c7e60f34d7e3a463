// For whoever draws layouts; no page of the client does.
export * from './bizRules.ts'
export * from './charts.ts'
export * from './children.ts'
export * from './expressions.ts'
export * from './form.ts'
export { addLayoutItem, getClassname, getValue, setValue } from './values.ts'
