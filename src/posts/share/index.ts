import type { ItemType } from '../itemType.ts'

/** A text for colleagues, and nothing more. */
export default [{ kind: 'Fresh', type: '' }, { kind: 'Fresh', type: '0', name: '分享' }] satisfies ItemType[]
