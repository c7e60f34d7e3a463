import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { useLoginUser } from '../../loginUser/index.ts'
import { useMy } from '../../my/index.ts'
import { useScanLogin } from './scanLogin.ts'
import { onSessionReset } from '@/core/session.ts'
import { shareLoad } from '@/core/shareLoad.ts'
import { type DataBoard, getHomePrivileges } from '@/services/home/workbench.ts'

/** Every user has it, unless the company's own boards stand in for it. */
const mainBoard: DataBoard = { homeDataBoardId: 'index', homeDataBoardName: '主页', type: 'general' }

/** The boards that a user can switch between on the home tab. */
export const useIndexHome = defineStore('index/home', () => {
  const panelList = shallowRef<readonly DataBoard[]>([mainBoard])
  /** The board that the user chose. */
  const panelType = ref('index')
  /** The board that is shown. */
  const curPanel = computed(() => panelList.value.find(board => board.homeDataBoardId === panelType.value) ?? panelList.value[0]!)
  /** Colleagues can be told something through the feed. */
  const openAnnouncementBtn = ref(true)

  onSessionReset(() => {
    panelList.value = [mainBoard]
    panelType.value = 'index'
    openAnnouncementBtn.value = true
  })

  const load = shareLoad(async () => {
    const my = useMy()
    const reply = await my.getHomeLayout()
    if (reply.success) panelList.value = my.isPcConfiguration ? reply.data : [mainBoard, ...reply.data]
    return reply
  })
  /** Brings the boards and their cards. Without an answer, what the phone knows has to do. */
  const GET_PANEL_LIST = () => useLoginUser().arranged = load()

  async function loadPrivileges() {
    const { success, data } = await getHomePrivileges()
    if (success) openAnnouncementBtn.value = data.openAnnouncementBtn
  }

  return { panelList, panelType, curPanel, openAnnouncementBtn, GET_PANEL_LIST, loadPrivileges, ...useScanLogin() }
})
