import { storedUrl } from '@/utils/tools/addresses.ts'

/** Pictures are joined by "|", files and all sizes by "|||". */
export const pictureMark = '|'
export const fileMark = '|||'

/** The addresses in a text that lists stored pictures or files. */
export const addressesIn = (text: string, mark: string) => text.split(mark).filter(Boolean).map(storedUrl)
