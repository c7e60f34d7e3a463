export function readJson<Content extends object>(text = ''): Content | undefined {
  try {
    const content = JSON.parse(text) as Content | null
    return typeof content === 'object' && content || undefined
  } catch {
    return undefined
  }
}
