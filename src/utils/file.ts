/*
 * Leaves the picking of a file to the platform, with an optional type.
 */
import { pickFile } from '@/platform/index.ts'

export const gainFileChanges = (type?: string) => pickFile(type)
