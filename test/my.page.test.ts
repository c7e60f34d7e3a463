import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { manager, prepareReply, startAfresh } from './client.ts'
import { routes } from '@/core/routes.ts'
import { storage } from '@/core/storage.ts'
import { fileAddress, startPages } from '@/platform/index.ts'
import { useIndexEdit } from '@/store/modules/index/edit/index.ts'
import { useMy } from '@/store/modules/my/index.ts'

beforeAll(() => startPages(routes, { home: () => 'views/my/my' }))
beforeEach(async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
  setActivePinia(createPinia())
})

const valueOf = (name: string) => useMy().information.find(row => row.name === name)!.value

test('a picture that could not be stored gives way to the old one, and no save runs meanwhile', async () => {
  const my = useMy()
  await my.PERSOIN_DEFAULT()
  my.PERSON_SETTING_FILE({ path: 'old.png', urlForSave: 'upload/old.png', step: 2 })
  await prepareReply({ path: '/bucket/img', status: 500 })
  const path = fileAddress(new Blob(['new']), 'new.png')
  const storing = my.PERSON_UPLOAD_PICTURE([{ name: 'new.png', path, size: 3, type: 'image/png' }])
  expect(await my.ENTITY_UPDATE()).toBeNull()
  await storing
  expect(my.information[0]).toMatchObject({ value: 'upload/old.png', path: 'old.png', isUploadOk: true })
})

test('a save leaves alone what the server did not say, and renames the signed-in user', async () => {
  const my = useMy()
  my.MU_PERSON_INFO([{ userName: '陈远航' }])
  expect(await my.ENTITY_UPDATE()).toBe(true)
  await my.PERSOIN_DEFAULT()
  expect([valueOf('userName'), valueOf('gender'), valueOf('jobTitle')]).toEqual(['陈远航', '男', '总经理'])
  expect(storage.get('userinfo')?.userName).toBe('陈远航')
})

test('boards made at the desktop stand in for the home board; what they leave alone stays as the user arranged it', async () => {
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
  expect(['index', 'courses', 'conferenceCenter'].map(board => modulesOf(board)[0]!.type)).toEqual(['msg', 'money', 'apply'])

  await prepareReply({ path: own, status: 500 })
  expect(await useMy().getHomeLayout()).toBeNull()
  expect(modulesOf('index')[0]!.type).toBe('msg')
})

test('a slow list of analyses does not take the place of the one that was asked for after it', async () => {
  const my = useMy()
  await my.STATISTICS()
  const [first, second] = my.data_statistice
  await my.CHILD_STATISTICS(second!)
  const expected = my.data_statistice_child
  await prepareReply({ path: '/gw/analysis/GetAnalysisByCatalogId', delay: 500 })
  await Promise.all([my.CHILD_STATISTICS(first!), my.CHILD_STATISTICS(second!)])
  expect(my.data_statistice_child).toEqual(expected)
})
