import { type PeopleChoice, wholeCompany } from './choosePeople.ts'

/** A text that mentions people as "@name", after the user has chosen anew whom. */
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
  const added = names.filter(name => {
    // "张伟" is not yet mentioned with "张伟明".
    const longer = names.filter(each => each !== name && each.includes(name))
    return !longer.reduce((text, each) => text.replaceAll(each, ''), left).includes(name)
  })
  added.sort((one, other) => Number(other === wholeCompany) - Number(one === wholeCompany))
  return left + added.map(name => `@${name}`).join(' ')
}
