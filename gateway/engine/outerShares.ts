import type { Submission } from '../../src/services/shareForm.ts'
import { Refusal } from '../call.ts'
import { type OuterForm, outerFormNamed, outerForms } from '../organisation/outerForms.ts'
import type { User } from '../organisation/people.ts'
import { state } from '../state.ts'
import { stored } from './values.ts'

/** A form that a colleague shared, for one record or for new ones. */
export interface OuterShare {
  id: string
  /** Opens this share alone; it travels in the address of a card. */
  token: string
  form: OuterForm
  /** Empty for new records. */
  entityId: string
  /** Acts for the people outside: they see and change what this user may. */
  user: User
  madeOn: string
  ends: number
  isRevoked: boolean
  readers: { wxName: string; readTime: string }[]
}

/** What somebody outside entered. */
export interface Entry { id: string; openId: string; form: OuterForm; recordId: string }

export const outerShares = state<OuterShare[]>(() => [])
export const entries = state<Entry[]>(() => [])
/** Who made a token for people outside the company; what it opens is decided at every call. */
export const formTokens = state(() => new Map<string, User>())

/** Shares anew, or changes how long a share lasts; one that was withdrawn counts again. */
export function shareForm(user: User, id: string, formId: string, entityId: string, ends: number): OuterShare {
  const form = outerFormNamed(formId)
  if (!form) throw new Refusal('外部表单不存在')
  if (id) return Object.assign(shareOf(user, id), { form, ends, isRevoked: false })
  const made = { id: crypto.randomUUID(), token: crypto.randomUUID(), madeOn: stored(new Date()), readers: [] }
  const share = { ...made, form, entityId, user, ends, isRevoked: false }
  outerShares().unshift(share)
  return share
}

export function shareOf(user: User, id: string): OuterShare {
  const share = outerShares().find(each => each.id === id && each.user === user)
  if (!share) throw new Refusal('分享不存在')
  return share
}

export const isOver = ({ isRevoked, ends }: OuterShare) => isRevoked || ends < Date.now()

/** Somebody outside the company, by the token of their address. */
export interface Visitor {
  shares: OuterShare[]
  /** The token of a card stands for one share, that of a link for all that the company shared. */
  isCard: boolean
  /** Whoever made the token acts for visitors of public forms. */
  user: User
}

export function visitorWith(token: string | undefined): Visitor | undefined {
  if (!token) return undefined
  const share = outerShares().find(each => each.token === token)
  if (share) return { shares: [share], isCard: true, user: share.user }
  const user = formTokens().get(token)
  return user && { shares: outerShares().filter(each => each.user.oid === user.oid), isCard: false, user }
}

/** What a visitor may do: with this form, on this record. */
export interface Grant { form: OuterForm; entityId: string; user: User; share?: OuterShare }

/** All that a visitor was given for this; none of it is over. */
export function grantsFor({ shares, isCard, user }: Visitor, fits: (grant: Grant) => boolean): [Grant, ...Grant[]] {
  const fitting = shares.filter(share => fits({ ...share, share }))
  const [first, ...others] = fitting.filter(share => !isOver(share)).map(share => ({ ...share, share }))
  if (first) return [first, ...others]
  const open = isCard ? undefined : outerForms.find(form => form.isPublic && fits({ form, entityId: '', user }))
  if (open) return [{ form: open, entityId: '', user }]
  throw new Refusal(fitting.length ? '分享已结束' : '您没有权限查看')
}

export const grantFor = (visitor: Visitor, fits: (grant: Grant) => boolean): Grant => grantsFor(visitor, fits)[0]

/** What a reader entered with a form, as long as it lets them do so again. */
export function submissionsOf(reader: string | undefined, form: OuterForm | undefined): Submission[] {
  const own = entries().filter(entry => entry.form === form && entry.openId === reader)
  if (own.length && form?.operationtype === '1') throw new Refusal('您已提交过')
  return own.map(({ id, openId, recordId }) => ({ openId, shareformlogId: id, entityId: recordId, entityName: form!.entity }))
}
