import { messages } from './messages.ts'

type KeyOf<Section> = {
  [Name in keyof Section & string]: Section[Name] extends string ? Name : `${Name}.${KeyOf<Section[Name]>}`
}[keyof Section & string]

export type MessageKey = KeyOf<typeof messages>

const entry = (section: unknown, name: string): unknown =>
  typeof section === 'object' && section !== null && Object.hasOwn(section, name)
    ? (section as Record<string, unknown>)[name]
    : undefined

/** The text of a key; anything that is no key, such as a message from the server, comes back as it is. */
export function translate(key: MessageKey | (string & {})): string {
  const text = key.split('.').reduce(entry, messages)
  return typeof text === 'string' ? text : key
}
