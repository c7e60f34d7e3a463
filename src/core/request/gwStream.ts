import { appConfig } from '../appConfig.ts'
import { judgeReply, presentCredentials } from '../session.ts'
import { writeQuery } from './address.ts'
import { readPieces } from './readPieces.ts'
import { failedText } from './types.ts'
import { networkText, timeoutText } from '@/platform/index.ts'

/**
 * Asks the server for a text that it writes piece by piece; each may take as long as any answer. When it fails, the error
 * has the words for the user.
 */
export async function* gwStream(path: string, data: object, signal: AbortSignal): AsyncGenerator<string> {
  const ending = new AbortController()
  const end = () => ending.abort()
  signal.addEventListener('abort', end)
  let waiting = setTimeout(end, appConfig.timeouts.request)
  try {
    const reply = await ask(path, data, ending.signal)
    for await (const piece of readPieces(reply.body!.pipeThrough(new TextDecoderStream()))) {
      clearTimeout(waiting)
      yield piece
      waiting = setTimeout(end, appConfig.timeouts.request)
    }
  } catch (error) {
    if (ending.signal.aborted && !signal.aborted) throw new Error(timeoutText, { cause: error })
    throw error instanceof TypeError ? new Error(networkText, { cause: error }) : error
  } finally {
    clearTimeout(waiting)
    signal.removeEventListener('abort', end)
  }
}

/** A refusal comes as an envelope, like those of all other calls, and may only ask for a newer token. */
async function ask(path: string, data: object, signal: AbortSignal): Promise<Response> {
  for (let repeated = false; ; repeated = true) {
    const sentAs = presentCredentials()
    const reply = await fetch(sentAs.address + path + writeQuery({ loginToken: sentAs.token }), {
      method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(data), signal,
    })
    if (!reply.headers.get('Content-Type')?.startsWith('application/json')) return reply
    const { error_code: code, error_msg: message } = await reply.json() as { error_code: number | string; error_msg?: string }
    const verdict = await judgeReply({ code, message: message ?? '', sentAs, repeated })
    if (verdict !== 'repeat') throw new Error(verdict?.msg || message || failedText)
  }
}
