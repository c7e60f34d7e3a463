/*
 * Picks `user` for that one entity, and `universal` even without an entity.
 */
import { universal } from './universal.ts'
import { user } from './user.ts'

export const sharedFamily = (entity = '') => entity === 'User' ? user : universal
