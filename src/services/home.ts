export * from './home/bookkeeping.ts'
export * from './home/lookups.ts'
export * from './home/workbench.ts'
export { req_eventGetUploadParams } from './upload.ts'
