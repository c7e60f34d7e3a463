/*
 * Tests the stores behind the profile, the second password, the home boards and the statistics by
 * calling them directly. Each test starts with fresh server data and a new Pinia, so nothing is
 * left from the one before. Replies can be made to fail, wait or get lost, and the saves tell the
 * outcome: true when stored, null when they did not run or the result is unknown. A further
 * reading then shows what the server holds.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { clerk, isAsked, loseAnswer, manager, prepareReply, releaseReply, startAfresh } from './client.ts'
import { routes } from '@/core/routes.ts'
import { signedInUser } from '@/core/session.ts'
import { fileAddress, startPages } from '@/platform/index.ts'
import { scriptStorage } from '@/renderer/scripts/scriptStorage.ts'
import { User } from '@/services/universal/records.ts'
import { useHomeHome } from '@/store/modules/home/home/index.ts'
import { useIndexEdit } from '@/store/modules/index/edit/index.ts'
import { useLoginUser } from '@/store/modules/loginUser/index.ts'
import { useMy } from '@/store/modules/my/index.ts'
import { recordChanged } from '@/utils/changes.ts'

// The pages are started once for all tests, while data, element and stores are renewed before
// each.
beforeAll(() => startPages(routes, { home: () => 'views/my/my' }))
beforeEach(async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  setActivePinia(createPinia())
})

/**
 * Reads from the store of the Pinia that is active at the moment, and throws for a name that has
 * no row.
 */
const valueOf = (name: string) => useMy().information.find(row => row.name === name)!.value

test('a picture that could not be stored gives way to the old one, and no save runs meanwhile', async () => {
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  my.PERSON_SETTING_FILE({ path: 'old.png', urlForSave: 'upload/old.png', step: 2 })
  await prepareReply({ path: '/bucket/img', status: 500 })
  const path = fileAddress(new Blob(['new']), 'new.png')
  const storing = my.PERSON_UPLOAD_PICTURE([{ name: 'new.png', path, size: 3, type: 'image/png' }])
  // The upload has not been awaited yet, so this save falls into the middle of it and has to
  // decline.
  expect(await my.ENTITY_UPDATE()).toBeNull()
  await storing
  // The row is also marked as fine again; otherwise the failed upload would go on blocking saves.
  expect(my.information[0]).toMatchObject({ value: 'upload/old.png', path: 'old.png', isUploadOk: true })
})

test.each([manager, clerk])('%s saves what they changed of their profile; what changed elsewhere meanwhile stays', async user => {
  // The setup has signed in the manager, so the clerk's round needs a new start.
  await startAfresh(user)
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  const job = valueOf('jobTitle')
  // Goes past the store, which has already read the profile, like a change made elsewhere. A save
  // that sent the whole profile would put the old phone and gender back. The gender stored as 2 is
  // later read as 女.
  await User({ userId: signedInUser()!.userId, workPhone: '0571-8000', gender: 2 })
  my.MU_UPDATE_INFOMATION({ index: 1, value: '陈远航' })
  expect(await my.ENTITY_UPDATE()).toBe(true)
  await my.PERSOIN_DEFAULT()
  expect(['userName', 'workPhone', 'gender', 'jobTitle'].map(valueOf)).toEqual(['陈远航', '0571-8000', '女', job])
  expect(signedInUser()!.userName).toBe('陈远航')
})

test('whoever changes themselves among the users has the new name everywhere', async () => {
  useMy()
  const { userId } = signedInUser()!
  await User({ userId, userName: '陈远航' })
  // Storing alone tells the app nothing; this announces the change, and the name may follow a
  // little later, hence the polling.
  recordChanged({ entity: 'User', id: userId, how: 'updated' })
  await expect.poll(() => useLoginUser().userinfo?.userName).toBe('陈远航')
})

test('what the server has nothing for is no change', async () => {
  await User({ userId: signedInUser()!.userId, workPhone: '0571-8000' })
  // The reading claims that there is no phone number, although one is stored. Saving another field
  // must not send this gap along and erase the number.
  await prepareReply({ path: '/gw/entity/adv-queryZn', reply: { data: { data: [{ userName: '陈思远', workPhone: null }] } } })
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  my.MU_UPDATE_INFOMATION({ index: 1, value: '陈远航' })
  expect(await my.ENTITY_UPDATE()).toBe(true)
  await my.PERSOIN_DEFAULT()
  expect(valueOf('workPhone')).toBe('0571-8000')
})

test('what the user takes back after a lost answer is taken back on the server, too', async () => {
  await startAfresh(manager)
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  // A row without a value is treated like an empty text, here and in the last check.
  const before = valueOf('workPhone') ?? ''
  my.MU_UPDATE_INFOMATION({ index: 10, value: '0571-9999' })
  loseAnswer(window, '/gw/user/userAddORUpdate')
  // The number has been stored, but the store cannot know that and gives null.
  expect(await my.ENTITY_UPDATE()).toBeNull()
  // The row is back at the value first read. Compared with that alone, nothing would be left to
  // save, and the server would keep the new number.
  my.MU_UPDATE_INFOMATION({ index: 10, value: before })
  expect(await my.ENTITY_UPDATE()).toBe(true)
  await my.PERSOIN_DEFAULT()
  expect(valueOf('workPhone') ?? '').toBe(before)
})

test('what is typed while a profile is on its way is still to be saved', async () => {
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  my.MU_UPDATE_INFOMATION({ index: 10, value: '0571-1' })
  const path = '/gw/user/userAddORUpdate'
  await prepareReply({ path, held: true })
  const saving = my.ENTITY_UPDATE()
  await isAsked(path)
  my.MU_UPDATE_INFOMATION({ index: 10, value: '0571-2' })
  await releaseReply(path)
  // The save of 0571-1 succeeds, yet the profile still counts as changed, because 0571-2 was typed
  // after the request had left.
  expect([await saving, my.isProfileChanged()]).toEqual([true, true])
  await my.ENTITY_UPDATE()
  await my.PERSOIN_DEFAULT()
  expect(valueOf('workPhone')).toBe('0571-2')
})

test('a profile that was read again before it was stored has what was stored', async () => {
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  const earlier = { userName: valueOf('userName'), workPhone: valueOf('workPhone') }
  my.MU_UPDATE_INFOMATION({ index: 10, value: '0571-1' })
  const saving = my.ENTITY_UPDATE()
  // An old reading comes in while the save is under way and brings the former number. What was
  // stored has to win over it, and no change may remain.
  my.MU_PERSON_INFO([earlier])
  await saving
  expect([valueOf('workPhone'), my.isProfileChanged()]).toEqual(['0571-1', false])
})

test('a second password whose answer got lost is changed all the same', async () => {
  const my = useMy()
  my.PASSOWORD_INPUT('password', 'Tiv-second-1')
  for (const field of ['new_password', 'q_password'] as const) my.PASSOWORD_INPUT(field, 'Second2')
  loseAnswer(window, '/gw/secondarypassword/saveSecondaryPassword')
  // With the check of the password failing as well, the first attempt stays undecided. The second
  // still gives the old password, though the new one may already be in force, and must end in
  // true.
  await prepareReply({ path: '/gw/secondarypassword/verificationSecondPwd', status: 500 })
  expect(await my.SUBMIT('1')).toBeNull()
  expect(await my.SUBMIT('1')).toBe(true)
})

test('a card that was added on one phone stays when an app is added on the other', async () => {
  const [home, cards, my] = [useHomeHome(), useIndexEdit(), useMy()]
  const app = (menuName: string) => ({ menuName, menuLabel: menuName, name: menuName, img: '', operate: 'remove' as const })
  // The change is handed over as a function, which builds its list from what the store holds when
  // it is run.
  const addCard = (name: string) => my.SAVE_USERCONFIGURATION(() =>
    cards.setModuleList({ type: 'index', data: [...cards.modulesOf('index'), { type: 'chart', name }] }))
  const addApp = (menuName: string) => my.SAVE_USERCONFIGURATION(() => home.setAppList([app(menuName), ...home.app_list]))
  await my.getHomeLayout()
  // The boards from before both changes are set aside. Put back later together with a new Pinia
  // and the old apps, they make this browser the second phone.
  const other = localStorage.getItem('module_list')!
  const apps = [...home.app_list]
  expect(await addCard('订单')).toBe(true)
  expect(await addApp('first')).toBe(true)

  // The other phone knows nothing of either.
  localStorage.setItem('module_list', other)
  setActivePinia(createPinia())
  useHomeHome().setAppList(apps)
  await prepareReply({ path: '/gw/userConfiguration/userConfigurationSave', status: 500 })
  const addOther = (menuName: string) => useMy().SAVE_USERCONFIGURATION(() => useHomeHome().setAppList([app(menuName), ...useHomeHome().app_list]))
  // This save fails, but its app must not be forgotten: the next one brings it along, so all three
  // apps are there at the end.
  expect(await addOther('second')).toBeNull()
  expect(await addOther('third')).toBe(true)
  await useMy().getHomeLayout()
  expect(useIndexEdit().modulesOf('index').at(-1)).toMatchObject({ name: '订单' })
  expect(useHomeHome().app_list.map(({ menuName }) => menuName)).toEqual(expect.arrayContaining(['first', 'second', 'third']))
})

test('cards that are arranged while the apps are still being saved are saved, too', async () => {
  const [home, cards, my] = [useHomeHome(), useIndexEdit(), useMy()]
  await my.getHomeLayout()
  const [reading, saving] = ['/gw/userConfiguration/getUserConfigurationInfo', '/gw/userConfiguration/userConfigurationSave'] as const
  await prepareReply({ path: saving, held: true })
  const apps = my.SAVE_USERCONFIGURATION(() => home.setAppList(home.app_list.slice(1)))
  await isAsked(saving)
  // Prepared only after the first save has been sent, so it holds the reading that the second one
  // begins with. The apps are then stored before that reading is answered, and neither save may
  // undo the other.
  await prepareReply({ path: reading, held: true })
  const board = my.SAVE_USERCONFIGURATION(() => cards.setModuleList({ type: 'index', data: [{ type: 'chart', name: '订单' }] }))
  await isAsked(reading)
  await releaseReply(saving)
  expect(await apps).toBe(true)
  await releaseReply(reading)
  expect(await board).toBe(true)
  await my.getHomeLayout()
  expect(cards.modulesOf('index')).toMatchObject([{ name: '订单' }])
})

test('boards made at the desktop stand in for the home board; what they leave alone stays as the user arranged it', async () => {
  // Wraps the boards as the server delivers them: the configuration is a JSON text inside the
  // reply.
  const configured = (path: string, boards: object) =>
    prepareReply({ path, reply: { data: { userConfigurationInfo: { configurationJson: JSON.stringify({ module_list_data: boards }) } } } })
  const own = '/gw/userConfiguration/getUserConfigurationInfo'
  const { modulesOf } = useIndexEdit()
  await configured(own, { index: [{ type: 'money' }] })
  await useMy().getHomeLayout()
  expect(modulesOf('index')).toEqual([{ type: 'money' }])

  await configured(own, { index: [{ type: 'money' }], conferenceCenter: [{ type: 'apply' }] })
  await configured('/gw/panel/homedataboard', { sales: [{ cid: 'messageList' }], courses: [{ cid: 'incomeDetails' }] })
  await useMy().getHomeLayout()
  // The designer's sales board takes the place of index, so messageList there gives msg, and
  // incomeDetails gives money for courses. The designer has no conferenceCenter, so the user's own
  // apply stays.
  expect(['index', 'courses', 'conferenceCenter'].map(board => modulesOf(board)[0]!.type)).toEqual(['msg', 'money', 'apply'])

  await prepareReply({ path: own, status: 500 })
  expect(await useMy().getHomeLayout()).toMatchObject({ success: false })
  // A failed reading leaves the boards as they were last shown.
  expect(modulesOf('index')[0]!.type).toBe('msg')

  // The designer's boards are gone, and this user never arranged any.
  await prepareReply({ path: own, reply: { data: null } })
  await useMy().getHomeLayout()
  // An answer without a configuration is an answer, unlike the failure above, so the board becomes
  // empty.
  expect(modulesOf('index')).toEqual([])
})

test('scripts of forms read no password that is being typed', () => {
  const fields = ['password', 'new_password', 'q_password'] as const
  for (const field of fields) useMy().PASSOWORD_INPUT(field, 'Geheim1')
  const { getState, getGetter } = scriptStorage.$store
  // Scripts can reach the store by its whole state or by single getters, so both ways are tried
  // for each field.
  const read = [getState('my'), ...fields.map(field => getGetter(`my/${field}`))]
  // Proves that the state was really read; after a failed reading, the missing password would mean
  // nothing.
  expect(read[0]).toMatchObject({ success: true, data: { is_set_paw: true } })
  expect(JSON.stringify(read)).not.toContain('Geheim1')
})

test('a slow list of analyses does not take the place of the one that was asked for after it', async () => {
  const my = useMy()
  await my.STATISTICS()
  const [first, second] = my.data_statistice
  await my.CHILD_STATISTICS(second!)
  const expected = my.data_statistice_child
  await prepareReply({ path: '/gw/analysis/GetAnalysisByCatalogId', delay: 500 })
  // The prepared delay falls to the first of the two requests, so its answer comes after the
  // second one's. The list must still be that of the catalogue asked for last.
  await Promise.all([my.CHILD_STATISTICS(first!), my.CHILD_STATISTICS(second!)])
  expect(my.data_statistice_child).toEqual(expected)
})
