/*
 * Checks what the app does with a phone: position, files, pictures and calls. A simulated phone
 * from the gateway is connected through connectPhone and stays connected until the next call of
 * it, so tests that depend on its answers connect their own. Calls run through ring, pickUp, dial
 * and hangUp, while the monitor follows them and writes a trace. Both the connected phone and the
 * switch recordsCalls are shared by the tests, which therefore set them themselves or put them
 * back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { storage } from '@/core/storage.ts'
import { connectPhone, dial, fileAddress, type PermissionAnswer, withdrawQuestions } from '@/platform/index.ts'
import QuestionHost from '@/platform/questions/QuestionHost.vue'
import { newCall, placeCall } from '@/utils/calls/call.ts'
import { getcallState } from '@/utils/calls/callLog.ts'
import { monitorPhoneRecording } from '@/utils/calls/monitor.ts'
import { callTrace, emptyTrace } from '@/utils/calls/trace.ts'
import { commit_preview, Download } from '@/utils/download.ts'
import { mapsA } from '@/utils/map.ts'
import { compressImage, imageToBase64 } from '@/utils/tools/pictures.ts'
import { hangUp, phone, pickUp, recordsCalls, ring } from '@gateway/phone/phone.ts'

beforeEach(() => { document.body.innerHTML = '<div id="phone"></div>' })
afterEach(() => void vi.restoreAllMocks())

/**
 * Replaces a single answer of the simulated phone and keeps the rest of it.
 */
const answerWith = (answer: PermissionAnswer) => connectPhone({ ...phone, askPermissions: async () => [answer] })

test('a position comes in the coordinates of the map, with its address', async () => {
  // The browser reports 39.915 and 116.404; the map needs them moved by about 0.0014 and 0.0062
  // degrees, which is what the expected values hold.
  const measure = vi.spyOn(navigator.geolocation, 'getCurrentPosition')
    .mockImplementation(found => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  answerWith('granted')
  const { latitude, longitude, address } = await mapsA()
  expect(latitude).toBeCloseTo(39.916404, 6)
  expect(longitude).toBeCloseTo(116.410244, 6)
  expect(address).not.toBe('')

  answerWith('refused')
  expect(await mapsA()).toEqual({ latitude: '', longitude: '', address: '' })
  // Still the one measurement from the granted case: after a refusal the browser is not even asked
  // for a position.
  expect(measure).toHaveBeenCalledTimes(1)
})

test('a downloaded file opens when the browser runs nothing in it, else it is saved in its folder; a missing one is told', async () => {
  const saved: string[] = []
  const opened: string[] = []
  // A plain function, because an arrow function would not get the clicked link as this.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    saved.push(this.download)
  })
  // Hands back a window, since null is what browsers return when they have blocked one.
  vi.spyOn(window, 'open').mockImplementation(address => {
    opened.push(String(address))
    return window
  })
  // The name comes from attname, not from the 1.txt of the path, and loses what stands before its
  // last slash: 12_../x.html is saved as x.html. HTML and SVG can carry scripts, so they are saved
  // and not opened.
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
  // Positions count from zero, so 1 is the second picture and the page reads 2 / 2. The promise is
  // not awaited here, as the preview is still open while its text is checked.
  void commit_preview(['/static/code.png', '/static/time.png'], 1)
  await expect.poll(() => document.body.textContent).toContain('2 / 2')
  withdrawQuestions()
  host.unmount()
})

test('a large picture becomes one that services read, as Base64', async () => {
  // Twice as wide as the result: 4096 by 1000 becomes 2048 by 500. Just the left half is painted,
  // in the black that a canvas starts with; the right half stays transparent, which JPEG cannot
  // store.
  const canvas = new OffscreenCanvas(4096, 1000)
  canvas.getContext('2d')!.fillRect(0, 0, 2048, 1000)
  const smaller = await compressImage(fileAddress(await canvas.convertToBlob(), '合影.png'))
  expect(smaller).toMatch(/#\/合影\.jpg$/)
  // JPEG data begins with these two bytes, so the picture was really converted and not merely
  // given another ending.
  expect(atob(await imageToBase64(smaller))).toMatch(/^\xff\xd8/)
  const picture = await createImageBitmap(await (await fetch(smaller)).blob())
  expect([picture.width, picture.height]).toEqual([2048, 500])
  const pen = new OffscreenCanvas(2048, 500).getContext('2d')!
  pen.drawImage(picture, 0, 0)
  // What was written stays black, its transparent ground becomes white.
  expect([100, 2000].map(x => pen.getImageData(x, 100, 1, 1).data[0])).toEqual([0, 255])
  expect(await imageToBase64('data:image/png;base64,AAAA')).toBe('AAAA')
  await expect(imageToBase64('data:AAAA')).rejects.toThrow('Base64 格式错误')
})

test('only a call that was dialled here ends here, with its own recording; each stands in the call log', async () => {
  connectPhone(phone)
  storage.set('soundRecordingStatus', 1)
  emptyTrace()
  const stop = monitorPhoneRecording()
  const ended = vi.fn()
  const call = newCall('13900001002')
  // An incoming call and one that is dialled past placeCall come and go while the new call has not
  // been placed. Neither may end it.
  ring()
  pickUp()
  hangUp()
  dial('13900001003')
  hangUp()

  void (await placeCall(call))!.ended.then(ended)
  const hungUp = Date.now()
  hangUp()
  await expect.poll(() => ended.mock.calls.length).toBe(1)
  // Three beginnings stand for the incoming, the foreign and the placed call, but there is one end
  // and one search for a recording: those of the placed call.
  expect(callTrace.value[0]).toEqual([
    ...Array.from({ length: 3 }, () => '3.电话监听开始'), '4.电话监听结束', expect.stringContaining('4.开始查找录音'), '5.录音文件查找结束',
  ])
  expect(call.end).toBeGreaterThanOrEqual(hungUp)
  expect(call.recording?.name).toContain('13900001002')
  expect((await fetch(call.recording!.path)).headers.get('Content-Type')).toBe('audio/wav')

  // One more foreign call after the end; the count of ended has to stay at 1.
  dial('13900001003')
  hangUp()
  expect(ended).toHaveBeenCalledTimes(1)
  await getcallState()
  expect(callTrace.value[2]).toEqual(expect.arrayContaining([
    { key: '联系人电话', value: '13900001002' }, { key: '类型', value: ' 呼出 ' },
  ]))
  stop()
})

test('a recording that is left over goes with no other call', async () => {
  connectPhone(phone)
  // A masked number cannot be dialled, so there is no call whose end could be awaited.
  expect(await placeCall(newCall('139****2001'))).toBeNull()
  storage.set('soundRecordingStatus', 1)
  const stop = monitorPhoneRecording()
  const calls = [newCall('13900002001'), newCall('13900002002')]
  for (const [index, call] of calls.entries()) {
    // True for index 0 and false for index 1: the first call leaves a recording behind, the second
    // has none and must not pick up that of the first.
    recordsCalls.value = !index
    const { ended } = (await placeCall(call))!
    hangUp()
    await ended
  }
  // The switch is shared with the other tests, so it goes back to recording.
  recordsCalls.value = true
  expect(calls.map(({ recording }) => !!recording)).toEqual([true, false])
  stop()
})
