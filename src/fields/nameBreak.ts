/** Shorter ones always find room. */
const shortest = 6

let words: Intl.Segmenter | undefined

/**
 * How many characters of a Chinese name stand on the first of two lines, so that it breaks between two words: browsers
 * break it anywhere. The second line is no longer than the first. Other names have blanks to break at.
 */
export function nameBreak(name: string): number | undefined {
  if (name.length < shortest || !/^[\p{Script=Han}（）]+$/u.test(name)) return undefined
  words ??= new Intl.Segmenter('zh', { granularity: 'word' })
  return Array.from(words.segment(name), ({ index }) => index).find(index => index >= name.length / 2)
}
