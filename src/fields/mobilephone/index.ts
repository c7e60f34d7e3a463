export { default } from '../phone/index.ts'
