import { readPushMessage } from '@/core/pushMessage.ts'
import { signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { keepInTab, navigateTo, notice, notify, onEvent, systemName, withdrawQuestions } from '@/platform/index.ts'
import { home_news } from '@/utils/repeatLibrary/refreshFlags.ts'

/** What happens once at a start of the client, whatever page it opens. */
export function launch() {
  onEvent('pushClick', () => {
    if (!signedInUser()) return
    navigateTo({ path: '/views/news/index' })
    withdrawQuestions()
  })
  onEvent('pushReceive', message => {
    // Other phones show a message that arrives by themselves.
    const told = systemName() === 'ios' && readPushMessage(message)
    if (told) notify(told)
  })

  onEvent('signedIn', followCalls)
  void followCalls()

  onEvent('entryWanted', async ({ entity, id }) => (await import('@/record/route/showRecord.ts')).showRecord({ entity, entityId: id, name: '' }))
  onEvent('signedIn', followEntries)
  void followEntries()

  onEvent('signedIn', rememberCompany)
  tellCompany()

  // Home and messages load again after the client was in the background.
  home_news('all', 0)
  onEvent('appHide', () => home_news('all', 1))
}

/** What was on its way when the client closed may be stored. */
async function followEntries() {
  if (signedInUser() && storage.get('sentEntries')?.length) (await import('@/form/outbox.ts')).followKept()
}

const rememberCompany = () => keepInTab('company', signedInUser()?.oid ?? '')

/** Somebody may have changed to another company in another tab: nobody shall work there by mistake. */
function tellCompany() {
  const user = signedInUser()
  const last = rememberCompany()
  if (user && last && last !== user.oid) void notice(`您已在其他窗口切换公司，当前公司：${user.oName}`)
}

let followsCalls = systemName() === 'ios'

/** Whoever signed in may call. */
async function followCalls() {
  if (followsCalls || !signedInUser()) return
  followsCalls = true
  const monitor = await import('@/utils/calls/monitor.ts').catch(() => null)
  if (monitor) monitor.monitorPhoneRecording()
  else followsCalls = false
}
