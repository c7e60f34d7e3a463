import { req_EntityCheckPrivileges } from '@/services/universal/entities.ts'
import { remember } from '@/utils/remember.ts'

/** What the signed-in user may do with the records of an entity. */
export const { known: rights, of: rightsOn } = remember(req_EntityCheckPrivileges)
