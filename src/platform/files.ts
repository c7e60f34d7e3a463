/** The address of a picked or made file ends in its name (`blob:…#/photo.jpg`), for whoever reads a name or a suffix there. */
export const fileAddress = (file: Blob, name: string) => `${URL.createObjectURL(file)}#/${name}`

/** Frees what such an address stands for. Browsers know it without the name only. */
export const releaseFile = (address: string) => URL.revokeObjectURL(address.split('#')[0]!)

/** Phones take larger pictures than some services read, and than one wants to send over a phone's network. */
const longestSide = 2048

/** In pixels. On larger ones, many iPhones draw nothing, and an empty one weighs as much as a photo. */
const largestCanvas = 16_000_000

interface CopyOptions {
  /** In place of a limit for the longest side: long screenshots stay legible, and fill their tile. */
  shorterSide?: number
  /** Its user waits for it: it is drawn at once, beside others. */
  isUrgent?: boolean
}

type Draw = (picture: Promise<ImageBitmap>) => Promise<unknown>

/**
 * The copies that are wanted, by the address of their picture. One picture after the other, as each takes the memory of a whole
 * photo; all copies of one together, as reading it takes the longest.
 */
const wanted = new Map<string, Draw[]>()

async function drawAll(queue: typeof wanted) {
  for (const [address, copies] of queue) {
    const picture = fetch(address).then(response => response.blob()).then(file => createImageBitmap(file))
    for (const draw of copies) await draw(picture).catch(() => {})
    queue.delete(address)
    void picture.then(read => read.close(), () => {})
  }
}

/** The address of a smaller picture; quality counts from 0 to 100. Rejects when the source is no picture. */
export const compressPicture = (address: string, quality: number, options: CopyOptions = {}) => new Promise<string>(resolve => {
  const queue: typeof wanted = options.isUrgent ? new Map() : wanted
  const draw: Draw = picture => {
    const copy = picture.then(read => drawCopy(read, address, quality, options))
    resolve(copy)
    return copy
  }
  if (queue.get(address)?.push(draw)) return
  queue.set(address, [draw])
  if (queue.size === 1) void drawAll(queue)
})

async function drawCopy(picture: ImageBitmap, address: string, quality: number, { shorterSide }: CopyOptions) {
  const { width, height } = picture
  const scale = Math.min(1, shorterSide ? shorterSide / Math.min(width, height) : longestSide / Math.max(width, height))
  const canvas = new OffscreenCanvas(Math.ceil(width * scale), Math.ceil(height * scale))
  if (canvas.width * canvas.height > largestCanvas) throw new RangeError('Too large to be drawn')
  const pen = canvas.getContext('2d')!
  // Transparent parts would become black, and hide black text.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  const name = address.split('/').at(-1)!.replace(/\.\w+$/, '')
  return fileAddress(await canvas.convertToBlob({ type: 'image/jpeg', quality: quality / 100 }), `${name}.jpg`)
}

export const readBase64 = (file: Blob) => new Promise<string>((resolve, reject) => {
  const reader = new FileReader()
  reader.onload = () => resolve((reader.result as string).split(',')[1] ?? '')
  reader.onerror = () => reject(reader.error)
  reader.readAsDataURL(file)
})

export interface PickedFile {
  name: string
  path: string
  size: number
  type: string
}

export const pickPictures = ({ camera = false, several = false } = {}) =>
  pick({ accept: 'image/*', multiple: several && !camera }, camera ? 'environment' : undefined)

/** A file of any kind, or of one such as "application/pdf"; null when the user cancelled. */
export const pickFile = async (accept = '*/*') => (await pick({ accept }))[0] ?? null

export const pickFiles = () => pick({ accept: '*/*', multiple: true })

function pick(options: Partial<HTMLInputElement>, camera?: string): Promise<PickedFile[]> {
  const field = document.createElement('input')
  Object.assign(field, { type: 'file', hidden: true, ...options })
  if (camera) field.setAttribute('capture', camera)
  return new Promise(resolve => {
    field.onchange = field.oncancel = () => {
      // Also those that will never answer: of a second tap, and of dialogs that older browsers closed without a word.
      document.querySelectorAll('body > input').forEach(each => each.remove())
      resolve(Array.from(field.files ?? [], describeFile))
    }
    // iPhones clear away a field that stands in no page, also while its dialog is open.
    document.body.append(field)
    field.click()
  })
}

export const describeFile = (file: File): PickedFile =>
  ({ name: file.name, path: fileAddress(file, file.name), size: file.size, type: file.type })

export function saveFile(file: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // The browser reads the file after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** What a browser shows without running anything in it. Web pages and SVG drawings could run scripts in the client's name. */
const viewable = new Map(Object.entries({
  pdf: 'application/pdf', txt: 'text/plain;charset=utf-8',
  jpg: 'image/jpeg', jpeg: 'image/jpeg', png: 'image/png', gif: 'image/gif', webp: 'image/webp', bmp: 'image/bmp',
  mp3: 'audio/mpeg', m4a: 'audio/mp4', wav: 'audio/wav', mp4: 'video/mp4', mov: 'video/quicktime', webm: 'video/webm',
}))

/** What a browser is given to show and cannot, it saves under a name that nobody knows again. */
const isShown = (type: string) => type === 'application/pdf' ? navigator.pdfViewerEnabled
  : /^(text|image)/.test(type) || document.createElement('video').canPlayType(type) !== ''

/** "blocked" when the browser opens a page only after a tap. */
export function viewFile(file: Blob, name: string): 'shown' | 'blocked' | 'unknown' {
  const type = viewable.get(name.split('.').at(-1)!.toLowerCase())
  if (!type || !isShown(type)) return 'unknown'
  return open(URL.createObjectURL(file.slice(0, file.size, type))) ? 'shown' : 'blocked'
}

export async function drawPage(): Promise<Blob | null> {
  const page = document.querySelector<HTMLElement>('.page:not(.page--hidden)')
  if (!page) return null
  const { domToBlob } = await import('modern-screenshot')
  return domToBlob(page, { scale: devicePixelRatio, features: { restoreScrollPosition: true } })
}
