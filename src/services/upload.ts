import { appConfig } from '@/core/appConfig.ts'
import { post } from '@/core/request/service.ts'
import { ResponseData } from '@/core/request/types.ts'
import { send } from '@/platform/index.ts'

// Files never pass through the gateway: it gives a permission for one file, which then goes straight to the object store.

/** The permission to store one file. */
export interface UploadParams {
  /** Where the file goes, together with `bucket`. */
  serverUrl: string
  bucket: string
  /** The path under which the file will lie, and what records keep of it. */
  urlForSave: string
  policy: string
  /** Tells uploads that run side by side apart. */
  signature: string
}

/** `isH5` is for pictures that the client drew itself. */
export const req_eventGetUploadParams = (file_name: string, file_size: number | string, _unused?: unknown, isH5 = false) => isH5
  ? post<UploadParams>('/gw/file/upload-direct', { file_name: `${Date.now()}.png`, file_size }, { isH5, is_img: true })
  : post<UploadParams>('/gw/file/upload-direct', {}, { file_name, file_size, is_img: true })

export const req_GetUploadParams = (file_name: string, file_size: number | string) =>
  post<UploadParams>('/gw/file/upload-direct', {}, { file_name, file_size, is_img: false })

/** Sends a file that lies on the phone to the object store. */
export async function uploadPictureYPY(
  address: string, path: string, urlForSave: string, policy: string, signature: string, onProgress?: (percent: number) => void,
): Promise<ResponseData<{ url: string }>> {
  const body = new FormData()
  for (const [name, value] of Object.entries({ urlForSave, policy, signature })) body.append(name, value)
  body.append('file', await fetch(path).then(file => file.blob()), urlForSave.split('/').at(-1))
  const { status = 0, data, failure } = await send({ url: address, method: 'POST', body, timeout: appConfig.timeouts.upload, onProgress })
  const result = new ResponseData<{ url: string }>()
  if (status >= 200 && status < 300) return result.setData(data as { url: string })
  return Object.assign(result.setMsg('图片上传失败'), { reason: failure === 'timeout' ? 'timeout' : failure ? 'offline' : 'http' })
}
