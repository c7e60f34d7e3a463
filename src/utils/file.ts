import { pickFile } from '@/platform/index.ts'

/** Lets the user pick one document, of any kind unless a MIME type is given. */
export const gainFileChanges = (type?: string) => pickFile(type)
