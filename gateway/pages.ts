/*
 * Builds small HTML pages, each wrapped in one shared shell that goes out as a text/html
 * FileReply. A page is made anew for every request, and both spellings of the privacy address lead
 * to one text.
 */
import { type Call, type Endpoints, FileReply } from './call.ts'

export const page = (title: string, content: string) => new FileReply('text/html', `<!doctype html>
<html lang="zh-CN">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="color-scheme" content="light dark">
<title>${title}</title>
<style>
body { max-width: 640px; margin: 0 auto; padding: 24px; font: 15px/1.8 system-ui, "PingFang SC", "Noto Sans CJK SC", sans-serif }
.code { margin: 25vh 0 8px; font-size: 52px; letter-spacing: 8px; text-align: center }
.code + p { opacity: .6; text-align: center }
</style>
${content}`)

const privacy = () => page('隐私协议', `<h2>隐私协议</h2>
<p>我们仅在提供服务所必需的范围内处理您的信息：登录账号用于识别身份，位置仅在考勤和拜访时读取，照片和文件仅在您主动选择后上传。</p>
<p>您的业务数据归所在企业所有。未经授权，我们不会向第三方提供。您可以随时通过服务电话查询、更正或删除个人信息。</p>`)

const period = 60_000

/** The web pages that a real server holds beside its gateway. */
export const pages: Endpoints<Call> = {
  'GET /privacy_agreement.html': privacy,
  'GET /privacy_agreements.html': privacy,

  'GET /verifyCodeManagerment/lookDynamicVerifyCode': () => {
    // The code depends on the minute alone, so requests within the same minute show the same
    // digits. The unsigned shift keeps the product from going negative, which would put a minus
    // sign among them.
    const code = Math.imul(Math.floor(Date.now() / period), 0x9e3779b1) >>> 0
    return page('动态验证码', `<meta http-equiv="refresh" content="${Math.ceil((period - Date.now() % period) / 1000)}">
<p class="code">${String(code % 1_000_000).padStart(6, '0')}</p><p>每分钟更新一次</p>`)
  },
}
