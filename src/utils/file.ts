import { pickFile } from '@/platform/index.ts'

/** Of any kind, unless a MIME type is given. */
export const gainFileChanges = (type?: string) => pickFile(type)
