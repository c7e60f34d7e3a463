import { mapReply, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { req_getFormToken, req_shorturl } from '@/services/shareForm.ts'

/** The address of a page that people outside the organisation may open. */
export async function outsidePage(
  path: string, query: (form: { token: string; oid: string }) => Record<string, string>,
): Promise<ResponseData<string>> {
  const reply = await req_getFormToken()
  if (reply.reason === 'refused') reply.setMsg('未启用外部Token')
  return mapReply(reply, form => `${signedInUser()!.serviceurl}h5-form/index.html#/${path}?${new URLSearchParams(query(form))}`)
}

/** Leads to a form that people outside fill in or read: by a short address, where there is one. */
export async function formLink(formId: string, entityId: string): Promise<ResponseData<string>> {
  const page = await outsidePage('views/share/applets/loadPage', ({ token, oid }) => ({ formId, formToken: token, entityId, oid }))
  const short = page.success && await req_shorturl(page.data, '1-year')
  return short && short.success && short.data ? short : page
}
