import { fileAddress } from '@/platform/index.ts'

export type Pen = OffscreenCanvasRenderingContext2D

/** A white sheet with round corners to draw a poster on: one unit is two pixels of the picture that comes of it. */
export function openSheet(width: number, height: number, corner: number): Pen {
  const pen = new OffscreenCanvas(width * 2, height * 2).getContext('2d')!
  pen.scale(2, 2)
  pen.roundRect(0, 0, width, height, corner)
  pen.clip()
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, width, height)
  return pen
}

export const savePoster = async ({ canvas }: Pen, name: string) =>
  fileAddress(await canvas.convertToBlob({ type: 'image/png' }), `${name}.png`)

const unknownPerson = '/static/code.png'

/** Loads a picture as bytes: one from another server could be shown, but not saved with the poster. */
export async function loadPicture(address: string): Promise<HTMLImageElement> {
  const picture = new Image()
  picture.src = URL.createObjectURL(await (await fetch(address)).blob())
  await picture.decode().finally(() => URL.revokeObjectURL(picture.src))
  return picture
}

/** The same for people, who may have none. */
export const loadPortrait = (address: string) =>
  loadPicture(address || unknownPerson).catch(() => loadPicture(unknownPerson))

/** Fills an area with the middle of a picture, whatever its proportions. */
export function cover(pen: Pen, picture: HTMLImageElement, x: number, y: number, width: number, height: number) {
  const scale = Math.max(width / picture.width, height / picture.height)
  const [part, high] = [width / scale, height / scale]
  pen.drawImage(picture, (picture.width - part) / 2, (picture.height - high) / 2, part, high, x, y, width, height)
}

/** Writes a text on a line; one that would leave the sheet is written narrower. The font is a weight and a size. */
export function write(pen: Pen, text: string, x: number, y: number, font: string, colour: string) {
  setFont(pen, font)
  pen.fillStyle = colour
  pen.fillText(text, x, y, pen.canvas.width / 2 - x - 12)
}

export function widthOf(pen: Pen, text: string, font: string): number {
  setFont(pen, font)
  return pen.measureText(text).width
}

const setFont = (pen: Pen, font: string) => void (pen.font = `${font} ${getComputedStyle(document.body).fontFamily}`)
