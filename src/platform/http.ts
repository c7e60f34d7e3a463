export interface HttpRequest {
  url: string
  method?: string
  headers?: Record<string, string>
  body?: string | FormData | Blob
  /** Milliseconds until the call counts as failed; for a file, milliseconds without progress. */
  timeout: number
  onProgress?: (percent: number) => void
}

export type HttpOutcome =
  | { status: number; data: unknown; failure?: undefined }
  | { failure: 'timeout' | 'network'; status?: undefined; data?: undefined }

/** Never rejects, not even for an invalid address. A JSON body arrives as its value, any other as its text. */
export function send(request: HttpRequest): Promise<HttpOutcome> {
  return new Promise(resolve => {
    if (!URL.canParse(request.url, location.href)) return resolve({ failure: 'network' })
    const call = new XMLHttpRequest()
    call.open(request.method ?? 'GET', request.url)
    call.timeout = request.timeout
    for (const [name, value] of Object.entries(request.headers ?? {})) call.setRequestHeader(name, value)
    if (request.body instanceof FormData) {
      call.upload.onprogress = patiently(call, percent => request.onProgress?.(percent))
    }
    call.onload = () => resolve({ status: call.status, data: readJson(call.responseText) })
    call.ontimeout = () => resolve({ failure: 'timeout' })
    call.onerror = () => resolve({ failure: 'network' })
    call.onabort = () => resolve({ failure: 'network' })
    call.send(request.body)
  })
}

/** Large files take their time on slow networks: only a pause ends the call. */
function patiently(call: XMLHttpRequest, report: (percent: number) => void) {
  const { timeout } = call
  const begun = performance.now()
  return ({ loaded, total }: ProgressEvent) => {
    call.timeout = performance.now() - begun + timeout
    if (total) report(Math.round(loaded / total * 100))
  }
}

/** A frame does not tell whether its page came. For pages of other origins, this tells only that something came. */
export const isReachable = (address: string): Promise<boolean> =>
  fetch(address, { mode: 'no-cors' }).then(({ ok, type }) => ok || type === 'opaque', () => false)

export function download(url: string, timeout: number, onProgress?: (percent: number) => void): Promise<Blob | null> {
  return new Promise(resolve => {
    const call = new XMLHttpRequest()
    call.open('GET', url)
    call.responseType = 'blob'
    call.timeout = timeout
    call.onprogress = patiently(call, percent => onProgress?.(percent))
    call.onloadend = () => resolve(call.status === 200 ? call.response as Blob : null)
    call.send()
  })
}

const longNumber = /[:[,]\s*-?\d{16}/

/**
 * Whole numbers that are longer than computers count exactly, as ids and codes can be, become texts. Texts are passed by their
 * quotes: a pattern for whole ones needs more memory than there is for the longest.
 */
function withExactNumbers(json: string) {
  let isInText = false
  return json.replace(/\\.|"|-?[\d.]{16,}(?:e[+-]?\d+)?/gi, part => {
    if (part === '"') isInText = !isInText
    return !isInText && /^-?\d{16,}$/.test(part) ? `"${part}"` : part
  })
}

export function readJson(text: string): unknown {
  try {
    const value: unknown = JSON.parse(text)
    return longNumber.test(text) ? JSON.parse(withExactNumbers(text)) : value
  } catch {
    return text
  }
}
