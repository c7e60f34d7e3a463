/*
 * Hands pictures to the platform for compression and gets their Base64 text, either from a data
 * URL after its first comma or by fetching them.
 */
import { compressPicture, readBase64 } from '@/platform/index.ts'

export const compressImage = (path: string, quality = 85) => compressPicture(path, quality)

/** Without a "data:" prefix. */
export async function imageToBase64(source: string): Promise<string> {
  if (!source) throw new Error('图片地址不能为空')
  if (source.startsWith('data:')) {
    const comma = source.indexOf(',')
    if (comma < 0) throw new Error('Base64 格式错误')
    return source.slice(comma + 1)
  }
  const response = await fetch(source)
  // `fetch` also resolves for a status such as 404, so that has to be caught here.
  if (response.status !== 200) throw new Error(`图片请求失败：${response.status}`)
  const bytes = await readBase64(await response.blob())
  if (!bytes) throw new Error('读取文件失败')
  return bytes
}
