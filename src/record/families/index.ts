import { universal } from './universal.ts'
import { user } from './user.ts'

/** Records of most kinds share their pages; users among them have ways of their own. */
export const sharedFamily = (entity = '') => entity === 'User' ? user : universal
