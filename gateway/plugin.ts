import type { IncomingMessage, ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import type { Connect, Plugin } from 'vite'
import { type Envelope, FileReply, separate } from './call.ts'
import { answer } from './gateway.ts'
import { inOrganisation } from './state.ts'

const folders = 'gw appLogin worklogin login wx bucket place qrcode barcode sample verifyCodeManagerment createUnifiedPayRule tiv s'
const gatewayPaths = new RegExp(`^/(${folders.replaceAll(' ', '|')})/|^/privacy_agreements?\\.html|^/stream\\b`)

/** Tests that run side by side each name one. */
const ownOrganisation = /\borganisation=(\w+)/
/** The sample phone says where it is. */
const ownTimeZone = /\btimeZone=([A-Z][\w/+-]+)/

/** Serves the sample organisation on the client's own origin, in development, preview and page tests. */
export function sampleOrganisation(): Plugin {
  return {
    name: 'sample-organisation',
    configureServer: ({ middlewares }) => void middlewares.use(serve),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(serve),
  }
}

export const serve: Connect.NextHandleFunction = (request, response, next) => {
  if (!gatewayPaths.test(request.url ?? '')) return next()
  reply(request, response).catch((error: unknown) => {
    console.error(error)
    response.setHeader('Content-Type', 'application/json; charset=utf-8')
    response.end(JSON.stringify({ error_code: 500, error_msg: '服务器出错，请稍后重试', data: null } satisfies Envelope))
  })
}

async function reply(request: IncomingMessage, response: ServerResponse) {
  const origin = `http://${request.headers.host}`
  const url = new URL(request.url ?? '/', origin)
  const call = {
    method: request.method ?? 'GET',
    path: url.pathname,
    ...separate(Object.fromEntries(url.searchParams), await readBody(request)),
    origin,
  }
  const { cookie = '' } = request.headers
  const timeZone = ownTimeZone.exec(cookie)?.[1]
  // Its texts name no zone: people read back what they entered only where the server writes times in theirs.
  if (timeZone && timeZone !== process.env.TZ) process.env.TZ = timeZone
  const { status, content } = await inOrganisation(ownOrganisation.exec(cookie)?.[1] ?? '', () => answer(call))
  const file = content instanceof FileReply ? content : new FileReply('application/json', JSON.stringify(content, withoutEmpty))
  response.statusCode = status
  response.setHeader('Content-Type', `${file.type}; charset=utf-8`)
  // Uploaded pages and drawings must not run on the client's origin. Browsers show no PDF inside a sandbox.
  const isHarmless = !url.pathname.startsWith('/bucket/') || file.type === 'application/pdf'
  if (!isHarmless) response.setHeader('Content-Security-Policy', 'sandbox')
  if (typeof file.content === 'string' || Buffer.isBuffer(file.content)) response.end(file.content)
  else Readable.from(file.content).pipe(response)
}

/** Inside an answer, servers say nothing in place of a list that is empty. */
function withoutEmpty(this: object, _name: string, value: unknown) {
  return Array.isArray(value) && !value.length && !('error_code' in this) ? null : value
}

async function readBody(request: IncomingMessage): Promise<Record<string, unknown>> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk as Buffer)
  const content = Buffer.concat(chunks)
  if (!content.length) return {}
  const type = request.headers['content-type'] ?? ''
  if (type.includes('form')) {
    return Object.fromEntries(await new Response(content, { headers: { 'Content-Type': type } }).formData())
  }
  return JSON.parse(content.toString('utf8')) as Record<string, unknown>
}
