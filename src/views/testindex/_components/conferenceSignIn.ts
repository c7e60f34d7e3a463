import { communalModalBox } from '@/core/globalData.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { tell } from '@/core/tell.ts'
import { currentPage, keepPage, navigateTo, rememberPage, toast, whileLoading } from '@/platform/index.ts'
import { equals } from '@/services/advQuery.ts'
import { req_advRelationsData } from '@/services/customerGrid.ts'
import { req_advList } from '@/services/shareForm.ts'
import { req_add } from '@/services/universal/records.ts'
import { recordChanged } from '@/utils/changes.ts'

const signIns = 'e__qdmk'

/** Signs a guest in to the meeting that the invitation is for; a second time only when the user insists. */
export async function signGuestIn(invitation: string) {
  const signIn = await whileLoading('加载中...', () => startSignIn(invitation))
  if (!signIn) return
  const { record, earlier } = signIn
  if (earlier && !await communalModalBox({ title: '提示', content: `${earlier}已经完成签到`, confirmText: '继续签到' })) return
  const isStillHere = rememberPage()
  const reply = await whileLoading('加载中...', () => keepPage(currentPage.value!, req_add(signIns, record)))
  if (reply.success || isUnanswered(reply)) recordChanged({ entity: signIns, how: 'created' })
  if (!reply.success) return tell(reply.msg)
  if (isStillHere()) navigateTo({ path: '/views/testindex/SignInInfo', query: { id: invitation } })
  toast('签到成功')
}

/** The record of a sign-in, and when the guest did the same before. */
async function startSignIn(invitation: string) {
  const { success, data, msg } = await req_advRelationsData('e__qd', 'c__xingming', invitation, '', 1, 'c__guanlianyaoyuejilu')
  if (!success) return tell(msg)
  const [group] = data.data
  if (!group) return tell('尚未分配小组')
  const record = { c__yaoyue: invitation, c__zuyuan: group.id }
  const before = await req_advList({
    entity: signIns,
    fields: 'createdOn',
    page_no: 1,
    filter: { type: 'AND', filters: [] },
    screen: Object.entries(record).map(([field, value]) => equals(field, value)),
  })
  return { record, earlier: before.success && before.data.data[0]?.createdOn }
}
