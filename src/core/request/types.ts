type Values = Record<string, unknown>

/** What a service function hands to `gwRequest`; `data`, `condition` and `fields` travel as one record. */
export interface RequestOptions {
  method?: 'GET' | 'POST' | 'get' | 'post'
  header?: Record<string, string>
  data?: Values
  condition?: Values
  fields?: Values
  /** Both go into the address; absent values are left out. */
  durl?: Values
  query?: Values
  /** What stands where the server sends nothing, as `Shape` describes it. */
  shape?: unknown
  /** Sends the call for this session instead of the present one; its reply then never ends or renews a session. */
  credentials?: Credentials
}

/** Where a call goes and for whom. */
export interface Credentials {
  /** Without a trailing "/". */
  address: string
  token: string
  /** The user in one of their companies; empty before a sign-in. */
  owner: string
}

/** Why a call failed: the server said no, there was no network, no answer in time, or a server in trouble. */
export type FailureReason = 'refused' | 'offline' | 'timeout' | 'http'

/** What every call of the server resolves to; it never rejects. */
export class ResponseData<T = unknown> {
  success = false
  /** The payload; on a refused reply whatever the server sent along. */
  data!: T
  /** The server sent no data; what that means stands in its place, and may be different the next time. */
  isBlank?: boolean
  msg = ''
  reason?: FailureReason
  /** It never left the phone. */
  isUnsent?: boolean
  /** The server's own code of a failure; `msg` has its own words then. */
  code?: number | string

  setData(data: T): this {
    this.data = data
    this.success = true
    return this
  }

  setMsg(msg: string): this {
    this.msg = msg
    return this
  }

  setSuccess(success: boolean): this {
    this.success = success
    return this
  }
}

/** What the user reads where nobody says more. */
export const failedText = '请求错误'
export const lackingText = '没有收到完整的数据, 请重试'

/** A call that failed, for this reason. */
export const failure = <T = unknown>(reason: FailureReason, msg = ''): ResponseData<T> =>
  Object.assign(new ResponseData<T>().setMsg(msg), { reason })

/** A call that never left the phone. */
export const unsent = <T = unknown>(msg = ''): ResponseData<T> => Object.assign(failure<T>('offline', msg), { isUnsent: true })

type Outcome = Pick<ResponseData, 'success' | 'reason' | 'isUnsent'>

/** The server has not said yes or no: another try may bring the answer. */
export const isLost = ({ success, reason }: Outcome): boolean => !success && reason !== 'refused'

/** A write went out, and no clear answer came: nobody knows what became of it. */
export const isUnanswered = (reply: Outcome): boolean => isLost(reply) && !reply.isUnsent

type Failure = Pick<ResponseData, 'code' | 'msg'>

/** Of a write without a clear answer that nothing looks for. */
export const doubtText = ({ code, msg }: Failure): string =>
  `${code === undefined ? '没有收到服务器的答复' : msg}，操作可能已经生效，请核对后再试`

/** Ends the news that such a write did not count: with the server's own words, if it had some. */
export const whyNot = ({ code, msg }: Failure, advice = '请再次提交'): string => code === undefined ? `，${advice}` : `：${msg}`

/** What became of a call, with something else made of its data. */
export const mapReply = <From, To>(reply: ResponseData<From>, make: (data: From) => To): ResponseData<To> =>
  Object.assign(new ResponseData<To>(), reply, { data: reply.success ? make(reply.data) : reply.data as never })
