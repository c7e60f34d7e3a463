import { demand, type Endpoints, FileReply, Refusal } from '../call.ts'
import { state } from '../state.ts'

const longAddresses = state<string[]>(() => [])

/** What is given to people outside the company: a token for its web forms, and short addresses. */
export const outside: Endpoints = {
  'GET /gw/sysSetting/GetFormToken': ({ user }) => ({ token: `form-${user.oid}`, oid: user.oid }),

  'POST /gw/baidu/shorturl': ({ body, origin }) => {
    const { protocol, href } = new URL(demand(body, 'longUrl'))
    if (!protocol.startsWith('http')) throw new Refusal('只能缩短网页地址')
    return `${origin}/s/${longAddresses().push(href)}`
  },
}

export function openShortAddress(path: string) {
  const address = longAddresses()[Number(path.split('/').at(-1)) - 1]
  if (!address) throw new Refusal('短链接不存在')
  return new FileReply('text/html', `<meta http-equiv="refresh" content="0;url=${address}">`)
}
