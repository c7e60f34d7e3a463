/*
 * Tests the two ways in which the assistant reads text. `aiParse` turns a sentence into the values
 * of a new record, and the stream answers a question from the records, piece by piece. The first
 * goes through `call`; the second calls `answer` itself, to get hold of the pieces as they come.
 */
import { expect, test } from 'vitest'
import { type FileReply, separate } from './call.ts'
import { answer } from './gateway.ts'
import { call, signIn } from './testing.ts'

const customer = '佛山远科集团有限公司'

/**
 * Matches a product's full name followed by a space and a code, such as '减速机 AB-12'. The sentences
 * below may use a shorter word: 电机 has to find 伺服电机.
 */
const product = (name: string) => expect.stringMatching(new RegExp(`^${name} \\w+-\\d+$`))

// `toEqual` compares whole replies, so a value that was read by mistake fails as well. Only the
// order date of the first case is matched by its form, because the sentence names no date.
test.each([
  ['SalesOrder', `给${customer}下单，电机 3 台，轴承 20 个`, {
    mainData: { accountId: customer, orderDate: expect.stringMatching(/^\d{4}-\d\d-\d\d$/) },
    detailData: [{ productId: product('伺服电机'), c__shuliang: '3' }, { productId: product('深沟球轴承'), c__shuliang: '20' }],
  }],
  ['SalesOrder', '减速机2台触摸屏5个\n2027年1月5日交货，结算方式：货到付款', {
    mainData: { c__jiaohuoriqi: '2027-01-05', c__jiesuanfangshi: '货到付款' },
    detailData: [{ productId: product('减速机'), c__shuliang: '2' }, { productId: product('触摸屏'), c__shuliang: '5' }],
  }],
  ['Account', '客户名称：云帆科技，公司电话：0571-88886666', { mainData: { accountName: '云帆科技', phone: '0571-88886666' }, detailData: [] }],
])('a new %s is read out of "%s"', async (entityName, text, expected) => {
  const token = await signIn()
  expect((await call('POST /gw/ai/aiParse', { token, body: { text, images: [], entityName } })).data).toEqual(expected)
})

test('the assistant answers from the records that the user may see, in small pieces', async () => {
  async function ask(phone: string, question: string) {
    const { content } = await answer({ method: 'POST', path: '/stream', ...separate({ loginToken: await signIn(phone) }, { question }), origin: '' })
    const pieces: string[] = []
    for await (const piece of (content as FileReply).content as AsyncIterable<string>) pieces.push(piece)
    expect(pieces.length).toBeGreaterThan(5)
    // Each piece loses its two closing characters and the `data: ` at the start of its lines:
    // 'data: a\ndata: b\n\n' becomes 'a\nb'.
    return pieces.map(piece => piece.slice(0, -2).replace(/^data: /gm, '')).join('')
  }
  // The same question by another user must not give this total. The `s` flag lets `.*` run across
  // line breaks up to the closing mark.
  expect(await ask('13800000001', '一共有多少客户？')).toMatch(/^目前有 \*\*3000\*\* 条客户.*\[DONE\]$/s)
  expect(await ask('13800000002', '一共有多少客户？')).not.toContain('**3000**')
  expect(await ask('13800000001', `${customer}的电话`)).toMatch(/公司电话：0571-\d+/)
})
