import { computed, ref } from 'vue'
import { useLoginUser } from '../loginUser/index.ts'
import { isUnanswered } from '@/core/request/types.ts'
import { onSessionReset, rememberUser, signedInUser } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { tell } from '@/core/tell.ts'
import { translate } from '@/core/translate.ts'
import type { UserInfo } from '@/core/userinfo.ts'
import { tellAt } from '@/form/atPage.ts'
import { isOnline, onEvent, type Page, type PickedFile, toast } from '@/platform/index.ts'
import { req_advUniversalRelationsData } from '@/services/universal/lists.ts'
import { User } from '@/services/universal/records.ts'
import { uploadFile } from '@/services/upload.ts'
import { recordChanged } from '@/utils/changes.ts'
import { userPhoto } from '@/utils/tools/addresses.ts'

/** One line of the profile; its flags say how it is edited. */
export interface ProfileRow {
  title: string
  /** The field of the server's `User` record. */
  name: string
  value?: string
  /** Only the company's administration changes it. */
  Disable?: true
  /** A date. */
  key?: true
  arr?: GenderOption[]
  /** Of the picture: false while a new one is being stored. */
  isUploadOk?: boolean
  /** Of the picture: where a new one lies on the phone, which shows it before the server does. */
  path?: string
}

interface GenderOption {
  value: 0 | 1
  tit: '男' | '女'
  /** The option is the present one. */
  disable: boolean
}

const genders = (chosen?: string): GenderOption[] => [
  { value: 0, tit: '男', disable: chosen === '男' },
  { value: 1, tit: '女', disable: chosen === '女' },
]

const emptyRows = (): ProfileRow[] => [
  { title: '头像', name: 'myAvatar', isUploadOk: true },
  { title: '姓名', name: 'userName' },
  { title: '部门', name: 'businessUnitId', Disable: true },
  { title: '职位', name: 'jobTitle', Disable: true },
  { title: '性别', name: 'gender', arr: genders() },
  { title: '生日', name: 'birthday', key: true },
  { title: 'QQ', name: 'QQ' },
  { title: '邮箱', name: 'email', Disable: true },
  { title: '微博', name: 'weibo' },
  { title: '手机', name: 'mobilePhone', Disable: true },
  { title: '工作电话', name: 'workPhone' },
  { title: '自我介绍', name: 'introduceSelf' },
]

/** The signed-in user's own record: shown, edited and saved. */
export function useProfile() {
  const information = ref(emptyRows())
  const userHeadpic = ref('')
  const picture = computed(() => information.value[0]!)
  /** The values as the server has them. */
  let stored: Record<string, string | undefined> = {}
  /** Went out without an answer: they are sent again, also when the user takes them back. */
  const unsure = new Set<string>()
  /** The picture that shows again when storing a new one fails. */
  let storedPicture: Pick<ProfileRow, 'value' | 'path'> = {}

  function MU_PERSON_INFO([record = {}]: Record<string, string | undefined>[]) {
    information.value = emptyRows().map(row => {
      const value = record[row.name]
      return { ...row, value, ...row.arr && { arr: genders(value) } }
    })
    stored = valuesOf(information.value)
    unsure.clear()
    storedPicture = { value: picture.value.value }
  }

  function MU_UPDATE_INFOMATION({ index, value }: { index: number; value: string }) {
    const row = information.value[index]!
    row.value = value
    if (row.arr) row.arr = genders(value)
  }

  /** Step 1: the picture is on its way; step 2: the server has it. */
  function PERSON_SETTING_FILE({ path, urlForSave, step }: { path: string; urlForSave?: string; step: 1 | 2 }) {
    Object.assign(picture.value, { path, isUploadOk: step === 2 })
    if (step === 1) return
    picture.value.value = urlForSave
    storedPicture = { value: urlForSave, path }
  }

  /** The time makes the browser load the picture anew; a fragment would not. */
  const setUserPhoto = (address: string) => void (userHeadpic.value = address && `${address}&times=${Date.now()}`)

  /** Without a network the picture stays that is there. */
  function getUserPhoto() {
    if (isOnline()) setUserPhoto(userPhoto(signedInUser()?.userId ?? ''))
  }

  async function PERSOIN_DEFAULT(): Promise<true | null> {
    if (!userHeadpic.value) getUserPhoto()
    const fields = [...information.value.map(row => row.name), 'userId'].join(',')
    const { userId } = signedInUser()!
    const { success, data, msg } = await req_advUniversalRelationsData('User', fields, 'userId', userId, '', 1)
    if (!success) return tell(msg)
    if (!data?.data?.length) return tell(translate('popup.noDataAvailable'))
    MU_PERSON_INFO(data.data)
    return true
  }

  async function PERSON_UPLOAD_PICTURE([file]: PickedFile[]): Promise<void> {
    if (!file) return
    const { path } = file
    PERSON_SETTING_FILE({ path, step: 1 })
    const { success, data, msg } = await uploadFile(file, { isImage: true })
    const replaced = picture.value.path !== path
    if (replaced) return
    if (success) return PERSON_SETTING_FILE({ path, urlForSave: data.urlForSave, step: 2 })
    Object.assign(picture.value, { path: undefined, ...storedPicture, isUploadOk: true })
    toast(msg)
  }

  async function ENTITY_UPDATE(page?: Page): Promise<true | null> {
    if (!picture.value.isUploadOk) return tellAt(page, translate('upload.uploadingImage'))
    const changes = changedFields()
    const { gender, ...texts } = changes
    const reply = await User({ ...texts, gender: gender && genderCode(gender), userId: signedInUser()?.userId })
    if (isUnanswered(reply)) for (const name in changes) unsure.add(name)
    if (!reply.success) return tellAt(page, reply.msg)
    unsure.clear()
    for (const [index, { name, value }] of information.value.entries()) {
      if (!(name in changes)) continue
      // It may have been read again before this was stored.
      if (value === stored[name]) MU_UPDATE_INFOMATION({ index, value: changes[name]! })
      stored[name] = changes[name]
    }
    if (texts.userName) describeUser({ userName: texts.userName })
    getUserPhoto()
    recordChanged({ entity: 'User', id: signedInUser()?.userId, how: 'updated' })
    return true
  }

  const isProfileChanged = () => !picture.value.isUploadOk || Object.keys(changedFields()).length > 0

  /** Somebody else may have changed the rest meanwhile. */
  function changedFields(): Record<string, string | undefined> {
    return valuesOf(information.value.filter(({ name, value = '' }) => unsure.has(name) || value !== (stored[name] ?? '')))
  }

  function describeUser(changes: Partial<UserInfo>) {
    const user = { ...signedInUser()!, ...changes }
    storage.set('userinfo', user)
    useLoginUser().SAVE_USERINFO(user)
  }

  // Whoever manages the company's users and departments may change themselves, or their own one, among them.
  onEvent('recordChanged', async changes => {
    const { userId = '' } = signedInUser() ?? {}
    if (!changes.some(({ entity, id }) => entity === 'BusinessUnit' || id === userId)) return
    const isSameUser = rememberUser()
    const { data } = await req_advUniversalRelationsData('User', 'userName,businessUnitId', 'userId', userId, '', 1)
    const { userName, businessUnitId: businessUnitName } = data?.data?.[0] ?? {}
    if (userName && isSameUser()) describeUser({ userName, ...businessUnitName && { businessUnitName } })
  })

  // The address carries the token; with the old one the picture does not come.
  onEvent('reloadtask', getUserPhoto)
  onSessionReset(() => {
    MU_PERSON_INFO([])
    setUserPhoto('')
  })

  return {
    information, userHeadpic,
    MU_PERSON_INFO, MU_UPDATE_INFOMATION, PERSON_SETTING_FILE, setUserPhoto,
    getUserPhoto, PERSOIN_DEFAULT, PERSON_UPLOAD_PICTURE, ENTITY_UPDATE, isProfileChanged,
  }
}

const valuesOf = (rows: readonly ProfileRow[]) => Object.fromEntries(rows.map(({ name, value }) => [name, value]))

const genderCode = (label: string) => label === '男' ? 1 : 2
