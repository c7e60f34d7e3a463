export const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']

const chinese = new Intl.Collator('zh-CN-u-co-pinyin')

/** Where each letter begins in the order of pinyin; no reading begins with I, U or V. */
const readings = 'ABCDEFGHJKLMNOPQRSTWXYZ'
const firstCharacters = [...'吖丷嚓咑妸发旮哈丌咔垃呣拏喔妑七呥仨他屲夕丫帀']

/** Names begin with another reading of these than dictionaries: 长沙, 厦门, and some surnames. */
const places: Record<string, string> = { 长: 'C', 厦: 'X' }
const surnames: Record<string, string> = { ...places, 曾: 'Z', 单: 'S', 查: 'Z', 解: 'X', 仇: 'Q', 区: 'O' }

/** The letter under which one looks for a name; "#" when it begins with a digit or a symbol. */
export function initialOf(name: string, hasSurname = false): string {
  const [first = ''] = name.trim().normalize('NFKD').toUpperCase()
  if (/[A-Z]/.test(first)) return first
  if (!/\p{Script=Han}/u.test(first)) return '#'
  // Some signs, such as 々, have no reading.
  return (hasSurname ? surnames : places)[first] ?? readings[firstCharacters.findLastIndex(start => chinese.compare(start, first) <= 0)] ?? '#'
}

export interface InitialGroup<Entry> {
  letter: string
  entries: Entry[]
}

/** The names under their letters, both in alphabetical order; "#" comes last. */
export function groupByInitial<Entry extends { name: string }>(entries: readonly Entry[], haveSurnames = false): InitialGroup<Entry>[] {
  const groups = new Map<string, Entry[]>([...letters, '#'].map(letter => [letter, []]))
  for (const entry of entries) groups.get(initialOf(entry.name, haveSurnames))!.push(entry)
  return [...groups]
    .filter(([, group]) => group.length)
    .map(([letter, group]) => ({ letter, entries: group.sort((one, other) => chinese.compare(one.name, other.name)) }))
}
