import { mapReply, type ResponseData } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { askAt } from '@/form/atPage.ts'
import { modal, type Page } from '@/platform/index.ts'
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

/**
 * Shares or copies a link that the server has just made. Browsers allow that only soon after a tap, and iPhones copy only at once:
 * where the answer came too late for that, the page asks for another tap. Null when it came to nothing.
 */
export async function passOn(page: Page, way: '分享' | '复制', act: () => Promise<boolean>): Promise<true | null> {
  if (navigator.userActivation.isActive && await act()) return true
  if (!await askAt(page, () => modal({ title: '链接已生成', confirmText: way }), '')) return null
  return await act() || tell(`没有${way}成功，请重试`)
}
