import { documentAt } from '../organisation/documents.ts'
import { pictureAt } from '../organisation/pictures.ts'
import { state } from '../state.ts'
import type { Field } from './model.ts'
import type { Values } from './values.ts'

/** One store has the pictures, the other all other files. Neither knows what lies in the other. */
export type Bucket = 'img' | 'file'

/** What users uploaded, by its path. */
const uploads = state(() => ({ img: new Map<string, File>(), file: new Map<string, File>() }))

const samples = { img: pictureAt, file: documentAt }

export const keepFile = (bucket: Bucket, path: string, file: File) => void uploads()[bucket].set(path, file)

/** What users uploaded, or what belongs to the sample. */
export const fileIn = (bucket: Bucket, path: string): File | string | undefined => uploads()[bucket].get(path) ?? samples[bucket](path)

export const isStored = (bucket: Bucket, path: string) => fileIn(bucket, path) !== undefined

export function fileSize(bucket: Bucket, path: string): number {
  const file = fileIn(bucket, path) ?? ''
  return typeof file === 'string' ? Buffer.byteLength(file) : file.size
}

export const avatarPath = ({ myAvatar, userName }: Values) => myAvatar || `portrait/${userName}.svg`

/** Where the stored value of a field says that files lie. */
export function filesOf({ type }: Field, value: string): { bucket: Bucket; path: string }[] {
  const filesIn = (bucket: Bucket, paths: string) => pathsIn(paths).map(path => ({ bucket, path }))
  if (type === 'docComponent') {
    const { pictures, files } = JSON.parse(value) as Record<string, { g_fieldValue: string }>
    return [...filesIn('img', pictures!.g_fieldValue), ...filesIn('file', files!.g_fieldValue)]
  }
  return type === 'picture' ? filesIn('img', value) : type === 'attachment' ? filesIn('file', value) : []
}

/** Pictures are joined by "|", other files by "|||". */
export const pathsIn = (paths = '') => paths.split('|').filter(Boolean)
