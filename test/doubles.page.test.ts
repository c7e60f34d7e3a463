/*
 * Checks when a save asks about doubles, meaning other records with equal values, and when it goes
 * through silently. The tests change a form object in code and call its save, while the question,
 * if there is one, is answered by clicking on the page. A save that will ask is therefore kept as
 * a pending promise until the button is pressed. It resolves to the id and the kind of save, or to
 * null when the user turns back.
 */
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { manager, prepareReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { customer } from '@/record/families/customer.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'

const payment = 'e__fkjl'

beforeEach(() => startAfresh(manager, teaShop))

/** Several payments of the tea shop share each summary. */
async function openPayment() {
  const { data } = await req_advReferenceList(payment, 'c__zhaiyao', 1, [])
  const { id, c__zhaiyao: summary } = data.data[0]!
  // Picks the first summary on the page that differs from the edited one: with A, A, B the form
  // opens on the first A and other is B. If all were equal, this would throw.
  const other = data.data.find(({ c__zhaiyao }) => c__zhaiyao !== summary)!.c__zhaiyao!
  return { id, other, form: await openForm(payment, { purpose: 'edit', id }) }
}

async function stored(id: string) {
  const { data } = await req_genericEntityGetEntityData(payment, id)
  return Object.fromEntries(data.entityMessage.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
}

test('a payment that had doubles before is changed without a question, unless it gets others', async () => {
  const { id, other, form } = await openPayment()
  form.change({ field: 'c__zhichujine' }, '123.45')
  // Drops the requests made while the form was opening, so that the count below covers this save
  // alone.
  performance.clearResourceTimings()
  expect(await form.save()).toEqual({ id, how: 'updated' })
  expect(await stored(id)).toMatchObject({ c__zhichujine: '123.45' })
  // Without this, servers refuse what has doubles.
  expect(performance.getEntriesByType('resource').filter(({ name }) => name.includes('force_update=true'))).toHaveLength(1)

  const again = await openForm(payment, { purpose: 'edit', id })
  again.change({ field: 'c__zhaiyao' }, other)
  // Not awaited, because save stays pending until the question is answered; awaiting it here would
  // block the click that answers it.
  const saving = again.save()
  await expect.element(page.getByText(other).first()).toBeVisible()
  // That would change another payment.
  expect(page.getByRole('button', { name: '覆盖此数据' }).elements()).toEqual([])
  await page.getByRole('button', { name: '返回修改' }).click()
  expect(await saving).toBeNull()
})

test('a customer who shared the phone with another one before may take that one\'s name, too', async () => {
  const { data } = await req_advReferenceList('Account', 'accountName', 1, [])
  const [one, other] = data.data as [{ id: string }, { id: string; accountName: string }]
  // Both records are given the same phone on the server before the form opens, so the form meets
  // them as doubles that existed already.
  for (const { id } of [one, other]) await req_universalEntityUpdate('Account', id, { phone: '0571-88880000' })
  const form = await openForm('Account', { family: customer, purpose: 'edit', id: one.id })
  form.change({ field: 'accountName' }, other.accountName)
  expect(await form.save()).toEqual({ id: one.id, how: 'updated' })
})

test.each([
  ['names one of them', { reply: answerWith('旧的') }, ['新的']],
  ['refuses what was stored', { reply: { success: false, msg: '“收款人”不能为空' } }, ['旧的', '新的']],
  ['knew none', { reply: { data: { isRepeat: false } } }, ['旧的', '新的']],
  ['says nothing', { status: 502 }, []],
])('of two doubles, a stored payment asks about the new ones; its server, asked about those from before, %s', async (_what, before, asked) => {
  const { form } = await openPayment()
  form.change({ field: 'c__zhichujine' }, '123.45')
  const path = '/gw/checking/checkRepeat'
  // The replies are used in this order: the first lists the doubles of the changed payment, the
  // second those it had before. The first row leaves 旧的 and 新的 without 旧的, so 新的 is asked about. A
  // refusal or no repeat takes nothing away, and a 502 ends the save with a mere notice.
  await prepareReply({ path, reply: answerWith('旧的', '新的') })
  await prepareReply({ path, ...before })
  const saving = form.save()
  const button = page.getByRole('button', { name: asked.length ? '继续保存' : '确认' }).last()
  await expect.element(button).toBeVisible()
  // The anchors match only elements whose whole text is one of the two words, so surrounding text
  // is not counted.
  expect(page.getByText(/^(旧的|新的)$/).elements().map(({ textContent }) => textContent)).toEqual(asked)
  await button.click()
  expect(!!await saving).toBe(asked.length > 0)
  // The next one has a question of its own.
  await expect.element(button).not.toBeInTheDocument()
})

/**
 * Has to be a function declaration: the table above calls it while the module is still being
 * evaluated, when a const would not be initialized yet.
 */
function answerWith(...summaries: string[]) {
  const data = summaries.map(value => ({ rrb: { fields: [{ fieldName: 'c__fkjlId', value }, { fieldName: 'c__zhaiyao', fieldLabel: '摘要', value }] } }))
  return { data: { isRepeat: true, save: true, cover: true, repeatData: { title: { c__zhaiyao: '摘要' }, data } } }
}
