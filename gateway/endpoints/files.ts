/*
 * Grants uploads, takes them in and reads stored files back. An upload needs two calls: the first
 * returns a policy with its signature, the second sends both along with the file, and keep checks
 * them before it stores anything. Both calls share one key held in memory. Reading goes through
 * storedFile, which picks the content type by the extension.
 */
import { createHmac, randomBytes, randomUUID, timingSafeEqual } from 'node:crypto'
import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import { type Bucket, fileIn, keepFile } from '../engine/objectStore.ts'

/**
 * Files never pass through the gateway: it signs a short-lived policy for one path that it made up, and the object
 * store accepts the file there only.
 */
export const files: Endpoints = {
  'POST /gw/file/upload-direct': ({ query, body, origin }) => {
    const name = query.isH5 ? demand(body, 'file_name') : demand(query, 'file_name')
    if (/\.(exe|bat|sh)$/i.test(name)) throw new Refusal(`${name}是程序，不能上传`)
    // The random part keeps files of the same name apart. Characters outside the set become '_',
    // slashes included, so 'a b(1).png' ends as 'a_b_1_.png'.
    const urlForSave = `upload/${randomUUID()}/${name.replace(/[^\p{L}\p{N}._-]/gu, '_')}`
    const bucket = query.is_img === 'true' ? 'img' : 'file'
    // The policy is merely encoded, so anyone can read it; the signature is what ties it to its
    // content. It lasts 300,000 milliseconds, five minutes.
    const policy = Buffer.from(JSON.stringify({ bucket, urlForSave, expires: Date.now() + 5 * 60_000 })).toString('base64')
    return {
      serverUrl: `${origin}/bucket/`,
      bucket,
      urlForSave,
      policy,
      signature: sign(policy),
    }
  },

  'GET /gw/file/download-url': ({ query, origin }) => {
    const name = query.attname ? `?attname=${encodeURIComponent(query.attname)}` : ''
    return { file_full_path: `${origin}/bucket/file/${encodeURI(demand(query, 'file_path'))}${name}` }
  },
}

export const bucket: Endpoints<Call> = {
  'POST /bucket/img': call => keep('img', call),
  'POST /bucket/file': call => keep('file', call),
}

/**
 * Made anew at each start, so policies signed before a restart no longer pass.
 */
const key = randomBytes(32)
const sign = (policy: string) => createHmac('sha256', key).update(policy).digest('hex')

function keep(bucket: Bucket, { body }: Call) {
  const policy = demand(body, 'policy')
  const signature = Buffer.from(demand(body, 'signature'))
  const expected = Buffer.from(sign(policy))
  // timingSafeEqual throws on buffers of different length, hence the length test before it.
  if (signature.length !== expected.length || !timingSafeEqual(signature, expected)) throw new Refusal('上传签名无效')
  const granted = JSON.parse(Buffer.from(policy, 'base64').toString()) as { bucket: Bucket; urlForSave: string; expires: number }
  const { urlForSave, expires } = granted
  if (expires < Date.now()) throw new Refusal('上传凭证已过期')
  // A policy granted for 'img' is refused at the address for 'file', even with the right path.
  if (body.urlForSave !== urlForSave || bucket !== granted.bucket) throw new Refusal('上传路径与凭证不符')
  if (!(body.file instanceof File)) throw new Refusal('缺少参数 file')
  keepFile(bucket, urlForSave, body.file)
  return new FileReply('application/json', JSON.stringify({ code: 200, type: 'success', url: urlForSave }))
}

const types: Record<string, string> = {
  png: 'image/png', jpg: 'image/jpeg', jpeg: 'image/jpeg', gif: 'image/gif', webp: 'image/webp', svg: 'image/svg+xml',
  pdf: 'application/pdf', txt: 'text/plain', mp3: 'audio/mpeg', m4a: 'audio/mp4', mp4: 'video/mp4',
}

export function fileAt(address: string): Promise<FileReply> {
  const [, bucket = 'file', path = ''] = /^\/bucket\/(img|file)\/(.+)$/.exec(decodeURIComponent(address)) ?? []
  return storedFile(bucket as Bucket, path)
}

export async function storedFile(bucket: Bucket, path: string): Promise<FileReply> {
  const file = fileIn(bucket, path)
  if (!file) return new FileReply('text/plain', '文件不存在', 404)
  // A path without a dot is looked up whole, and unknown extensions fall back to plain bytes.
  const type = types[path.split('.').at(-1)!.toLowerCase()] ?? 'application/octet-stream'
  return new FileReply(type, typeof file === 'string' ? file : Buffer.from(await file.arrayBuffer()))
}
