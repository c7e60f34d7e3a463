import { signGuestIn } from './conferenceSignIn.ts'
import { readDesktopCode } from './desktopCode.ts'
import { communalModalBox } from '@/core/globalData.ts'
import type { ResponseData } from '@/core/request/types.ts'
import { presentCredentials, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { navigateTo, rememberPage, toast, whileLoading } from '@/platform/index.ts'
import { type CodeSource, handleScan } from '@/record/route/handleScan.ts'
import { equals } from '@/services/advQuery.ts'
import { req_advReferenceList } from '@/services/home/lookups.ts'
import { req_getQrCodeApi } from '@/services/home/workbench.ts'
import { req_findShortUrl } from '@/services/shareForm.ts'
import { useIndexHome } from '@/store/modules/index/home/index.ts'
import { isWebAddress } from '@/utils/tools/checks.ts'
import { decodeText } from '@/utils/tools/texts.ts'

const unknownCode = '二维码不符合规则'

const after = (mark: string, text: string) => text.split(mark).slice(1).join(mark)
const isFor = (purpose: string, text: string) => text.split('@')[0] === purpose
/** An address by which guests sign in too, when it is scanned at the entrance: `https://…?signin@id=…`. */
const isForGuests = (text: string) => !!signedInUser()?.isOpenConferenceCenter && isFor('signin', after('?', text))

interface CodeKind {
  test: (text: string, scanned: string) => boolean
  run: (text: string, scanned: string, source: CodeSource) => unknown
  /** What it changes; the page of a record's code asks by itself. */
  changes?: string
}

/** What a code may be; the first kind that fits counts. All but the codes of records may be percent-encoded. */
const kinds: readonly CodeKind[] = [
  { test: (_, scanned) => /(view|update):/.test(scanned), run: (_, scanned, source) => handleScan(scanned, source) },
  { test: text => !!readDesktopCode(text), run: signInAtDesktop, changes: '在一台电脑上登录您的账号' },
  { test: text => /@@qrCodeUrl=./.test(text), run: () => toast(unknownCode) },
  { test: text => isFor('tiv', text), run: text => openForm(() => req_getQrCodeApi(text), ['id', 'entityId']) },
  { test: text => isFor('signin', text), run: signIn, changes: '完成会议签到' },
  { test: text => isWebAddress(text) && isForGuests(text), run: text => signIn(after('?', text)), changes: '完成会议签到' },
  { test: isWebAddress, run: text => openForm(() => req_findShortUrl(text.split('/').at(-1)!), ['entityId']) },
]

export async function followCode(scanned: string, source: CodeSource) {
  const text = decodeText(scanned.trim())
  const kind = kinds.find(({ test }) => test(text, scanned))
  if (!kind) return toast(unknownCode)
  const asks = source === 'address' && kind.changes
  if (!asks || await communalModalBox({ content: `此链接会${asks}，继续吗？` })) await kind.run(text, scanned, source)
}

/** The code says where the desktop waits. Whatever server it names, only the user's own one is asked. */
async function signInAtDesktop(text: string) {
  const { path, uid } = readDesktopCode(text)!
  const server = storage.get('domain_list') || `${presentCredentials().address}/`
  const url = server + path.slice(1)
  const isStillHere = rememberPage()
  if (await whileLoading('加载中...', () => useIndexHome().AJAX_SCAN_LOGIN({ url, state: 'confirm', uid })) && isStillHere()) {
    navigateTo({ path: '/views/home/scanLogin', query: { uid } })
  }
}

async function signIn(code: string) {
  const invitation = after('=', code.split('@')[1] ?? '')
  if (invitation) await signGuestIn(invitation)
}

/** Opens the web form of a code, whose long address names the form and the record that it is about. */
async function openForm(findAddress: () => Promise<ResponseData<string>>, idNames: string[]) {
  const isStillHere = rememberPage()
  const form = await whileLoading('加载中...', async () => {
    const { success, data, reason, msg } = await findAddress()
    if (!success) return tell(reason === 'refused' ? unknownCode : msg)
    const query = new URLSearchParams(after('?', data))
    const forms = await req_advReferenceList(
      'OuterForm', 'entityName,formtype,layouttype,operationtype', '', 1, undefined, [equals('outerformId', query.get('formId') ?? '')])
    if (!forms.success) return tell(forms.msg)
    const [found] = forms.data.data
    return found ? { ...found, entityId: idNames.map(name => query.get(name)).find(Boolean) } : tell(unknownCode)
  })
  if (form && isStillHere()) navigateTo({ path: '/views/share/applets/render-index', query: form })
}
