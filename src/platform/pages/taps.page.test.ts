/*
 * Taps buttons and checks which taps count after the first one has moved, removed or covered
 * something. openPhone lays out rows a, b and c, 50 px high from the top of the window, and
 * records what they hear; its first tap may change the layout, and the record then tells which
 * later taps were held. Waits are in milliseconds, to be read against the 400 of glance and the
 * 300 of doubleTap.
 */
import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createApp } from 'vue'
import { holdTaps } from './taps.ts'
import ColumnSheet from '../questions/ColumnSheet.vue'
import { createFinger } from '../../../test/finger.ts'

/** Three buttons below one another, which tell when they are tapped; the first tap also does what `act` does. */
function openPhone(act: (tapped: HTMLElement) => void = () => {}) {
  const phone = document.body.appendChild(document.createElement('div'))
  onTestFinished(() => phone.remove())
  phone.style.cssText = 'position: fixed; inset: 0'
  phone.innerHTML = ['a', 'b', 'c'].map(name => `<button style="display: block; width: 200px; height: 50px"><i>${name}</i></button>`).join('')
  const heard: string[] = []
  phone.addEventListener('click', ({ target }) => {
    const tapped = (target as Element).closest('button')
    if (!tapped) return
    heard.push(tapped.innerText)
    if (heard.length === 1) act(tapped)
  })
  return { phone, heard, tap: createFinger() }
}

const remove = (tapped: HTMLElement) => tapped.remove()
/**
 * Absolute, and so laid over the tapped row without moving the others.
 */
const cover = (tapped: HTMLElement) => tapped.insertAdjacentHTML('beforebegin', '<button style="position: absolute; width: 200px; height: 50px">panel</button>')
type Place = readonly [x: number, y: number]
const moveUp = (tapped: HTMLElement) => { tapped.style.marginTop = '-20px' }
const first: Place = [100, 25]
const second: Place = [100, 75]

// Held taps prolong the hold: with taps at 0, 200, 550 and 900 ms the limit moves to 400, 600, 950
// and 1300, so the panel is not chosen. After moveUp, row b spans 30 to 80. At y 43, 18 px from
// the first tap, the finger meets b and is held; at y 55, 30 px away, the first place still shows
// a, so b is tapped.
test.each<[name: string, act: (tapped: HTMLElement) => void, taps: [place: Place, wait: number][], heard: string]>([
  ['does nothing to the row that moves up', remove, [[first, 200]], 'a'],
  ['is the same with an unsteady finger', remove, [[[125, 40], 200]], 'a'],
  ['does nothing to the row that moves up to the edge of the finger', moveUp, [[[100, 43], 200]], 'a'],
  ['is meant for the next row, which has moved up a little, too', moveUp, [[[100, 55], 200]], 'a b'],
  ['is meant for another row if that is tapped', remove, [[second, 200]], 'a c'],
  ['is meant after a look', remove, [[first, 450]], 'a b'],
  ['chooses nothing in what has come, however often it is tapped', cover, [[first, 200], [first, 350], [first, 350]], 'a'],
  ['is meant for a button that is still there, whatever it says by then', tapped => { tapped.innerHTML = '<b>+1</b>' }, [[first, 100], [first, 100]], 'a +1 +1'],
  ['does not close what the first one opened', tapped => { tapped.ariaExpanded = 'true' }, [[first, 200], [first, 500]], 'a a'],
])('the second of two quick taps %s', async (_name, act, taps, expected) => {
  const { heard, tap } = openPhone(act)
  await tap(first)
  for (const [place, wait] of taps) await tap(place, wait)
  expect(heard.join(' ')).toBe(expected)
})

test('a wheel turns as often as it is tapped, but for the second of two quick taps', async () => {
  const { phone, tap } = openPhone()
  const turned: number[] = []
  createApp(ColumnSheet, { open: true, columns: [['杭州', '宁波', '温州', '绍兴', '嘉兴', '湖州', '金华']], onChange: (rows: number[]) => turned.push(...rows) }).mount(phone)
  await expect.poll(() => phone.querySelectorAll('li').length).toBe(7)
  const rest = () => expect.poll(() => document.getAnimations().length).toBe(0)
  await rest()
  // Measured once: after the wheel has come to rest, the row after the chosen one lies here again.
  const { x, y } = phone.querySelectorAll('li')[1]!.getBoundingClientRect()
  // In the quick series, the tap 150 ms after the first is dropped, but the third and fourth count
  // again.
  for (const [wait, row] of [[300, 1], [300, 2], [300, 3], [600, 4], [150, 4], [150, 5], [150, 6]] as const) {
    await tap([x + 20, y + 20], wait)
    await rest()
    expect(turned.at(-1)).toBe(row)
  }
})

test('what comes with an answer takes no tap that was meant for what lay there', async () => {
  const { phone, heard, tap } = openPhone()
  await tap(first)
  await tap(first, 2000)
  cover(phone.querySelector('button')!)
  // The next tap, after 450 ms, falls within these 500 and is held; it prolongs the hold by 400,
  // which the following 450 outlast.
  holdTaps(500)
  await tap(first, 450)
  await tap(first, 450)
  expect(heard).toEqual(['a', 'a', 'panel'])
})

test('keys press what has come, and a tap on a label reaches its field, wherever the page has moved', async () => {
  const { phone, heard, tap } = openPhone(remove)
  await tap(first)
  phone.querySelector('button')!.click()
  expect(heard).toEqual(['a', 'b'])
  phone.innerHTML = '<label>同意<input type="checkbox"></label>'
  // Moves the label before its click goes on to the box. That click passes by its equal time
  // stamp, though the label no longer lies there.
  phone.querySelector('label')!.addEventListener('click', ({ currentTarget }) => { (currentTarget as HTMLElement).style.marginTop = '100px' }, { once: true })
  await userEvent.click(phone.querySelector('label')!, { position: { x: 5, y: 5 } })
  expect(phone.querySelector('input')!.checked).toBe(true)
})
