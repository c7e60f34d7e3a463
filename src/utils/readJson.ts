/** The object or list in a JSON text from a record or an address; undefined when there is none that can be read. */
export function readJson<Content extends object>(text = ''): Content | undefined {
  try {
    const content = JSON.parse(text) as Content | null
    return typeof content === 'object' && content || undefined
  } catch {
    return undefined
  }
}
