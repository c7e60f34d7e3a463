import { appConfig } from '@/core/appConfig.ts'
import { post } from '@/core/request/service.ts'
import { needed } from '@/core/request/shape.ts'
import { failure, type FailureReason, ResponseData } from '@/core/request/types.ts'
import { rememberUser } from '@/core/session.ts'
import { compressPicture, isOnline, type PickedFile, releaseFile, send, toast } from '@/platform/index.ts'
import { fileNameOf } from '@/utils/fileName.ts'

// Files never pass through the gateway: it permits one file, which then goes straight to the object store.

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

/** What the object store answers. */
export interface StoreReply {
  code: number
  /** The file's address below the store's public host. */
  url: string
}

export type StoredFile = UploadParams & StoreReply

type LocalFile = Pick<PickedFile, 'name' | 'path' | 'size'>

interface UploadOptions {
  isImage?: boolean
  /** Its user can do nothing else until it is stored: it waits for no others. */
  isUrgent?: boolean
  onProgress?: (percent: number) => void
}

/**
 * Browsers keep six connections to a server, and the time of a call that waits for one runs all the same. This many files go up
 * at once; the others wait without a clock, and leave connections to the pages.
 */
const mostAtOnce = 3
let running = 0
const waiting: (() => void)[] = []

async function inTurn<T>(work: () => Promise<ResponseData<T>>, isUrgent = false): Promise<ResponseData<T>> {
  if (isUrgent) return work()
  const isSameUser = rememberUser()
  if (running < mostAtOnce) running++
  else await new Promise<void>(resolve => waiting.push(resolve))
  try {
    return isSameUser() ? await work() : failure('refused')
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

/** Stores one file. Whoever offers a choice of several takes `uploadFiles`. */
export const uploadFile = (picked: LocalFile, options: UploadOptions = {}): Promise<ResponseData<StoredFile>> => inTurn(async () => {
  const isSameUser = rememberUser()
  const file = options.isImage ? await lighten(picked, options) : picked
  const reply = isSameUser() ? await store(file, options) : failure<StoredFile>('refused')
  if (file !== picked) releaseFile(file.path)
  return reply
}, options.isUrgent)

/** Cameras make photos ten times as large as records need them. */
async function lighten(file: LocalFile, { isUrgent }: UploadOptions): Promise<LocalFile> {
  // Without a network, all that were chosen together fail at once, and their user reads that once.
  if (!isOnline() || file.size <= 1_000_000 || !/\.(jpe?g|hei[cf])$/i.test(file.name)) return file
  const path = await compressPicture(file.path, 85, { shorterSide: 1536, isUrgent }).catch(() => '')
  const size = path ? await fetch(path).then(copy => copy.blob()).then(copy => copy.size, () => 0) : 0
  // Of a damaged photo, some browsers draw nothing.
  if (size >= 100_000 && size <= file.size / 2) return { name: fileNameOf(path), path, size }
  releaseFile(path)
  return file
}

async function store({ name, path, size }: LocalFile, { isImage, onProgress }: UploadOptions): Promise<ResponseData<StoredFile>> {
  // A permission does not last: it would run out while its file waits.
  const permission = await (isImage ? req_eventGetUploadParams : req_GetUploadParams)(name, size)
  if (!permission.success) return permission as ResponseData<StoredFile>
  const { serverUrl, bucket, urlForSave, policy, signature } = permission.data
  const reply = await sendFile(serverUrl + bucket, path, urlForSave, policy, signature, onProgress)
  return Object.assign(reply, { data: { ...permission.data, ...reply.data } })
}

/** Stores one choice of files. However many fail, the user is told once. */
export async function uploadFiles<Chosen extends LocalFile>(
  files: Chosen[],
  { isImage, onProgress }: { isImage?: boolean; onProgress?: (file: Chosen, percent: number) => void } = {},
) {
  const results = await Promise.all(files.map(file =>
    uploadFile(file, { isImage, onProgress: percent => onProgress?.(file, percent) })))
  tellFailure(results)
  return results
}

function tellFailure(results: ResponseData[]) {
  const failed = results.find(({ success }) => !success)
  if (failed) toast(failed.msg)
}

/** With `isH5`, for a picture that the client drew itself: the time is its name. */
export const req_eventGetUploadParams = (
  file_name: string, file_size: number | string, _unused?: unknown, isH5 = false,
) => {
  const drawn = { file_name: `${Date.now()}.png`, file_size }
  const [body, query] = isH5 ? [drawn, { isH5 }] : [{}, { file_name, file_size }]
  return post<UploadParams>('/gw/file/upload-direct', body, { ...query, is_img: true }, needed())
}

export const req_GetUploadParams = (file_name: string, file_size: number | string) =>
  post<UploadParams>('/gw/file/upload-direct', {}, { file_name, file_size, is_img: false }, needed())

/** Sends a file that lies on the phone to the object store. */
export const uploadPictureYPY = (...sent: Parameters<typeof sendFile>) => inTurn(() => sendFile(...sent))

async function sendFile(
  address: string, path: string, urlForSave: string, policy: string, signature: string,
  onProgress?: (percent: number) => void,
): Promise<ResponseData<StoreReply>> {
  const name = path.split('/').at(-1)!
  const fail = (reason: FailureReason) => failure<StoreReply>(reason, `${name}上传失败`)

  const file = await fetch(path).then(response => response.blob()).catch(() => null)
  if (!file) return fail('refused')
  const body = new FormData()
  for (const [key, value] of Object.entries({ urlForSave, policy, signature })) body.append(key, value)
  body.append('file', file, name)

  const { status, data, failure: cause } = await send({
    url: address, method: 'POST', body, timeout: appConfig.timeouts.upload, onProgress,
  })
  if (cause) return fail(cause === 'timeout' ? 'timeout' : 'offline')
  if (status < 200 || status > 299) return fail('http')
  return isStored(data) ? new ResponseData<StoreReply>().setData(data) : fail('refused')
}

const isStored = (reply: unknown): reply is StoreReply => (reply as Partial<StoreReply> | null)?.code === 200

interface FileOfPicker {
  name: string
  path: string
  type: string
  progress: number
}

/** What a file picker needs to send a file itself. */
export interface UploadFileConfig {
  upLoadConfig: { name: 'file'; method: 'POST'; url: string; formData: UploadForm }
  isUploadOk: boolean
  progress: number
  fileName: string
  /** What records keep of the file, as is `urlForSave`. */
  valuePath: string
  type: string
  urlForSave: string
  formData: UploadForm
}

type UploadForm = Pick<UploadParams, 'urlForSave' | 'policy' | 'signature'>

/**
 * Asks for the permissions of one choice of files. Files have keys of their own, as phones name many pictures alike;
 * a refused one is missing in the answer.
 */
export async function reqParams(files: Record<string, FileOfPicker>, extra: object = {}) {
  const result = new ResponseData<Record<string, UploadFileConfig>>()
  const entries = Object.entries(files)
  if (!entries.length) return result.setMsg('获取上传参数失败')

  const replies = await Promise.all(entries.map(([, { name }]) => req_GetUploadParams(name, 1000)))
  tellFailure(replies)
  return result.setData(Object.fromEntries(entries.flatMap(([key, file], index) => {
    const { success, data } = replies[index]!
    return success ? [[key, configure(file, data, extra)]] : []
  })))
}

function configure(file: FileOfPicker, params: UploadParams, extra: object): UploadFileConfig {
  const { serverUrl, bucket, urlForSave, policy, signature } = params
  const formData = { urlForSave, policy, signature }
  return {
    upLoadConfig: { name: 'file', method: 'POST', url: serverUrl + bucket, formData, ...extra },
    isUploadOk: false,
    progress: file.progress,
    fileName: file.name,
    valuePath: urlForSave,
    type: file.type,
    urlForSave,
    formData,
  }
}
