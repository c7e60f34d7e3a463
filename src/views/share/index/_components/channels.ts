import type { ShareSettings } from './shareSettings.ts'
import { getWXcode } from '@/core/globalData.ts'
import { tell } from '@/core/tell.ts'
import { can, copyText, drawQrCode, loadPart, messengerApp, type Page, share as shareSheet, toast } from '@/platform/index.ts'
import type { ShareToken } from '@/services/shareForm.ts'
import { formLink, passOn } from '@/store/modules/share/outsideLink.ts'
import { shareWechatMessage } from '@/utils/messenger.ts'

export type Channel = 'wx' | 'link_share' | 'qrcode'

const product = '岚山通'

/** Where the form opens in the messenger. The address of the server comes last, as it is. */
function cardPath({ serviceUrl, ...token }: ShareToken, { form }: ShareSettings['settings']): string {
  const { formtype, layouttype, operationtype } = form!
  const query = new URLSearchParams({ ...token, formType: formtype, layoutType: layouttype, operationType: operationtype })
  // Messengers read a plus as what it is.
  return `pages_share/share/applets/render-index?${String(query).replaceAll('+', '%20')}&serviceUrl=${serviceUrl}`
}

async function sendCard({ settings, picture, invitation }: ShareSettings, token: ShareToken) {
  if (getWXcode()) return tell('企业微信不支持小程序分享')
  const app = messengerApp()
  if (!app) return tell('请在手机客户端中分享到微信')
  const { formtype, title } = settings.form!
  await app.sendCard({ title: formtype === 'edit' ? '' : title || invitation.value, picture: picture.value, path: cardPath(token, settings) })
}

async function sendLink(page: Page, { settings, entityId, picture, invitation }: ShareSettings) {
  const { success, data: link, msg } = await formLink(settings.form!.id, entityId)
  if (!success) return tell(msg)
  if (getWXcode()) return shareWechatMessage(undefined, { imgUrl: picture.value, link, desc: invitation.value, title: product })
  const card = { title: product, text: invitation.value, url: link }
  // The phone's sheet would cover another page.
  if (can('share')) return passOn(page, '分享', async () => page.visible && shareSheet(card))
  if (await passOn(page, '复制', () => copyText(link))) toast('链接已复制')
}

/** The address of a picture, which leads to where the link does. */
async function drawLink({ settings, entityId }: ShareSettings) {
  const { success, data: link, msg } = await formLink(settings.form!.id, entityId)
  return success ? loadPart(() => drawQrCode(link, `${settings.form!.name}.png`)) : tell(msg)
}

/** Shares the form by one of the ways that the sheet offers; a QR code is answered as a picture. */
export async function toShare(page: Page, shared: ShareSettings, token: ShareToken, channel: Channel): Promise<string | null> {
  if (channel === 'qrcode') return drawLink(shared)
  await (channel === 'wx' ? sendCard(shared, token) : sendLink(page, shared))
  return null
}
