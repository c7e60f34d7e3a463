import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'

/** Who made a token for people outside the company, and the record that it leads to. */
interface FormToken { user: User; recordId?: string }

const formTokens = state(() => new Map<string, FormToken>())

/** The first one leads to the web form with which people sign in to a course. */
const longAddresses = state(() => [
  '/h5-form/index.html#/views/share/applets/loadPage?formId=110-00000000-0000-0000-0000-000000000001&entityId=210-100100001',
])

const longAddress = (key = '') => {
  const address = longAddresses()[Number(key) - 1]
  if (!address) throw new Refusal('短链接不存在')
  return address
}

/** What is given to people outside the company: a token for its web forms, and short addresses. */
export const outside: Endpoints = {
  'GET /gw/sysSetting/GetFormToken': ({ user }) => {
    const token = crypto.randomUUID()
    formTokens().set(token, { user })
    return { token, oid: user.oid }
  },

  'POST /gw/baidu/shorturl': ({ body, origin }) => {
    const { protocol, href } = new URL(demand(body, 'longUrl'))
    if (!protocol.startsWith('http')) throw new Refusal('只能缩短网页地址')
    const query = new URLSearchParams(href.split('?')[1])
    const token = formTokens().get(query.get('formToken') ?? '')
    if (token) token.recordId ??= query.get('entityId') ?? ''
    return `${origin}/s/${longAddresses().push(href)}`
  },

  'GET /gw/baidu/findShortUrl': ({ query }) => longAddress(demand(query, 'dwzUrl')),

  /** The code of a web form names the form and the record that it is about: `tiv@FORM@RECORD`. */
  'GET /tiv/getQrCodeApi': ({ query, origin }) => {
    const [, formId = '', id = ''] = demand(query, 'id').split('@')
    return `${origin}/h5-form/index.html?${new URLSearchParams({ formId, id })}`
  },
}

/** The token by which somebody without an account asks. */
export function demandFormToken({ query }: Call): Required<FormToken> {
  const { user, recordId } = formTokens().get(demand(query, 'formToken')) ?? {}
  if (!user || !recordId) throw new Refusal('链接已失效')
  return { user, recordId }
}

export const openShortAddress = (path: string) =>
  new FileReply('text/html', `<meta http-equiv="refresh" content="0;url=${longAddress(path.split('/').at(-1))}">`)
