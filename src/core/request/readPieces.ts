/** The texts of a reply that arrives in pieces, with an empty line behind each; "[DONE]" ends it. */
export async function* readPieces(body: ReadableStream<string>): AsyncGenerator<string> {
  const reader = body.getReader()
  let rest = ''
  try {
    for (;;) {
      const { done, value } = await reader.read()
      if (done) return
      const pieces = (rest + value).split(/\r?\n\r?\n/)
      rest = pieces.pop()!
      for (const piece of pieces) {
        const lines = piece.trimStart().split(/\r?\n/)
        if (!lines[0]!.startsWith('data:')) continue
        const text = lines.map(line => line.replace(/^data: ?/, '')).join('\n')
        if (text === '[DONE]') return
        yield text
      }
    }
  } finally {
    // A reply that broke off may never end: nobody waits for it.
    reader.cancel().catch(() => {})
  }
}
