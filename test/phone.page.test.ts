import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { storage } from '@/core/storage.ts'
import { connectPhone, dial, fileAddress, type PermissionAnswer, withdrawQuestions } from '@/platform/index.ts'
import QuestionHost from '@/platform/questions/QuestionHost.vue'
import { useUniversalDetail } from '@/store/modules/universal/detail/detail/index.ts'
import { useUniversalHome } from '@/store/modules/universal/home/home/index.ts'
import { getcallState, getDirFile, type TraceLine } from '@/utils/callRecords.ts'
import { commit_preview, Download } from '@/utils/download.ts'
import { mapsA } from '@/utils/map.ts'
import { compressImage, imageToBase64 } from '@/utils/tools/pictures.ts'
import { monitorPhoneRecording } from '@/views/testindex/_components/monitorPhoneRecording.ts'
import { hangUp, phone, pickUp, ring } from '@gateway/phone/phone.ts'

beforeEach(() => { document.body.innerHTML = '<div id="phone"></div>' })
afterEach(() => void vi.restoreAllMocks())

const answerWith = (answer: PermissionAnswer) => connectPhone({ ...phone, askPermissions: async () => [answer] })

test('a position comes in the coordinates of the map, with its address', async () => {
  const measure = vi.spyOn(navigator.geolocation, 'getCurrentPosition')
    .mockImplementation(found => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  answerWith('granted')
  const { latitude, longitude, address } = await mapsA()
  expect(latitude).toBeCloseTo(39.916404, 6)
  expect(longitude).toBeCloseTo(116.410244, 6)
  expect(address).not.toBe('')

  answerWith('refused')
  expect(await mapsA()).toEqual({ latitude: '', longitude: '', address: '' })
  expect(measure).toHaveBeenCalledTimes(1)
})

test('a downloaded file opens when the browser runs nothing in it, else it is saved in its folder; a missing one is told', async () => {
  const saved: string[] = []
  const opened: string[] = []
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download)
  })
  vi.spyOn(window, 'open').mockImplementation(address => {
    opened.push(String(address))
    return window
  })
  for (const name of ['12_../x.pdf', '12_../x.html', '12_../x.svg', '12_../x.xlsx']) {
    expect(await Download(`/bucket/file/document/1.txt?attname=${name}`)).toBe(true)
  }
  expect(await Download('/bucket/file/missing.pdf')).toBeNull()
  expect(saved).toEqual(['x.html', 'x.svg', 'x.xlsx'])
  expect(opened).toHaveLength(1)
  expect((await fetch(opened[0]!)).headers.get('Content-Type')).toBe('application/pdf')
  await expect.poll(() => document.body.textContent).toContain('失败请重新下载')
})

test('pictures are shown from the chosen one on', async () => {
  const host = createApp(QuestionHost)
  host.mount('#phone')
  void commit_preview(['/static/code.png', '/static/time.png'], 1)
  await expect.poll(() => document.body.textContent).toContain('2 / 2')
  withdrawQuestions()
  host.unmount()
})

test('a made picture can be made smaller and read as Base64', async () => {
  const canvas = new OffscreenCanvas(8, 8)
  canvas.getContext('2d')!.fillRect(0, 0, 8, 8)
  const smaller = await compressImage(fileAddress(await canvas.convertToBlob(), '合影.png'))
  expect(smaller).toMatch(/#\/合影\.jpg$/)
  expect(atob(await imageToBase64(smaller))).toMatch(/^\xff\xd8/)
  expect(await imageToBase64('data:image/png;base64,AAAA')).toBe('AAAA')
  await expect(imageToBase64('data:AAAA')).rejects.toThrow('Base64 格式错误')
})

test('a call leaves its recording and its line in the call log', async () => {
  connectPhone(phone)
  const lines: TraceLine[] = []
  dial('13900001002')
  hangUp()
  await getDirFile(line => lines.push(line))
  expect(lines.at(-1)).toBe('5.录音文件查找结束')
  const recording = await fetch(storage.get('local_path')!)
  expect(recording.headers.get('Content-Type')).toBe('audio/wav')

  const calls = new Map<number, TraceLine[]>()
  await getcallState((call, line) => calls.set(call, [...calls.get(call) ?? [], line]))
  expect(calls.get(1)).toEqual(expect.arrayContaining([
    { key: '联系人电话', value: '13900001002' }, { key: '类型', value: ' 呼出 ' },
  ]))
})

test('the page that dialled learns of the end of its call; an incoming call is none of its business', async () => {
  connectPhone(phone)
  setActivePinia(createPinia())
  storage.set('pageName', 'toCallList')
  const stop = monitorPhoneRecording()
  const [calls, detail] = [useUniversalHome(), useUniversalDetail()]
  ring()
  pickUp()
  hangUp()
  ring()
  hangUp()
  expect(calls.callRecord).toEqual({ 0: ['3.电话监听开始'] })

  dial('13900001002')
  hangUp()
  await expect.poll(() => detail.addPhoeFollowupType).toBe('endOfCall')
  expect(detail.localCall).toBe('13800000001')
  expect(detail.curDateTime).toBeGreaterThan(Date.now() - 5000)
  expect(calls.callRecord[0]!.slice(1, 3)).toEqual(['3.电话监听开始', '4.电话监听结束'])
  stop()
})
