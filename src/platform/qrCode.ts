import { fileAddress } from './files.ts'

/** The address of a picture that shows a text as a QR code, with the margin that scanners need. */
export async function drawQrCode(text: string, name = '二维码'): Promise<string> {
  const { generate } = await import('lean-qr')
  const picture = await fetch(generate(text).toDataURL({ scale: 12, off: [255, 255, 255] }))
  return fileAddress(await picture.blob(), `${name}.png`)
}
