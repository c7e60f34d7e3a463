import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { useLoginUser } from '../../loginUser/index.ts'
import { useMy } from '../../my/index.ts'
import { useScanLogin } from './scanLogin.ts'
import { onSessionReset } from '@/core/session.ts'
import { shareLoad } from '@/core/shareLoad.ts'
import { type DataBoard, getHomePrivileges } from '@/services/home/workbench.ts'

/** The boards that a user can switch between on the home tab. */
export const useIndexHome = defineStore('index/home', () => {
  const panelList = computed(() => useMy().homeBoards)
  /** The board that the user chose. */
  const panelType = ref('index')
  /** The board that is shown, once the phone knows the boards. */
  const curPanel = computed((): DataBoard | undefined => panelList.value.find(board => board.homeDataBoardId === panelType.value) ?? panelList.value[0])
  /** Colleagues can be told something through the feed. */
  const openAnnouncementBtn = ref(true)

  onSessionReset(() => {
    panelType.value = 'index'
    openAnnouncementBtn.value = true
  })

  const load = shareLoad(() => useMy().getHomeLayout())
  /** Brings the boards and their cards. Without an answer, what the phone knows has to do. */
  const GET_PANEL_LIST = () => useLoginUser().arranged = load()

  async function loadPrivileges() {
    const { success, data } = await getHomePrivileges()
    if (success) openAnnouncementBtn.value = data.openAnnouncementBtn
  }

  return { panelList, panelType, curPanel, openAnnouncementBtn, GET_PANEL_LIST, loadPrivileges, ...useScanLogin() }
})
