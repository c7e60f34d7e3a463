/** Shorter names nearly always find room on one line. */
export const isLongName = (name: string) => name.length > 8

let words: Intl.Segmenter | undefined
const learnWords = () => words ??= new Intl.Segmenter('zh', { granularity: 'word' })
// Its dictionary takes a while to load, and comes with the first word.
globalThis.requestIdleCallback?.(() => learnWords().segment('公司').containing(0))

/** Two characters between which browsers may end a line; what is counted stays with its number. */
const gap = /^(?:[\p{Script=Han}）\s][^），、。]|[^（\d][\p{Script=Han}（\s])$/u

/** Latin letters are about half as wide as Chinese characters. */
const breadth = (character: string) => character > '~' ? 1 : 0.5

/** How many characters fill half of the name. */
function halfOf(name: string): number {
  let rest = 0
  for (const character of name) rest += breadth(character) / 2
  let count = 0
  while (rest > 0) rest -= breadth(name[count++]!)
  return count
}

/**
 * What stands on the first of two lines of a name with Chinese characters, so that it breaks between two words: browsers
 * break it anywhere. The second line is no longer than the first.
 */
export function nameBreak(name: string): string | undefined {
  if (!isLongName(name) || !/\p{Script=Han}{2}/u.test(name)) return undefined
  const words = learnWords().segment(name)
  let end = halfOf(name) - 1
  do {
    const { index, segment } = words.containing(end)!
    end = index + segment.length
    if (gap.test(name.slice(end - 1, end + 1))) return name.slice(0, end)
  } while (end < name.length)
  return undefined
}
