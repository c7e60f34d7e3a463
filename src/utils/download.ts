import { setupTime } from './dates.ts'
import { fileNameOf } from './fileName.ts'
import { filePreview } from './messenger.ts'
import { appConfig } from '@/core/appConfig.ts'
import { tell } from '@/core/tell.ts'
import {
  actionSheet, can, download, drawPage, hideLoading, messengerHost, modal, pause, previewPictures, saveFile, share, toast,
  viewFile, whileLoading,
} from '@/platform/index.ts'

const failed = '失败请重新下载'

/** Downloads a file and opens it; null when that failed. An enterprise messenger shows the file itself. */
export async function Download(address: string, size: number | string = 0, host = messengerHost()): Promise<true | null> {
  if (host) return await filePreview(host, { url: address, size: Number(size) }) || null
  return openDownload(address)
}

/** The same for an address that no messenger may see, because it carries the user's token. */
export async function openDownload(address: string, name = fileNameOf(address)): Promise<true | null> {
  const file = await whileLoading('正在下载', progress =>
    download(address, appConfig.timeouts.download, percent => progress(`已下载${percent}%`)))
  if (!file) return tell(failed)
  // The server refuses with a message in place of the file.
  if (file.type.startsWith('application/json') && !name.endsWith('.json')) {
    const { error_msg } = JSON.parse(await file.text()) as { error_msg?: string }
    return tell(error_msg || failed)
  }
  await openFile(file, name)
  return true
}

async function openFile(file: Blob, name: string) {
  const view = viewFile(file, name)
  if (view === 'unknown') {
    saveFile(file, name)
    toast(`已保存到下载文件夹：${name}`)
  }
  if (view === 'blocked' && await modal({ title: '下载完成', content: name, confirmText: '打开' })) viewFile(file, name)
}

/** Shows pictures in full size; a long press offers to save one. */
export const commit_preview = (pictures: string[], current = 0) => previewPictures(pictures, current, async index => {
  if (await actionSheet(['保存图像']) === 0) await savePicture(pictures[index]!)
})

export async function savePicture(address: string) {
  const picture = await whileLoading('保存中...', () => download(address, appConfig.timeouts.download))
  if (picture) saveFile(picture, fileNameOf(address))
  toast(picture ? '保存成功' : '保存失败')
}

export async function sharePicture(address: string) {
  if (!can('share')) return toast('这里不能直接分享，请保存后发送给对方')
  const picture = await (await fetch(address)).blob()
  await share({ files: [new File([picture], fileNameOf(address), { type: picture.type })] })
}

/** Waits until what the caller has just drawn has settled. */
export async function screenshot() {
  await pause(2000)
  const picture = await drawPage().catch(() => null)
  hideLoading()
  if (picture) saveFile(picture, `${setupTime().replace(/\D/g, '')}.png`)
  toast(picture ? '保存成功' : '保存图片失败，重新再试试~')
}
