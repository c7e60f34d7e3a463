export { default } from '../email/index.ts'
