import { randomInt } from 'node:crypto'
import { type Call, demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import { formTokens } from '../engine/outerShares.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'

/** The invitation that a token leads to, by its short address. */
const invited = state(() => new Map<string, string>())

/** By what stands in a short address, which nobody guesses. The poster's one leads to the web form with which people sign in to a course. */
const longAddresses = state(() => new Map([
  ['1', '/h5-form/index.html#/views/share/applets/loadPage?formId=110-00000000-0000-0000-0000-000000000001&entityId=210-100100001'],
]))

const longAddress = (key = '') => {
  const address = longAddresses().get(key)
  if (!address) throw new Refusal('短链接不存在')
  return address
}

/** What is given to people outside the company: a token for its web forms, and short addresses. */
export const outside: Endpoints = {
  'GET /gw/sysSetting/GetFormToken': ({ user }) => {
    if (user.oid === '1002') throw new Refusal('未启用外部Token')
    const token = crypto.randomUUID()
    formTokens().set(token, user)
    return { token, oid: user.oid }
  },

  'POST /gw/baidu/shorturl': ({ body, origin }) => {
    const { protocol, href } = new URL(demand(body, 'longUrl'))
    if (!protocol.startsWith('http')) throw new Refusal('只能缩短网页地址')
    const query = new URLSearchParams(href.split('?')[1])
    const token = query.get('formToken') ?? ''
    if (formTokens().has(token) && !invited().has(token)) invited().set(token, query.get('entityId') ?? '')
    const key = String(randomInt(1e13, 1e14))
    longAddresses().set(key, href)
    return `${origin}/s/${key}`
  },

  'GET /gw/baidu/findShortUrl': ({ query }) => longAddress(demand(query, 'dwzUrl')),

  /** The code of a web form names the form and the record that it is about: `tiv@FORM@RECORD`. */
  'GET /tiv/getQrCodeApi': ({ query, origin }) => {
    const [, formId = '', id = ''] = demand(query, 'id').split('@')
    return `${origin}/h5-form/index.html?${new URLSearchParams({ formId, id })}`
  },
}

/** Who invites, and to what, by the token of somebody without an account. */
export function demandFormToken({ query }: Call): { user: User; recordId: string } {
  const token = demand(query, 'formToken')
  const [user, recordId] = [formTokens().get(token), invited().get(token)]
  if (!user || !recordId) throw new Refusal('链接已失效')
  return { user, recordId }
}

export const openShortAddress = (path: string) =>
  new FileReply('text/html', `<meta http-equiv="refresh" content="0;url=${longAddress(path.split('/').at(-1))}">`)
