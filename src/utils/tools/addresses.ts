import { appConfig } from '@/core/appConfig.ts'
import { isVisit, presentCredentials } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { wholeLetters } from '@/core/wholeLetters.ts'

let filesOfVisit = ''

/** Only signed-in users know where their organisation keeps its pictures and files: visitors are told. */
export const findFilesIn = (folder: string) => void (filesOfVisit = folder)

const folders = (): { imgBucketDomain?: string; fileBucketDomain?: string } =>
  isVisit() ? { imgBucketDomain: filesOfVisit, fileBucketDomain: filesOfVisit } : storage.get('userinfo') ?? {}

export const imgUrl = (path: string) => withPrefix(path, folders().imgBucketDomain)

export const attUrl = (path: string) => withPrefix(path, folders().fileBucketDomain)

/** The address of a picture or file of a record, which may name it whole. */
export const storedUrl = (path: string, isPicture: boolean) =>
  /^(https?:)?\/\//.test(path) ? path : (isPicture ? imgUrl : attUrl)(path)

const withPrefix = (path: string, prefix = '') => path && path.includes(prefix) ? path : prefix + path

export function userPhoto(userId: string): string {
  const { address, token } = presentCredentials()
  return `${address}/appLogin/getUserPhoto?${new URLSearchParams({ loginToken: token, userId })}`
}

export const get_qrcode = (text: string) => codeAddress('qrcode', text)

/** It can hold digits and Latin letters only. */
export const get_barcode = (text: string) => codeAddress('barcode', text)

// An apostrophe would end the address where a style quotes it.
const codeAddress = (kind: 'qrcode' | 'barcode', text: string) =>
  `${appConfig.codeService}/${kind}/gen?t=${encodeURIComponent(wholeLetters(text)).replaceAll("'", '%27')}&w=150`
