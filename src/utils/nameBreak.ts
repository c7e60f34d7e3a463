/** Shorter ones always find room. */
const shortest = 6

let words: Intl.Segmenter | undefined

/** Two characters between which browsers may end a line; what is counted stays with its number. */
const gap = /^(?:[\p{Script=Han}）\s][^），、。]|[^（\d][\p{Script=Han}（\s])$/u

/** Latin letters are about half as wide as Chinese characters. */
const breadth = (text: string) => text.length - (text.match(/[ -~]/g)?.length ?? 0) / 2

/**
 * What stands on the first of two lines of a name with Chinese characters, so that it breaks between two words: browsers
 * break it anywhere. The second line is no longer than the first.
 */
export function nameBreak(name: string): string | undefined {
  if (name.length < shortest || !/\p{Script=Han}{2}/u.test(name)) return undefined
  words ??= new Intl.Segmenter('zh', { granularity: 'word' })
  return Array.from(words.segment(name), ({ index }) => name.slice(0, index))
    .find(first => breadth(first) >= breadth(name) / 2 && gap.test(name.slice(first.length - 1, first.length + 1)))
}

let pen: CanvasRenderingContext2D | undefined

/** In parts of the type size. */
export function widthOf(text: string): number {
  if (!pen) {
    pen = document.createElement('canvas').getContext('2d')!
    pen.font = `100px ${getComputedStyle(document.body).fontFamily}`
  }
  return pen.measureText(text).width / 100
}
