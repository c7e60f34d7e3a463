import type { ResponseData } from '@/core/request/types.ts'

const placeholder = /\{\{(.*?)\}\}/g

/** "orders.data[0].total" names a data source, and the way to a value in its answer. */
const stepsOf = (path: string) => path.replaceAll(']', '').split(/[.[]/)

/** Fills in what a text names between double braces; what is not known keeps its name. Each data source is asked once. */
export async function fillText(text: string, ask: (source: string) => Promise<ResponseData | undefined>): Promise<string> {
  const paths = [...text.matchAll(placeholder)].map(([, path = '']) => path.trim())
  const sources = [...new Set(paths.map(path => stepsOf(path)[0]!))]
  const replies = new Map(await Promise.all(sources.map(async source => [source, await ask(source)] as const)))
  return text.replace(placeholder, (_, path: string) => {
    const [source = '', ...steps] = stepsOf(path.trim())
    const reply = replies.get(source)
    const found = reply?.success ? steps.reduce<unknown>((value, step) => (value as Record<string, unknown> | null | undefined)?.[step], reply) : undefined
    return typeof found === 'string' || typeof found === 'number' ? String(found) : path.trim()
  })
}
