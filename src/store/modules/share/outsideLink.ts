import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { req_getFormToken, req_shorturl } from '@/services/shareForm.ts'

/** The address of a page that people outside the organisation may open; null when there is none, which the user has been told. */
export async function outsidePage(
  path: string, query: (form: { token: string; oid: string }) => Record<string, string>,
): Promise<string | null> {
  const { success, data, reason, msg } = await req_getFormToken()
  if (!success) return tell(reason === 'refused' ? '未启用外部Token' : msg)
  return `${signedInUser()!.serviceurl}h5-form/index.html#/${path}?${new URLSearchParams(query(data))}`
}

/** Leads to a form that people outside fill in or read: by a short address, where there is one. */
export async function formLink(formId: string, entityId: string): Promise<string | null> {
  const address = await outsidePage('views/share/applets/loadPage', ({ token, oid }) => ({ formId, formToken: token, entityId, oid }))
  if (!address) return null
  const { success, data } = await req_shorturl(address, '1-year')
  return success && data || address
}
