import { defineStore } from 'pinia'
import { ref } from 'vue'
import { useLoginUser } from '../../loginUser/index.ts'
import { useCopyWriter } from './copyWriter.ts'
import { type AppGroup, groupApps, mostHomeApps, startingHomeApps, withSettingsTile } from './menu.ts'
import type { AppMenuItem } from '@/core/menu.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, rememberUser, signedInUser } from '@/core/session.ts'
import { shareLoad } from '@/core/shareLoad.ts'
import { storage } from '@/core/storage.ts'
import { toast } from '@/platform/index.ts'
import { req_getAccountingReport, req_GetMenu } from '@/services/home/workbench.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Each user's home apps, the settings tile last. */
    app_list: Record<string, AppMenuItem[]>
  }
}

/** The apps that a user may open, and which of them stand on the home tab. */
export const useHomeHome = defineStore('home/home', () => {
  const all_app_list = ref<AppGroup[]>([])
  const app_list = ref<AppMenuItem[]>([])
  /** The home apps while the user arranges them. */
  const config_list = ref<AppMenuItem[]>([])
  /** Asks the apps tab to open in edit mode. */
  const edit = ref(false)
  onSessionReset(() => {
    for (const apps of [all_app_list, app_list, config_list]) apps.value = []
    edit.value = false
  })

  function setAppList(apps: AppMenuItem[]) {
    app_list.value = apps
    const user = signedInUser()
    if (user) storage.set('app_list', { ...storage.get('app_list'), [user.userId]: apps })
  }

  const storedHomeApps = () => storage.get('app_list')?.[signedInUser()?.userId ?? ''] ?? []

  /** Loads the menu; until it succeeds the apps stay those that the phone knows of this user. */
  const getAppList = shareLoad(async (): Promise<ResponseData<unknown>> => {
    const user = signedInUser()
    const isStillThere = rememberUser()
    app_list.value = storedHomeApps()
    const prevPeriod = user?.versionSystem === 'KAZ' ? await previousPeriod() : undefined
    const reply = await req_GetMenu()
    if (!reply.success) return reply

    // On a new phone the user's own arrangement is on its way; the usual apps would only flash up.
    if (!storedHomeApps().length) await Promise.allSettled([useLoginUser().arranged])
    if (!isStillThere()) return failure('refused')
    const homeApps = storedHomeApps()
    const groups = groupApps(reply.data ?? [], {
      homeApps,
      prevPeriod,
      contactBook: !!storage.get('AddressBook'),
      copyWriter: user?.isPropagandaFormSet === 'true' && !!user.isOpenConferenceCenter,
      withoutBookkeeping: ['TIV_REED', 'TIV_SAGE', 'TIV_TEAK', 'TIV_WREN'].includes(user?.systemVersion ?? ''),
    })
    all_app_list.value = groups
    storage.set('allAppList', groups.flatMap(group => group.children))
    setAppList(homeApps.length ? withSettingsTile(homeApps) : startingHomeApps(groups))
    setAppMore()
    return reply
  })

  /** Throws away what the user arranged and did not save. */
  function setAppMore() {
    config_list.value = [...app_list.value]
    markChosen()
  }

  function markChosen() {
    const chosen = new Set(config_list.value.map(app => app.menuName))
    for (const app of all_app_list.value.flatMap(group => group.children)) {
      app.operate = chosen.has(app.menuName) ? 'empty' : 'add'
    }
  }

  function addHomeApp(app: AppMenuItem) {
    if (config_list.value.length >= mostHomeApps) return toast(`最多展示${mostHomeApps - 1}个`, 2500)
    config_list.value.splice(-1, 0, { ...app, operate: 'remove' })
    markChosen()
  }

  function removeHomeApp({ menuName }: AppMenuItem) {
    config_list.value = config_list.value.filter(app => app.menuName !== menuName)
    markChosen()
  }

  return {
    all_app_list, app_list, config_list, edit,
    setAppList, getAppList, setAppMore, addHomeApp, removeHomeApp,
    ...useCopyWriter(),
  }
})

async function previousPeriod(): Promise<string | undefined> {
  const { success, data } = await req_getAccountingReport()
  return success ? data?.prevPeriod : undefined
}
