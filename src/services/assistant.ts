import { appConfig } from '@/core/appConfig.ts'
import { gwStream } from '@/core/request/gwStream.ts'
import { post } from '@/core/request/service.ts'
import { optional } from '@/core/request/shape.ts'
import { send } from '@/platform/index.ts'

/** By the names of the fields; undefined where nothing was found. */
export type ReadValues = Record<string, string | undefined>

/** What was read out of a text and pictures. */
export interface ReadRecord {
  mainData?: ReadValues
  /** One for each detail line. */
  detailData?: ReadValues[]
}

/** Pictures are Base64 texts without a "data:" prefix. */
export const aiParse = (body: { text: string; images: string[]; entityName: string }) =>
  post<ReadRecord | undefined>('/gw/ai/aiParse', body, {}, optional({ mainData: optional({}), detailData: optional([]) }))

export const createData = (body: object) => post('/gw/RobotRule/createData', body)

export const getImageTextInfo = (body: object) => post('/gw/RobotRule/submitMessage', body)

/** Goes to a service of its own, without the user's token. */
export const sendAi = (body: object) => send({
  url: `${appConfig.chatService}/tiv-ai/api/chat`,
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(body),
  timeout: appConfig.timeouts.request,
})

export interface Question {
  question: string
  /** A data address. */
  picture?: string
  apiModel?: string
}

/** The answer, piece by piece. The organisation's server has the address and the key of the service that gives it. */
export const askAssistant = (question: Question, signal: AbortSignal) => gwStream('/stream', question, signal)
