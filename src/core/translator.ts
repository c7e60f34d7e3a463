type KeyOf<Section> = {
  [Name in keyof Section & string]: Section[Name] extends string ? Name : `${Name}.${KeyOf<Section[Name]>}`
}[keyof Section & string]

const entry = (section: unknown, name: string): unknown =>
  typeof section === 'object' && section !== null && Object.hasOwn(section, name)
    ? (section as Record<string, unknown>)[name]
    : undefined

/** Finds the text of a key; anything that is no key, such as a message from the server, comes back as it is. */
export const translator = <Messages extends object>(messages: Messages) =>
  (key: KeyOf<Messages> | (string & {})): string => {
    const text = key.split('.').reduce(entry, messages)
    return typeof text === 'string' ? text : key
  }
