import { type Named, type PeopleChoice, wholeCompany } from './choosePeople.ts'

export function mention(text: string, { chosen, removed }: Pick<PeopleChoice, 'chosen' | 'removed'>): string {
  const gone = removed.map(({ name }) => name)
  const [start, ...mentions] = text.split('@')
  // What was written behind a name stays.
  const kept = mentions.flatMap(piece => {
    const name = gone.find(each => piece === each || piece.startsWith(`${each} `))
    return name === undefined ? `@${piece}` : piece.slice(name.length + 1)
  })
  const left = [start, ...kept].join('')
  const names = chosen.map(({ name }) => name)
  const added = names.filter(name => !stands(name, left, names))
  added.sort((one, other) => Number(other === wholeCompany) - Number(one === wholeCompany))
  return left + added.map(name => `@${name}`).join(' ')
}

/** "张伟" does not yet stand in a text with "张伟明". */
function stands(name: string, text: string, names: readonly string[]): boolean {
  const longer = names.filter(each => each !== name && each.includes(name))
  return longer.reduce((left, each) => left.replaceAll(each, ''), text).includes(name)
}

/** Those whom a text still mentions after the user went on writing; a name that stood there already got no "@". */
export const stillMentioned = (text: string, people: readonly Named[]): Named[] =>
  people.filter(({ name }) => stands(name, text, people.map(each => each.name)))
