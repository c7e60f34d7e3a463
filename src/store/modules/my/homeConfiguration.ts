import { ref } from 'vue'
import { useHomeHome } from '../home/home/index.ts'
import { settingsTile } from '../home/home/menu.ts'
import { type BoardModules, useIndexEdit } from '../index/edit/index.ts'
import { type AppMenuItem, menuIconClass } from '@/core/menu.ts'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import {
  type ConfigurationKey, getConfigurationInfo, getHomeDataBoard, getPcConfigurationInfo, saveUserConfiguration,
  type UserConfiguration,
} from '@/services/user.ts'
import { type DashboardModule, processData } from '@/utils/tools/dashboard.ts'

/** What `configurationJson` holds: the apps of the apps tab and the cards of the dashboard's boards. */
interface HomeConfiguration {
  app_list_data?: AppMenuItem[] | ''
  module_list_data?: DashboardModule[] | BoardModules | ''
}

const mostCommonApps = 7
const lastTile: AppMenuItem = { ...settingsTile, color: '#ff864b' }

/** The user's apps and dashboard as the server keeps them. */
export function useHomeConfiguration() {
  /** The desktop's designer made a board for this user's organisation. */
  const isPcConfiguration = ref(false)
  const setPcConfiguration = (value: boolean) => void (isPcConfiguration.value = value)
  onSessionReset(() => setPcConfiguration(false))

  async function GET_CONFIGURATION_INFO(key: ConfigurationKey): Promise<true> {
    const { success, data } = await getConfigurationInfo(key)
    const configuration = success && readConfiguration(data)
    if (!configuration) return true
    const { app_list_data: apps, module_list_data: modules } = configuration
    // An empty list is a user who never chose; an empty text is one without apps.
    useHomeHome().setAppList(apps && !apps.length ? await commonApps() : apps || [])
    if (modules && Object.keys(modules).length) useIndexEdit().setModuleList({ type: 'init', data: modules })
    return true
  }

  /** False when the organisation has no board of its own, so that the user's arrangement applies. */
  async function getHomeLayout(board: string | number): Promise<boolean> {
    const { success, data } = await getHomeDataBoard()
    if (!success) return isPcConfiguration.value
    const configuration = readConfiguration(data)
    setPcConfiguration(!!configuration)
    if (!configuration) return false
    const apps = configuration.app_list_data || []
    const boards = (configuration.module_list_data || {}) as Record<string, DashboardModule[]>
    processData(boards)
    const { [board]: first = false, ...others } = boards
    useHomeHome().setAppList(apps.length ? apps : [lastTile])
    useIndexEdit().setModuleList({ type: 'init', data: { index: first, ...others } })
    return true
  }

  async function SAVE_USERCONFIGURATION({ confType, confEntity }: ConfigurationKey): Promise<true | null> {
    const confJson = confType === 'appHome' ? JSON.stringify(storedConfiguration()) : null
    const { success, msg } = await saveUserConfiguration({ confJson, confType, confEntity })
    return success || tell(msg)
  }

  return { isPcConfiguration, setPcConfiguration, GET_CONFIGURATION_INFO, getHomeLayout, SAVE_USERCONFIGURATION }
}

async function commonApps(): Promise<AppMenuItem[]> {
  const { success, data } = await getPcConfigurationInfo()
  if (!success) return []
  const apps = (data?.commonFunctions ?? []).slice(0, mostCommonApps).map((entry): AppMenuItem => ({
    ...entry,
    name: entry.menuLabel,
    img: menuIconClass(entry.menuIcon),
    color: '#FF864B',
    bgColor: 'rgba(255,134,75,.15)',
    operate: 'remove',
    show: true,
  }))
  return [...apps, lastTile]
}

function storedConfiguration(): Required<HomeConfiguration> {
  const userId = signedInUser()?.userId ?? ''
  return {
    app_list_data: storage.get('app_list')?.[userId] ?? '',
    module_list_data: storage.get('module_list')?.[userId] ?? '',
  }
}

function readConfiguration(data: UserConfiguration | null): HomeConfiguration | null {
  try {
    return JSON.parse(data?.userConfigurationInfo?.configurationJson || 'null') as HomeConfiguration | null
  } catch {
    return null
  }
}
