/*
 * Feeds texts to `readPieces` as separate arrivals and compares what it yields, as the borders of
 * arrivals need not be those of pieces.
 */
import { expect, test } from 'vitest'
import { readPieces } from './readPieces.ts'

// In the third case "\r\n\r" is not yet an empty line: it is held back until the "\n" of the next
// arrival completes it, and "a" comes out. In the last, "data: b" has no empty line behind it and
// is dropped.
test.each<[string, string[], string[]]>([
  ['words keep the blanks between them', ['data: two\n\ndata:  words\n\ndata:\t!\n\n'], ['two', ' words', '\t!']],
  ['every line loses its prefix', ['data: # head\ndata: \ndata: text\nmore\n\n'], ['# head\n\ntext\nmore']],
  ['both line ends count, also between two arrivals', ['data: a\r\n\r', '\ndata: b\r\n', '\r\n\ndata: c\n', '\n'], ['a', 'b', 'c']],
  ['nothing follows the end', ['data: a\n\ndata: [DONE]\n\ndata: b\n\n', 'data: c\n\n'], ['a']],
  ['other pieces and an unfinished one are no text', [': still here\n\nevent: x\n\ndata: a\n\ndata: b'], ['a']],
])('%s', async (_what, arrivals, expected) => {
  const body = new ReadableStream<string>({
    start(stream) {
      for (const arrival of arrivals) stream.enqueue(arrival)
      stream.close()
    },
  })
  const texts: string[] = []
  for await (const text of readPieces(body)) texts.push(text)
  expect(texts).toEqual(expected)
})
