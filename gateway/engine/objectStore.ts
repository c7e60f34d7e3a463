import { documentAt } from '../organisation/documents.ts'
import { pictureAt } from '../organisation/pictures.ts'
import { state } from '../state.ts'
import type { Field } from './model.ts'
import type { Values } from './values.ts'

/** The files that users uploaded, by their path. */
export const uploads = state(() => new Map<string, File>())

export const sampleAt = (path: string) => pictureAt(path) ?? documentAt(path)

export const isStored = (path: string) => uploads().has(path) || sampleAt(path) !== undefined

export const fileSize = (path: string) => uploads().get(path)?.size ?? Buffer.byteLength(sampleAt(path) ?? '')

export const avatarPath = ({ myAvatar, userName }: Values) => myAvatar || `portrait/${userName}.svg`

/** The paths in the stored value of a field that holds files. */
export function pathsIn({ type }: Field, value: string): string[] {
  if (type === 'docComponent') {
    const { pictures, files } = JSON.parse(value) as Record<string, { g_fieldValue: string }>
    return [pictures, files].flatMap(part => split(part!.g_fieldValue))
  }
  return type === 'picture' || type === 'attachment' ? split(value) : []
}

/** Pictures are joined by "|", other files by "|||". */
const split = (paths: string) => paths.split('|').filter(Boolean)
