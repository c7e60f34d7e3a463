/*
 * Checks how files get from the phone to the store: an upload first asks for permission, then
 * sends the bytes, and reports success or a message. Prepared replies refuse the first request or
 * hold back the second, which shows the queue at work. Other tests fetch the stored file to see
 * whether a photo was shrunk, or slow down the browser's network. Clearing the caches in the
 * middle of a test stands for the user leaving, so the order of these calls decides what is
 * tested.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { manager, prepareReply, releaseReply, startAfresh } from './client.ts'
import { resetCaches } from '@/core/session.ts'
import { storage } from '@/core/storage.ts'
import { compressPicture, fileAddress, send } from '@/platform/index.ts'
import { reqParams, uploadFile, uploadFiles, uploadPictureYPY } from '@/services/upload.ts'
import { userPhoto } from '@/utils/tools/addresses.ts'

beforeEach(async () => {
  await startAfresh(manager)
  document.body.innerHTML = '<div id="phone"></div>'
})

const made = (name: string, content: string) => {
  const file = new Blob([content], { type: 'image/png' })
  return { name, path: fileAddress(file, name), size: file.size }
}

/**
 * Refuses at the request for permission, before any bytes go to the store.
 */
const refuseNext = (times: number, error_msg: string) =>
  prepareReply({ path: '/gw/file/upload-direct', times, reply: { error_code: 1, error_msg } })

test('a picture is stored with progress and lies under the path that records keep', async () => {
  // Each character takes three bytes, so about 3 MB go up.
  const content = '图'.repeat(1_000_000)
  const progress: number[] = []
  const { success, data } = await uploadFile(made('photo.png', content), {
    isImage: true,
    onProgress: percent => progress.push(percent),
  })
  expect(success).toBe(true)
  expect(progress.at(-1)).toBe(100)
  // Progress may repeat a number but must never fall back.
  expect(progress).toEqual(progress.toSorted((one, other) => one - other))
  const { imgBucketDomain, fileBucketDomain, userId } = storage.get('userinfo')!
  const stored = await fetch(imgBucketDomain + data.urlForSave)
  expect(await stored.text()).toBe(content)
  // The same path must not exist in the bucket for other files, as pictures go to their own.
  expect((await fetch(fileBucketDomain + data.urlForSave)).status).toBe(404)
  expect((await fetch(userPhoto(userId))).headers.get('Content-Type')).toContain('image')
})

test('files of one name stay apart, and refusals are told once', async () => {
  await refuseNext(2, '存储空间已满')
  const results = await uploadFiles([made('image.png', 'a'), made('image.png', 'b'), made('image.png', 'c')])
  // Which two are refused depends on the order of the requests, so the test counts instead of
  // naming them.
  expect(results.filter(({ success }) => success)).toHaveLength(1)
  await expect.poll(() => document.body.textContent).toContain('存储空间已满')

  await refuseNext(1, '格式不支持')
  const file = { name: 'image.png', path: '', type: 'image/png', progress: 0 }
  const { data } = await reqParams({ first: file, second: file, third: file })
  // Three keys go in and one is refused: its key is missing from the result, while the other two
  // remain.
  expect(Object.values(data).map(({ fileName }) => fileName)).toEqual(['image.png', 'image.png'])
  await expect.poll(() => document.body.textContent).toContain('格式不支持')
})

test('three files go up at a time; a refused one makes room, an urgent one needs none, and what waits when its user leaves stays on the phone', async () => {
  const [permission, store] = ['/gw/file/upload-direct', '/bucket/img']
  const begun = new Set<unknown>()
  const files = Array.from({ length: 9 }, (_, index) => made(`${index}.png`, 'a'))
  await refuseNext(3, '格式不支持')
  await prepareReply({ path: store, times: 6, held: true })
  const results = uploadFiles(files, { isImage: true, onProgress: file => begun.add(file) })
  await expect.poll(() => begun.size).toBe(3)
  // All three places are taken by held pictures, so this can finish only by passing the queue. It
  // is no image and goes to another address than the held one.
  expect((await uploadFile(made('a.txt', 'a'), { isUrgent: true })).success).toBe(true)
  resetCaches()
  // A trap: if the waiting files still asked for permission after the user left, their results
  // would carry this message instead of a plain false.
  await prepareReply({ path: permission, times: 3, reply: { error_code: 1, error_msg: '无人' } })
  await releaseReply(store)
  // In order: three refused, three that were already under way and may finish, and three that
  // never began.
  expect((await results).map(({ success, msg }) => msg || success)).toEqual([
    ...Array.from({ length: 3 }, () => '格式不支持'), true, true, true, false, false, false,
  ])
})

/** As large as from a camera, and with its grain, or with nothing on it. */
async function takePhoto(name: string, grain = 40, height = 2400) {
  const canvas = new OffscreenCanvas(1600, height)
  const pen = canvas.getContext('2d')!
  // Every fourth byte is the opacity, kept at 255. The others lie between 100 and 100 plus the
  // grain, so a grain of 0 gives one flat grey.
  const pixels = Uint8ClampedArray.from({ length: 4 * 160 * 160 }, (_, index) => index % 4 === 3 ? 255 : 100 + Math.random() * grain)
  // Repeats one tile of 160 by 160, ten to a row. A height of 2400 takes 150 tiles in 15 rows.
  for (let place = 0; place < height / 16; place++) pen.putImageData(new ImageData(pixels, 160, 160), place % 10 * 160, Math.trunc(place / 10) * 160)
  // Bytes after the end of a JPEG do not change the picture; they only make the file a megabyte
  // larger.
  const file = new Blob([await canvas.convertToBlob({ type: 'image/jpeg' }), new Uint8Array(1_000_000)])
  return { name, path: fileAddress(file, name), size: file.size }
}

// The last numbers are the expected width and, in one row, the height. 1600 is the width as taken,
// so 1536 reveals a smaller copy, whose name then ends in .jpg.
test.each([
  ['a photo as a smaller copy', '现场.HEIC', true, 40, '现场.jpg', 1536],
  ['a photo as it is if its copy shows nothing', '现场.jpg', true, 0, '现场.jpg', 1600],
  ['also a very long one', '聊天记录.jpg', true, 0, '聊天记录.jpg', 1600, 16_000],
  ['a drawing as it is', '现场.png', true, 40, '现场.png', 1600],
  ['an attachment as it is', '现场.jpg', false, 40, '现场.jpg', 1600],
])('the store gets %s', async (_what, name, isImage, grain, stored, width, height?: number) => {
  const photo = await takePhoto(name, grain, height)
  // Without this, the search below could find the permission request of an earlier upload.
  performance.clearResourceTimings()
  const { serverUrl, bucket, urlForSave } = (await uploadFile(photo, { isImage })).data
  const file = await (await fetch(`${serverUrl}${bucket}/${urlForSave}`)).blob()
  expect(urlForSave.split('/').at(-1)).toBe(stored)
  expect((await createImageBitmap(file)).width).toBe(width)
  const permission = performance.getEntriesByType('resource').find(({ name: address }) => address.includes('upload-direct'))!
  // The size announced has to be that of the file really sent, so a photo must be shrunk before
  // permission is asked.
  expect(new URL(permission.name).searchParams.get('file_size')).toBe(String(file.size))
})

test('a photo is read once for its tile and the store, not before it fails without a network, and stays on the phone if its user leaves meanwhile', async () => {
  const photo = await takePhoto('现场.jpg')
  const read = vi.spyOn(window, 'createImageBitmap')
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  expect((await uploadFile(photo, { isImage: true })).success).toBe(false)
  expect(read).not.toHaveBeenCalled()
  network.mockRestore()
  // Both are started before either is awaited, so that they can share one reading of the photo.
  // The caches are cleared while the upload is still busy with it.
  const [upload] = [uploadFile(photo, { isImage: true }), compressPicture(photo.path, 85, { shorterSide: 400 })]
  resetCaches()
  expect((await upload).success).toBe(false)
  expect(read).toHaveBeenCalledTimes(1)
})

test('a file that the store refuses counts as failed', async () => {
  const { serverUrl, bucket, urlForSave, policy } = (await uploadFile(made('a.txt', 'a'))).data
  // Address, path and policy come from an upload that worked, which leaves the last argument as
  // the reason for the refusal.
  const forged = await uploadPictureYPY(serverUrl + bucket, made('b.txt', 'b').path, urlForSave, policy, 'forged')
  expect(forged).toMatchObject({ success: false, msg: 'b.txt上传失败' })
})

test('on a slow network, a large file may take its time as long as it moves on', async () => {
  const limit = (uploadThroughput: number) =>
    cdp().send('Network.emulateNetworkConditions', { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput })
  const body = new FormData()
  body.append('file', new Blob([new Uint8Array(600_000)]))
  await cdp().send('Network.enable')
  await limit(300_000)
  const begun = performance.now()
  // 600,000 bytes at 300,000 a second take about two seconds, twice the timeout. It passes only if
  // the timeout measures standstill rather than the whole duration.
  const outcome = await send({ url: '/bucket/file', method: 'POST', body, timeout: 1000 })
  // Lifted before the checks, so that a failing one does not leave the network slow.
  await limit(-1)
  expect(performance.now() - begun).toBeGreaterThan(1000)
  expect(outcome.failure).toBeUndefined()
})
