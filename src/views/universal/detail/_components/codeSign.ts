import { breakText } from './breakText.ts'
import { cover, loadPicture, loadPortrait, openSheet, savePoster, widthOf, write } from './poster.ts'

export interface Course {
  title: string
  start: string
  lecturer: string
  /** The address of the lecturer's photo. */
  photo: string
}

/** Draws the poster with whose code people sign in to a course: the address of its picture. */
export async function codeSign({ title, start, lecturer, photo }: Course, code: string | null): Promise<string> {
  const pen = openSheet(343, 485, 12)
  const [portrait, clock, qr] = await Promise.all([
    loadPortrait(photo), loadPicture('/static/time.png'), loadPicture(code ?? '/static/hd_default.jpg'),
  ])

  const ground = pen.createLinearGradient(0, 0, 0, 200)
  ground.addColorStop(0, '#ffe7da')
  ground.addColorStop(1, '#fff')
  pen.fillStyle = ground
  pen.fillRect(0, 0, 343, 200)

  const lines = breakText(title, 270, sign => widthOf(pen, sign, '600 19px'))
  lines.forEach((line, index) => write(pen, line, 24, 54 + index * 26, '600 19px', '#ff864b'))

  pen.save()
  pen.beginPath()
  pen.arc(48, 150, 24, 0, 2 * Math.PI)
  pen.clip()
  cover(pen, portrait, 24, 126, 48, 48)
  pen.restore()
  write(pen, '主讲老师', 84, 145, '12px', '#999')
  write(pen, lecturer, 84, 165, '16px', '#333')
  if (start) {
    const left = 319 - widthOf(pen, start, '13px')
    pen.drawImage(clock, left - 18, 152, 14, 14)
    write(pen, start, left, 164, '13px', '#666')
  }

  pen.drawImage(qr, 65, 236, 213, 213)

  // A ticket is torn along this line, which has a notch at each end.
  pen.setLineDash([5, 4])
  pen.strokeStyle = '#ffc9ac'
  pen.beginPath()
  pen.moveTo(20, 200)
  pen.lineTo(323, 200)
  pen.stroke()
  pen.globalCompositeOperation = 'destination-out'
  for (const x of [0, 343]) {
    pen.beginPath()
    pen.arc(x, 200, 9, 0, 2 * Math.PI)
    pen.fill()
  }
  return savePoster(pen, '签到二维码')
}
