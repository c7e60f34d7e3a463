import { computed, shallowRef } from 'vue'
import { useHomeHome } from '../home/home/index.ts'
import { settingsTile } from '../home/home/menu.ts'
import { useIndexEdit } from '../index/edit/index.ts'
import { type Arrangement, type HomeConfiguration, mergeArrangement } from './arrangement.ts'
import { type AppMenuItem, menuIconClass } from '@/core/menu.ts'
import { failure, type ResponseData } from '@/core/request/types.ts'
import { onSessionReset, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tellAt } from '@/form/atPage.ts'
import type { Page } from '@/platform/index.ts'
import { type DataBoard, listHomeDataBoard } from '@/services/home/workbench.ts'
import {
  type ConfigurationKey, getConfigurationInfo, getHomeDataBoard, getPcConfigurationInfo, saveUserConfiguration,
  type UserConfiguration,
} from '@/services/user.ts'
import { readJson } from '@/utils/readJson.ts'
import { type DashboardModule, processData } from '@/utils/tools/dashboard.ts'

declare module '@/core/storage.ts' {
  interface StoredValues {
    /** Each user's boards, the home board first; `module_list` has their cards. */
    panel_list: Record<string, readonly DataBoard[]>
  }
}

/** Every user has it, unless the company's own boards stand in for it. */
const mainBoard: DataBoard = { homeDataBoardId: 'index', homeDataBoardName: '主页', type: 'general' }

const mostCommonApps = 7
const lastTile: AppMenuItem = { ...settingsTile, color: '#ff864b' }

const home: ConfigurationKey = { confType: 'appHome', confEntity: '' }

/** The user's apps and dashboard as the server keeps them. */
export function useHomeConfiguration() {
  /** The home board comes first. There is none as long as the phone does not know them. */
  const homeBoards = shallowRef<readonly DataBoard[]>([])
  onSessionReset(() => { homeBoards.value = [] })
  /** The desktop's designer made boards for this user's organisation; the first of them is the home board. */
  const isPcConfiguration = computed(() => !!homeBoards.value[0] && homeBoards.value[0].homeDataBoardId !== mainBoard.homeDataBoardId)

  /** Until it has ended, the server has what was there before. */
  let saving: Promise<true | null> = Promise.resolve(null)
  /** With what the changes began that are not saved yet. */
  let before: Arrangement | undefined
  onSessionReset(() => {
    saving = Promise.resolve(null)
    before = undefined
  })

  /** Brings the home apps and the boards with their cards. Until then, and when something is missing, what the phone knows stays. */
  async function getHomeLayout(): Promise<ResponseData> {
    if (!homeBoards.value.length) homeBoards.value = storage.get('panel_list')?.[signedInUser()?.userId ?? ''] ?? []
    const last = saving
    await last
    const [boards, own, made] = await Promise.all([listHomeDataBoard(), getConfigurationInfo(home), getHomeDataBoard()])
    const failed = [boards, own, made].find(({ success }) => !success)
    if (failed) return failure(failed.reason!, failed.msg)
    const first = boards.data?.[0]?.homeDataBoardId
    const arranged = readConfiguration(own.data)
    const designed = first ? readConfiguration(made.data) : null
    // An empty list is a user who never chose; an empty text is one without apps.
    if (!designed && arranged?.app_list_data && !arranged.app_list_data.length) arranged.app_list_data = await commonApps()
    if (saving !== last) return getHomeLayout()
    // What the designer made goes with its boards.
    if (!designed && isPcConfiguration.value) useIndexEdit().setModuleList({ type: 'init', data: {} })
    if (designed) showDesigned(designed, first!, arranged)
    else if (arranged) showArranged(arranged)
    setBoards(designed ? boards.data : [mainBoard, ...boards.data])
    return boards
  }

  function setBoards(boards: readonly DataBoard[]) {
    homeBoards.value = boards
    const user = signedInUser()
    if (user) storage.set('panel_list', { ...storage.get('panel_list'), [user.userId]: boards })
  }

  /** Saves what `arrange` changes, and nothing else: the user may have arranged the rest on another phone. */
  const SAVE_USERCONFIGURATION = (arrange: () => void, page?: Page): Promise<true | null> => saving = save(arrange, page)

  async function save(arrange: () => void, page?: Page): Promise<true | null> {
    // Another save may end before this one.
    const start = before ??= presentArrangement()
    arrange()
    const own = await getConfigurationInfo(home)
    if (!own.success) return tellAt(page, own.msg)
    const configuration = mergeArrangement(start, presentArrangement(), readConfiguration(own.data) ?? {})
    const { success, msg } = await saveUserConfiguration({ confJson: JSON.stringify(configuration), ...home })
    if (!success) return tellAt(page, msg)
    before = undefined
    return true
  }

  return { homeBoards, isPcConfiguration, getHomeLayout, SAVE_USERCONFIGURATION }
}

function presentArrangement(): Arrangement {
  const userId = signedInUser()?.userId ?? ''
  return { apps: storage.get('app_list')?.[userId] ?? [], boards: storage.get('module_list')?.[userId] ?? {} }
}

function showArranged({ app_list_data: apps, module_list_data: modules }: HomeConfiguration) {
  useHomeHome().setAppList(apps || [])
  if (modules && Object.keys(modules).length) useIndexEdit().setModuleList({ type: 'init', data: modules })
}

/** Boards that the designer does not know, such as the conference centre, stay as the user arranged them. */
function showDesigned(designed: HomeConfiguration, firstBoard: string, arranged?: HomeConfiguration) {
  const boards = (designed.module_list_data || {}) as Record<string, DashboardModule[]>
  processData(boards)
  const { [firstBoard]: index = false, ...others } = boards
  const own = arranged?.module_list_data
  useHomeHome().setAppList(designed.app_list_data?.length ? designed.app_list_data as AppMenuItem[] : [lastTile])
  useIndexEdit().setModuleList({ type: 'init', data: { ...Array.isArray(own) ? {} : own || {}, index, ...others } })
}

async function commonApps(): Promise<AppMenuItem[]> {
  const { success, data } = await getPcConfigurationInfo()
  if (!success) return []
  const apps = data.commonFunctions.slice(0, mostCommonApps).map((entry): AppMenuItem => ({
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

const readConfiguration = (data: UserConfiguration | null) => readJson<HomeConfiguration>(data?.userConfigurationInfo?.configurationJson)
