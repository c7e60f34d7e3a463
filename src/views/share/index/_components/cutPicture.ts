import { fileAddress } from '@/platform/index.ts'

/** As wide as phones show cards, with room for sharp screens. */
const width = 750
const height = width * 4 / 5

/** The address of what one sees of a picture through its frame. */
export async function cutPicture(picture: HTMLImageElement, frame: HTMLElement): Promise<string> {
  await picture.decode()
  const [seen, shown] = [frame.getBoundingClientRect(), picture.getBoundingClientRect()]
  const unit = width / seen.width
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')!
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  const place = [shown.x - seen.x, shown.y - seen.y, shown.width, shown.height].map(length => length * unit)
  pen.drawImage(picture, ...place as [number, number, number, number])
  return fileAddress(await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 }), 'share.jpg')
}
