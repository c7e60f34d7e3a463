import { setupTime } from './dates.ts'
import { fileNameOf } from './fileName.ts'
import { filePreview } from './messenger.ts'
import { appConfig } from '@/core/appConfig.ts'
import {
  actionSheet, download, drawPage, hideLoading, messengerHost, pause, previewPictures, saveFile, toast, whileLoading,
} from '@/platform/index.ts'

/**
 * Downloads a file, telling the progress, and keeps it under the name in its address; null when that failed.
 * An enterprise messenger shows the file itself.
 */
export async function Download(address: string, size: number | string = 0, host = messengerHost()): Promise<true | null> {
  if (host) return await filePreview(host, { url: address, size: Number(size) }) || null
  const file = await fetchFile(address, '正在下载')
  if (file) saveFile(file, fileNameOf(address))
  return file && true
}

export const Downloads = Download

/** The file alone; null when there is none, which the user has been told. */
export const DownloadH5 = (address: string) => fetchFile(address, '下载中...')

async function fetchFile(address: string, notice: string): Promise<Blob | null> {
  const file = await whileLoading(notice, progress =>
    download(address, appConfig.timeouts.download, percent => progress(`已下载${percent}%`)))
  if (!file) toast('失败请重新下载')
  return file
}

/** Shows pictures in full size; a long press offers to save one. */
export const commit_preview = (pictures: string[], current = 0) => previewPictures(pictures, current, async index => {
  if (await actionSheet(['保存图像']) === 0) await savePicture(pictures[index]!)
})

async function savePicture(address: string) {
  const picture = await whileLoading('保存中...', () => download(address, appConfig.timeouts.download))
  if (picture) saveFile(picture, fileNameOf(address))
  toast(picture ? '保存成功' : '保存失败')
}

/** Saves the page as a picture, once what the caller has just drawn on it has settled. */
export async function screenshot() {
  await pause(2000)
  const picture = await drawPage().catch(() => null)
  hideLoading()
  if (picture) saveFile(picture, `${setupTime().replace(/\D/g, '')}.png`)
  toast(picture ? '保存成功' : '保存图片失败，重新再试试~')
}
