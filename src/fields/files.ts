import type { FieldFile, FieldValue, FormControl } from './control.ts'
import { joinLists } from '@/utils/joinLists.ts'
import { storedUrl } from '@/utils/tools/addresses.ts'

/** Pictures are joined by "|", files and all sizes by "|||". Pictures of posts are, too, which reads the same. */
export const pictureMark = '|'
export const fileMark = '|||'

const partsOf = (text: string, mark: string) => text.split(mark).filter(Boolean)

/** The addresses in a text that lists stored pictures or files. */
export const addressesIn = (text: string, mark: string) => partsOf(text, mark).map(path => storedUrl(path, mark === pictureMark))

/** Stored pictures or files: `shown` lists where they can be seen, `stored` what records keep of them. */
export function storedFiles(mark: string, shown = '', stored = '', sizes = ''): FieldFile[] {
  const paths = partsOf(stored || shown, mark)
  const sizeOf = sizes.split(fileMark)
  return addressesIn(shown || stored, mark).map((address, index) =>
    ({ address, path: paths[index] ?? '', size: sizeOf[index] }))
}

/** Pictures or files of which two people added and removed some. */
export const joinStored = (mark: string, before: string, mine: readonly FieldFile[], stored: readonly FieldFile[]) =>
  joinLists(partsOf(before, mark), mine, stored, ({ path, address }) => path || address)

/** The same for fields that hold nothing else. */
export const joinFiles = (mark: string) => ({ g_value: mine }: FormControl, { g_value: stored }: FormControl, before: string): FieldValue =>
  ({ g_value: joinStored(mark, before, mine as FieldFile[], stored as FieldFile[]) })

/** What the server gets of them. */
export const sentFiles = (files: readonly FieldFile[], mark: string) => files.map(({ path }) => path).filter(Boolean).join(mark)

/** Stored or not. */
export const filesIn = ({ g_value }: FieldValue): readonly FieldFile[] =>
  Array.isArray(g_value) ? g_value : g_value && typeof g_value === 'object' ? [...g_value.pictures, ...g_value.files] : []

/** It holds files of which nothing can be sent so far. */
export const isPending = (control: FormControl) => filesIn(control).some(({ upload }) => upload)

export const uploadingText = '请稍等,图片上传中'
/** What helps whoever still sees the file that failed. */
export const failedAdvice = '请重试或删除'

/** Nothing is saved without a picture or file that belongs to it. */
export function missingFiles(files: readonly FieldFile[]): string | undefined {
  if (files.some(({ upload }) => upload === 'running')) return uploadingText
  return files.some(({ upload }) => upload) ? `有文件没有上传成功，${failedAdvice}` : undefined
}
