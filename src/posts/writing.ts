import type { Writing } from './draft.ts'
import { fileMark, missingFiles, sentFiles } from '@/fields/files.ts'
import { askPeople, type Named, wholeCompany } from '@/utils/choosePeople.ts'
import { mention, stillMentioned } from '@/utils/mentions.ts'

export type MentioningText = Pick<Writing, 'text' | 'mentions'>

export const blankWriting = (): Omit<Writing, 'entry'> => ({ text: '', mentions: [], pictures: [], files: [] })

/** Whom an edited item was shared with before, the server tells by id alone: without a name, they stay, whatever the text says. */
export const toldBy = ({ text, mentions }: MentioningText): Named[] =>
  [...mentions.filter(({ name }) => !name), ...stillMentioned(text, mentions.filter(({ name }) => name))]

/** Whom the server tells, as its services take them: users, units, roles, and whether it is everybody. */
export function audienceOf(text: MentioningText) {
  const told = toldBy(text).map(({ id }) => id)
  const marked = (mark: string) => told.filter(id => id.includes(mark))
  return [marked('027-'), marked('030-'), marked('023-'), told.includes(wholeCompany) ? `'${wholeCompany}'` : ''] as const
}

/** Lets the user choose whom a text mentions. */
export async function askMentions(text: MentioningText) {
  const before = toldBy(text)
  const isNew = ({ id }: Named) => !before.some(each => each.id === id)
  const choice = await askPeople({ title: '提醒谁看', company: true, ticked: before.map(({ id }) => id) })
  if (!choice) return
  const { chosen, removed } = choice
  text.mentions = chosen.map(named => before.find(({ id }) => id === named.id) ?? named)
  text.text = `${mention(text.text, { chosen: chosen.filter(isNew), removed })} `
}

export const sentUploads = ({ pictures, files }: Pick<Writing, 'pictures' | 'files'>) =>
  ({ photoFileUrl: sentFiles(pictures, fileMark), attachmentFileUrl: sentFiles(files, fileMark) })

/** Why something written cannot be sent yet. */
export const mistakeIn = ({ text, pictures, files }: Writing): string | undefined =>
  text.trim() ? missingFiles([...pictures, ...files]) : '内容不能为空'
