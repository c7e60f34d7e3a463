import { ref } from 'vue'
import { drawQrCode } from '@/platform/index.ts'

/** A code of every kind that the client knows, and one that it does not. */
export const codes: Record<string, () => string | Promise<string>> = {
  订单: () => 'view:005-100100420',
  订单发货: () => 'update:005-100100419:ship',
  // Each desktop has a code of its own, for one sign-in.
  电脑登录: async () => (await (await fetch('/login/desktop')).json() as { data: string }).data,
  外部表单: () => 'tiv@110-00000000-0000-0000-0000-000000000001@210-100100001',
  会议签到: () => 'signin@id=211-100100003',
  入场码: () => `${location.origin}/s/1?${encodeURIComponent('signin@id=211-100100003')}`,
  短链接: () => `${location.origin}/s/1`,
  其他内容: () => '欢迎光临',
}

/** The name of the code that is held before the phone's camera. */
export const heldCode = ref('')

const size = 640

async function showHeldCode(): Promise<MediaStream> {
  const picture = new Image()
  picture.src = await drawQrCode(await codes[heldCode.value]!())
  await picture.decode()
  const canvas = Object.assign(document.createElement('canvas'), { width: size, height: size })
  const pen = canvas.getContext('2d')!
  const stream = canvas.captureStream()
  const [track] = stream.getTracks()
  // A canvas that nobody draws on sends no picture.
  const drawing = setInterval(() => {
    if (track!.readyState === 'ended') clearInterval(drawing)
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, size, size)
    pen.drawImage(picture, size / 4, size / 4, size / 2, size / 2)
  }, 100)
  return stream
}

/** While a code is held before it, the camera sees that code and nothing else. */
export function connectCamera() {
  // Browsers lend their camera to pages from safe addresses only.
  const { mediaDevices } = navigator
  const useCamera = mediaDevices?.getUserMedia.bind(mediaDevices)
  if (useCamera) mediaDevices.getUserMedia = wanted => heldCode.value && wanted?.video ? showHeldCode() : useCamera(wanted)
}
