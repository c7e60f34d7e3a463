import { decodeText } from './tools/texts.ts'

/**
 * The name that a downloaded file gets: the one in its address (`…=12_报价.pdf`), else the address's last part. Nothing
 * in it can lead out of the folder, and a name that has nothing else is replaced.
 */
export function fileNameOf(address: string): string {
  // Files that were picked or made on the phone have their name at the end.
  const path = address.startsWith('blob:') ? address : address.split(/[?#]/)[0]!
  const named = Array.from(address.matchAll(/=\d*_([^_&#]*\.\w{1,5})/g)).at(-1)?.[1]
  return safeName(named) || safeName(path) || '下载文件'
}

function safeName(text = ''): string {
  const name = decodeText(text).split(/[/\\]/).at(-1)!.replace(/[\p{Cc}\p{Cf}]/gu, '').trim()
  return /[^.\s]/.test(name) ? name : ''
}
