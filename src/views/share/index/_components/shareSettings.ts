import { computed, reactive } from 'vue'
import { failure } from '@/core/request/types.ts'
import { signedInUser } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import type { Query } from '@/platform/index.ts'
import {
  req_checkExistConfig, req_getFormConfig, req_GetEntityLayout, req_GetShareToken, type ShareLayout, type ShareToken,
} from '@/services/shareForm.ts'
import { timeFormat } from '@/utils/dates.ts'
import { useAnswer } from '@/utils/useAnswer.ts'

const day = 86_400_000
const minute = 60_000
const defaultPicture = '/static/common-img/share_img/qdm.png'

/** To the minute, in so many milliseconds. */
const fromNow = (milliseconds: number) => timeFormat(Date.now() + milliseconds, 5)

/** How a record, or the wish for a new one, is shared with people outside. Each page has its own. */
export function createShareSettings({ entity = '', entityId = '', title = '', formType = 'share', configType, shareId = '' }: Query) {
  const settings = reactive({
    forms: [] as readonly ShareLayout[],
    form: undefined as ShareLayout | undefined,
    /** The form has fields; absent until the server has said so. */
    isReady: undefined as boolean | undefined,
    ends: fromNow(3 * day),
    /** What became of the share that is edited. */
    isRevoked: false,
    isEdited: configType === 'edit',
    ownPicture: '',
  })

  const picture = computed(() => settings.ownPicture || settings.form?.sharePictureUrl || defaultPicture)
  const invitation = computed(() => {
    const { userName } = signedInUser()!
    return settings.form?.formtype === 'add' ? `${userName}邀请你参加${settings.form.name}` : `${userName}邀请你查看${title}`
  })

  const asked = useAnswer(async () => {
    const [forms, log] = await Promise.all([req_getFormConfig(entity, formType), settings.isEdited ? req_checkExistConfig(shareId) : undefined])
    const failed = [forms, log].find(reply => reply?.success === false)
    if (failed) return failure<true>(failed.reason!, failed.msg)
    settings.forms = forms.data?.data ?? []
    if (log?.data) {
      settings.isRevoked = !!log.data.isrevoke
      if (log.data.validityTime) settings.ends = timeFormat(log.data.validityTime, 5)
    }
    void choose(settings.forms.find(({ id }) => id === log?.data?.outerformId) ?? settings.forms[0])
    return true
  })

  async function choose(form?: ShareLayout) {
    settings.form = form
    settings.isReady = undefined
    if (!form) return
    const { success, data, msg } = await req_GetEntityLayout(entity, form.layouttype)
    if (settings.form !== form) return
    if (success) settings.isReady = !!data?.fields?.length
    else tell(msg)
  }

  /** What has ended is offered what a new share gets. */
  const offeredEnd = () => settings.ends >= fromNow(minute) ? settings.ends : fromNow(3 * day)

  /** Whether the form can be shared as it is set; the user has been told why not. */
  async function check(): Promise<boolean> {
    if (settings.form && settings.isReady === undefined) await choose(settings.form)
    if (!settings.form || settings.isReady === false) return !!tell('未设置布局')
    if (!settings.isReady) return false
    const ends = offeredEnd()
    if (settings.ends === ends) return true
    settings.ends = ends
    return !!tell('设置时间已过期，当前时间已变成设置时间')
  }

  /** Makes the share; only then the server opens the form to others. */
  async function share(): Promise<ShareToken | null> {
    const { id, formtype, operationtype } = settings.form!
    const { success, data, msg } =
      await req_GetShareToken(entityId, entity, `${settings.ends}:00`, shareId, formtype, operationtype, id)
    if (!success) return tell(msg)
    settings.isRevoked = false
    return data
  }

  return { settings, picture, invitation, entityId, asked, choose, offeredEnd, check, share }
}

export type ShareSettings = ReturnType<typeof createShareSettings>

/** The days that are left, a begun one included; none when the time is over. */
export const daysLeft = (ends: number | string) => Math.max(0, Math.ceil((new Date(ends).getTime() - Date.now()) / day))

export const longestShare = () => ({ min: fromNow(minute), max: fromNow(183 * day) })
