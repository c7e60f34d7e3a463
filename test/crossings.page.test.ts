/*
 * Lets two people edit the same document at once and checks what the second save leaves on the
 * server. cross() carries nearly all of this: it opens two forms of one record, applies theirs and
 * ours, saves the first and then the second, and reads the record afresh. What one side alone has
 * changed must survive the other's save, along with the values that follow from it; where both
 * touched the same thing, the tests fix who wins, and which notice the second user reads. A save
 * that raises a notice stays open until the notice is dismissed, which save() and readNotice()
 * take care of. The last two tests arrange their forms themselves, for ten saves in a row and for
 * receipts.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { effectScope } from 'vue'
import { manager, prepareReply, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { plainText } from '@/fields/control.ts'
import { entryOf } from '@/fields/serialNumbers/entries.ts'
import { valuesOf } from '@/form/controls.ts'
import { trade } from '@/record/families/trade/index.ts'
import type { RecordFamily } from '@/record/family.ts'
import type { OpenForm } from '@/record/form/openForm.ts'
import { queryStored, type StoredRow } from '@/services/advQuery.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'
import { req_genericEntityGetEntityData, req_universalEntityUpdate } from '@/services/universal/records.ts'
import { getSerialNumber } from '@/services/universal/trade.ts'
import { moneyKinds } from '@/store/modules/home/addWater/kinds.ts'
import { createMoneyForm } from '@/store/modules/home/addWater/moneyForm.ts'
import { saveMoney } from '@/store/modules/home/addWater/saveMoney.ts'

/** Two people have the same document open; `ours` is saved after `theirs`. */
interface Crossing {
  entity?: string
  family?: RecordFamily
  /**
   * Works on a form of its own, which is also saved first. It may be async: cross awaits it before
   * ours begins.
   */
  theirs(form: OpenForm): unknown
  ours(form: OpenForm): unknown
  /** What the second of them reads before the save goes on. */
  told?: string
}

const order = '005-100100420'

// Saves of one test must not reach the next, so each begins anew; tests that need the other
// company call startAfresh once more.
beforeEach(() => startAfresh(manager))

const valuesIn = (fields: { fieldName: string; fieldValue?: string }[]) => Object.fromEntries(fields.map(field => [field.fieldName, field.fieldValue]))

async function read(entity: string, id: string) {
  const { data } = await req_genericEntityGetEntityData(entity, id)
  // Stored values are strings, such as 900.00 for a price, and the tests compare them as such;
  // lines holds one object of this kind for each line.
  return { ...valuesIn(data.entityMessage), lines: data.detail!.detailMessages.map(valuesIn) } as Record<string, string> & { lines: Record<string, string>[] }
}

const list = async (entity: string, fields: string) => (await req_advReferenceList(entity, fields, 1, [])).data.data

async function choose(form: OpenForm, field: string, id: string, line?: string) {
  // The id in g_fieldValue is what counts; g_value is a label for show. The cause sets a choice
  // apart from typing, and settle waits for the values that the choice brings along.
  form.change({ field, line }, { g_value: '新选择', g_fieldValue: id }, { cause: 'chosen' })
  await form.settle()
}

async function save(form: OpenForm, told?: string) {
  // Not awaited yet: with a notice on the screen the save stays open until it is dismissed, so
  // awaiting it first would never end.
  const saving = form.save()
  if (told) await readNotice(told)
  return saving
}

async function readNotice(text: string) {
  await expect.element(page.getByText(text)).toBeVisible()
  await page.getByRole('dialog', { name: '提醒' }).filter({ hasText: text }).getByRole('button').click()
  await expect.element(page.getByText(text)).not.toBeInTheDocument()
}

async function cross(id: string, { entity = 'SalesOrder', family, theirs, ours, told }: Crossing) {
  // Both forms are opened before either changes anything, so the second one works from values that
  // the first save makes outdated.
  const first = await openForm(entity, { family, purpose: 'edit', id })
  const second = await openForm(entity, { family, purpose: 'edit', id, isSecond: true })
  await theirs(first)
  await ours(second)
  // save gives null when nothing was saved; then there would have been no crossing to test.
  expect(await save(first)).not.toBeNull()
  const saved = await save(second, told)
  // The stored fields are at the top level, next to both forms and the result of the second save,
  // so a test can match fields directly and go on with second.
  return Object.assign(await read(entity, id), { first, second, saved })
}

/**
 * A change with no bearing on products or prices: when this is ours, the other values must stay as
 * theirs left them.
 */
const writeRemark = (form: OpenForm) => form.change({ field: form.entity === 'SalesOrder' ? 'description' : 'c__beizhu' }, '加急')

/** Products by how the warehouse keeps them: 普通, 批号, 序列号. */
const productsKept = async (how: string) =>
  (await list('Product', 'c__guanlifangshi,price,c__danwei')).filter(({ c__guanlifangshi }) => c__guanlifangshi === how)

/**
 * Forms address lines by key, not by stored id, because a new line has no id yet.
 */
const lineOf = (form: OpenForm) => form.lines.list[0]!.key

test('a day that was agreed on stays', async () => {
  const { c__jiaohuoriqi } = await read('SalesOrder', order)
  const after = await cross(order, {
    async theirs(form) {
      form.change({ field: 'orderDate' }, '2020-05-01')
      // A script does this.
      await expect.poll(() => form.control({ field: 'c__jiaohuoriqi' })!.g_fieldValue).toBe('2020-05-15')
      // Set after the script has answered with a day two weeks later, or the script would
      // overwrite it. The second save must not bring 2020-05-15 back either.
      form.change({ field: 'c__jiaohuoriqi' }, c__jiaohuoriqi!)
    },
    ours: writeRemark,
  })
  expect(after).toMatchObject({ orderDate: '2020-05-01', c__jiaohuoriqi, description: '加急' })
})

test('a price that was agreed on for a scanned product stays, and no line comes or goes', async () => {
  const { lines } = await read('SalesOrder', order)
  const [product] = (await list('Product', 'c__chanpintiaoma,c__zhuangtai')).filter(({ id, c__zhuangtai }) => c__zhuangtai === '在售' && id !== lines[0]!.productId)
  const after = await cross(order, {
    async theirs(form) {
      form.change({ field: 'c__saoma', line: lineOf(form) }, product!.c__chanpintiaoma!, { cause: 'chosen' })
      await form.settle()
      // Typed once the product has settled, so that a price which comes with the product cannot
      // replace it.
      form.change({ field: 'c__danjia', line: lineOf(form) }, '900')
      form.lines.list.filter(({ id }) => !id).forEach(form.lines.remove)
    },
    ours: writeRemark,
  })
  expect([after.lines.length, after.second.lines.list.length]).toEqual([lines.length, lines.length])
  expect(after.lines[0]).toMatchObject({ c__saoma: product!.c__chanpintiaoma, productId: product!.id, c__danjia: '900.00' })
})

test('what a colleague saves while a save is on its way stays', async () => {
  const after = await cross(order, {
    theirs: form => form.change({ field: 'c__danjia', line: lineOf(form) }, '77'),
    ours(form) {
      writeRemark(form)
      form.change({ field: 'c__shuliang', line: lineOf(form) }, '3')
      // Runs in the middle of the save and writes to the server past both forms: 78 arrives after
      // the form has taken over 77.
      form.onSave(async () => !!await req_universalEntityUpdate('SalesOrderDetail', form.lines.list[0]!.id, { c__danjia: '78' }))
    },
  })
  expect(after.lines[0]).toMatchObject({ c__danjia: '78.00', c__shuliang: '3', c__jine: '234.00' })
  // By then, the form knew the first price, and had worked the amount out anew.
  expect(after.second.control({ field: 'c__jine', line: lineOf(after.second) })!.g_fieldValue).toBe('231.00')
})

test('of two customers, the last one stays, with all that belongs to it', async () => {
  const customers = await list('Account', 'c__jiagebiao')
  const [dear, usual] = ['战略价', '标准价'].map(name => customers.find(({ c__jiagebiao }) => c__jiagebiao === name)!.id)
  const after = await cross(order, {
    theirs: form => choose(form, 'accountId', dear!),
    ours: form => choose(form, 'accountId', usual!),
    told: '客户以您的为准，同事填写的',
  })
  const { data } = await req_genericEntityGetEntityData('Account', usual!)
  expect(after).toMatchObject({ accountId: usual, c__jiagebiao: valuesIn(data.entityMessage).c__jiagebiao, c__youhui: '0' })
  // With a discount of 0 the total is the plain sum of number times price; a precision of 0 digits
  // allows a difference below 0.5.
  expect(Number(after.total)).toBeCloseTo(after.lines.reduce((total, { c__shuliang, c__danjia }) => total + Number(c__shuliang) * Number(c__danjia), 0))
})

test.each([
  ['chose the same records', async (form: OpenForm, customer: string, product: string) => {
    await choose(form, 'accountId', customer)
    await choose(form, 'productId', product, lineOf(form))
  }],
  ['entered something else there', async (form: OpenForm, _customer: string, _product: string) => {
    await choose(form, 'c__jiagebiao', (await list('e__jgb', 'c__mingcheng')).find(({ c__mingcheng }) => c__mingcheng === '协议价')!.id)
    form.change({ field: 'c__danwei', line: lineOf(form) }, { g_value: '另一个单位', g_fieldValue: '2' }, { cause: 'chosen' })
  }],
])('what a user sets back by hand after a record has changed it stays, though a colleague %s', async (_what, theirs) => {
  const { lines: [line], c__jiagebiao = '', c__youhui = '' } = await read('SalesOrder', order)
  const customer = (await list('Account', 'c__jiagebiao')).find(each => each.c__jiagebiao === '战略价')!.id
  const products = await list('Product', 'c__danwei')
  // A product with another unit than the present one, so that choosing it is sure to bring a unit
  // that the user then has to set back.
  const product = products.find(({ c__danwei }) => c__danwei !== products.find(({ id }) => id === line!.productId)!.c__danwei)!.id
  const after = await cross(order, {
    theirs: form => theirs(form, customer, product),
    async ours(form) {
      await choose(form, 'accountId', customer)
      // From here on the user restores what the choice of a customer changed; the same follows for
      // the product. The values equal those that the form was opened with, so comparing old and
      // new would not reveal them as entries of the user.
      await choose(form, 'c__jiagebiao', c__jiagebiao)
      form.change({ field: 'c__youhui' }, c__youhui)
      await choose(form, 'productId', product, lineOf(form))
      await choose(form, 'c__danwei', line!.c__danwei!, lineOf(form))
      form.change({ field: 'c__danjia', line: lineOf(form) }, line!.c__danjia!)
    },
  })
  expect(after).toMatchObject({ accountId: customer, c__jiagebiao, c__youhui })
  const { c__danwei, c__danjia, c__jine } = line!
  expect(after.lines[0]).toMatchObject({ productId: product, c__danwei, c__danjia, c__jine })
  // Some servers store the amount as they get it.
  expect(after.second.control({ field: 'c__jine', line: lineOf(after.second) })!.g_fieldValue).toBe(c__jine)
})

test.each([
  ['SalesOrder', 'productId', undefined, undefined],
  ['e__cgdd', 'c__chanpinmingcheng', teaShop, trade],
])('of two products in a line of %s, the last one stays, with unit, rate and price as its user saw them', async (entity, field, company, family) => {
  if (company) await startAfresh(manager, company)
  const [{ id } = { id: '' }] = entity === 'SalesOrder' ? [{ id: order }] : await list(entity, 'createdOn')
  const { lines: [line] } = await read(entity, id)
  const [first, second] = (await list('Product', 'createdOn')).filter(product => product.id !== line![field])
  let seen = {}
  const after = await cross(id, {
    entity, family,
    theirs: form => choose(form, field, first!.id, lineOf(form)),
    async ours(form) {
      await choose(form, field, second!.id, lineOf(form))
      // Taken before the save, without the generated values; the stored line must agree with it,
      // whichever product the colleague put there.
      seen = valuesOf(form.lines.list[0]!.controls.filter(({ isGenerated }) => !isGenerated))
    },
    told: '产品以您的为准，同事填写的',
  })
  expect(seen).toMatchObject({ [field]: second!.id })
  expect(after.lines[0]).toMatchObject(seen)
})

test('a line that was copied is taxed as the invoice that a colleague chose meanwhile; one that a colleague taxed stays so', async () => {
  await startAfresh(manager, teaShop)
  const { id } = (await list('e__cgdd', 'createdOn'))[0]!
  const { lines } = await read('e__cgdd', id)
  const after = await cross(id, {
    entity: 'e__cgdd',
    family: trade,
    async theirs(form) {
      form.change({ field: 'c__fapiaoleixing' }, '不开票')
      await form.settle()
      // Typed after the invoice type has settled, so that this rate differs from the 0 that the
      // type gives.
      form.change({ field: 'c__shuilv', line: lineOf(form) }, '9')
    },
    ours: form => form.lines.copy(form.lines.list[0]!),
  })
  // With two lines before, this is 9, 0, 0: the first keeps the colleague's rate, while the second
  // line and the copy follow the invoice type, although the line that was copied ends with 9.
  expect(after.lines.map(({ c__shuilv }) => c__shuilv)).toEqual(['9', ...lines.map(() => '0')])
})

test('an invoice that came with a supplier taxes the lines, whatever rate a colleague left there', async () => {
  await startAfresh(manager, teaShop)
  const [{ id } = { id: '' }] = await list('e__cgdd', 'createdOn')
  const { c__gongyingshang, lines } = await read('e__cgdd', id)
  const [supplier] = (await list('e__gys', 'createdOn')).filter(each => each.id !== c__gongyingshang)
  // Stands for what a supplier brings along: choosing one fills c__fapiaoleixing with 1, the value
  // labelled 不开票.
  const invoice = { destName: 'c__fapiaoleixing', destValue: '1', destLabel: '不开票' }
  const after = await cross(id, {
    entity: 'e__cgdd',
    family: trade,
    theirs: form => form.change({ field: 'c__fapiaoleixing' }, '普通发票'),
    async ours(form) {
      await prepareReply({ path: '/gw/entity/GetEntityFieldMappingManager', reply: { error_code: 0, data: [invoice] } })
      await choose(form, 'c__gongyingshang', supplier!.id)
    },
    told: '供应商以您的为准，同事填写的发票类型没有保留',
  })
  expect(after).toMatchObject({ c__gongyingshang: supplier!.id, c__fapiaoleixing: '1' })
  expect(after.lines.map(({ c__shuilv }) => c__shuilv)).toEqual(lines.map(() => '0'))
})

test('a price that was typed for one product waits for a look at the other, which a colleague chose', async () => {
  const { lines: [line] } = await read('SalesOrder', order)
  const [other] = (await list('Product', 'price,c__zhuangtai')).filter(({ id, c__zhuangtai }) => id !== line!.productId && c__zhuangtai === '在售')
  const after = await cross(order, {
    theirs: form => choose(form, 'productId', other!.id, lineOf(form)),
    ours: form => form.change({ field: 'c__danjia', line: lineOf(form) }, '206500'),
    told: '销售订单明细1的产品已被同事更换为',
  })
  // Nothing of ours was stored: the price was meant for a product that is no longer in the line,
  // which now has the price of the new one.
  expect(after.saved).toBeNull()
  expect(after.lines[0]).toMatchObject({ productId: other!.id, c__danjia: other!.price })
  after.second.change({ field: 'c__danjia', line: lineOf(after.second) }, '2030')
  expect(await save(after.second)).not.toBeNull()
  expect((await read('SalesOrder', order)).lines[0]).toMatchObject({ productId: other!.id, c__danjia: '2030.00' })
})

test('a number that was typed for one unit waits for a look at the other, which a colleague chose', async () => {
  const { lines: [line] } = await read('SalesOrder', order)
  const unit = line!.c__danwei === '1' ? '2' : '1'
  const after = await cross(order, {
    theirs: form => form.change({ field: 'c__danwei', line: lineOf(form) }, { g_value: '另一个单位', g_fieldValue: unit }, { cause: 'chosen' }),
    ours: form => form.change({ field: 'c__shuliang', line: lineOf(form) }, '90'),
    told: '销售订单明细1的单位已被同事更换为',
  })
  expect(after.saved).toBeNull()
  // Saved again without typing anew: having read the notice, the user stands by 90 in the new
  // unit.
  expect(await save(after.second)).not.toBeNull()
  expect((await read('SalesOrder', order)).lines[0]).toMatchObject({ c__danwei: unit, c__shuliang: '90' })
})

/** Of the stock-outs, one with so many lines. */
async function stockOut(count: number) {
  for (const { id } of await list('e__ckjl', 'createdOn')) {
    const { lines } = await read('e__ckjl', id)
    if (lines.length === count) return { id, lines }
  }
  throw new Error(`There is no stock-out with ${count} lines`)
}

test('a batch that was chosen for another product stays', async () => {
  const { id } = await stockOut(2)
  const [oldest, ...batches] = await Promise.all((await list('e__kcmx', 'createdOn')).map(each => read('e__kcmx', each.id)))
  const { c__chanpin = '', c__kcmxId: c__pihao = '' } = batches.find(each => each.c__chanpin === oldest!.c__chanpin)!
  let chosen: string | undefined
  const after = await cross(id, {
    entity: 'e__ckjl',
    async theirs(form) {
      await choose(form, 'c__chanpin', c__chanpin, lineOf(form))
      // The product may bring a batch along. Of two batches of this product the test then takes
      // the other one, so the choice differs from what the form fills in by itself.
      const taken = form.control({ field: 'c__pihao', line: lineOf(form) })!.g_fieldValue
      await choose(form, 'c__pihao', taken === c__pihao ? oldest!.c__kcmxId! : c__pihao, lineOf(form))
      chosen = form.control({ field: 'c__pihao', line: lineOf(form) })!.g_fieldValue
    },
    ours: writeRemark,
  })
  expect(after).toMatchObject({ c__beizhu: '加急' })
  expect(after.lines[0]).toMatchObject({ c__chanpin, c__pihao: chosen })
})

test.each([
  ['a remark', writeRemark, undefined],
  ['another number', (form: OpenForm) => form.change({ field: 'c__shuliang', line: lineOf(form) }, '7'), '出库单明细1的产品已被同事更换，您填写的数量没有保存'],
])('who writes %s can save, though the only line has a product with serial numbers by now', async (_what, ours, told) => {
  const { id } = await stockOut(1)
  const [product] = await productsKept('序列号')
  const { data: { serialData: [number] } } = await getSerialNumber({ serialName: '', productId: product!.id, page: 0, pageSize: 5 })
  const after = await cross(id, {
    entity: 'e__ckjl',
    async theirs(form) {
      await choose(form, 'c__chanpin', product!.id, lineOf(form))
      form.change({ field: 'c__shuliang', line: lineOf(form) }, { ...plainText('1'), serialData: JSON.stringify([entryOf(number!.serialName)]) })
    },
    ours,
    told,
  })
  expect(after.saved).not.toBeNull()
  // The 7 is dropped with a notice and the one piece with its serial number stays; the save goes
  // on, whereas a price typed for another product stops it.
  expect(after.lines).toMatchObject([{ c__chanpin: product!.id, c__shuliang: '1' }])
})

/** Orders of which the goods can leave at once, with how many lines they have. */
async function ordersInStock() {
  const ordinary = (await productsKept('普通')).map(({ id }) => id)
  await Promise.all(ordinary.map(id => req_universalEntityUpdate('Product', id, { c__kucun: '9999' })))
  const orders = await Promise.all((await list('SalesOrder', 'createdOn')).map(async ({ id }) => ({ id, lines: (await read('SalesOrder', id)).lines })))
  // Products kept by batch or serial number would need a further choice in each line, so orders
  // with them are left out.
  return orders.filter(({ lines }) => lines.length > 1 && lines.every(({ productId }) => ordinary.includes(productId!)))
}

test.each([
  ['are there once', false, undefined],
  ['are those of the first, who had corrected them', true, '同事已选择同一销售订单，明细以同事的为准，您在其中的修改没有保存'],
])('the goods of an order that both chose %s', async (_what, corrects, told) => {
  const { id } = await stockOut(1)
  const [sold] = await ordersInStock()
  const after = await cross(id, {
    entity: 'e__ckjl',
    theirs: form => choose(form, 'c__dingdan', sold!.id),
    async ours(form) {
      await choose(form, 'c__dingdan', sold!.id)
      if (corrects) form.change({ field: 'c__shuliang', line: form.lines.list.at(-1)!.key }, '1')
    },
    told,
  })
  // slice(1) skips the line that was there before. The rest matches the order line by line, so
  // nothing came twice, and in the second case the correction to 1 is gone.
  expect(after.lines.slice(1).map(({ c__chanpin, c__shuliang }) => [c__chanpin, c__shuliang]))
    .toEqual(sold!.lines.map(({ productId, c__shuliang }) => [productId, c__shuliang]))
})

test('of two orders in a stock-out, the last one stays, and its user knows of the goods of the other', async () => {
  const { id } = await stockOut(1)
  const [one, other] = await ordersInStock()
  const after = await cross(id, {
    entity: 'e__ckjl',
    theirs: form => choose(form, 'c__dingdan', one!.id),
    ours: form => choose(form, 'c__dingdan', other!.id),
    told: `同事新增的${one!.lines.length}条明细仍然保留`,
  })
  expect(after).toMatchObject({ c__dingdan: other!.id })
  // No line is thrown away: the one from before, those that the colleague's order brought and
  // those of ours.
  expect(after.lines).toHaveLength(1 + one!.lines.length + other!.lines.length)
})

test('ten saves turn by turn, each by somebody who opened the order before the last one', async () => {
  const { lines } = await read('SalesOrder', order)
  const changes: ((form: OpenForm, turn: number) => void)[] = [
    (form, turn) => form.change({ field: 'c__shuliang', line: lineOf(form) }, String(turn)),
    (form, turn) => form.change({ field: 'c__danjia', line: lineOf(form) }, String(turn * 100)),
    (form, turn) => form.change({ field: 'c__youhui' }, String(turn)),
    (form, turn) => form.change({ field: 'c__shuliang', line: form.lines.copy(form.lines.list[0]!).key }, String(turn)),
  ]
  let form = await openForm('SalesOrder', { purpose: 'edit', id: order })
  for (let turn = 1; turn <= 10; turn++) {
    // Opened before the present form saves, so each form lacks the last save when its own turn
    // comes.
    const next = await openForm('SalesOrder', { purpose: 'edit', id: order, isSecond: true })
    // turn % 4 picks the change: turns 4 and 8 set the number, 1, 5 and 9 the price, 2, 6 and 10
    // the discount, and 3 and 7 copy the first line. Hence two more lines, a number of 8, a price
    // of 900 and a discount of 10 in the end.
    changes[turn % 4]!(form, turn)
    expect(await form.save()).not.toBeNull()
    form = next
  }
  const after = await read('SalesOrder', order)
  expect(after).toMatchObject({ c__youhui: '10' })
  expect(after.lines).toHaveLength(lines.length + 2)
  expect(after.lines[0]).toMatchObject({ c__shuliang: '8', c__danjia: '900.00' })
  // A discount of 10 leaves nine tenths: the first line counts 8 × 900 × 0.9 = 6480.
  const due = after.lines.reduce((total, { c__shuliang, c__danjia }) => total + Number(c__shuliang) * Number(c__danjia) * 0.9, 0)
  expect(Number(after.total)).toBeCloseTo(due)
})

test('a receipt keeps the customer and the order that a colleague chose, and none of another customer', async () => {
  // The money form is made outside an application here, so its stores need a Pinia that is set
  // active by hand.
  setActivePinia(createPinia())
  const [{ id: receipt } = { id: '' }] = await list('ReturnMoneyRecord', 'createdOn')
  const now = () => read('ReturnMoneyRecord', receipt)
  const open = async () => {
    const money = effectScope(true).run(() => createMoneyForm(moneyKinds[0]!, () => [], receipt))!
    await money.load()
    return money
  }
  const before = await now()
  // Keeps the first order of each customer and leaves out the receipt's own, so one and other
  // differ from it and from each other in their customer.
  const [one, other] = (await queryStored({ entity: 'SalesOrder', fields: 'orderId,accountId', size: 20 })).data!
    .filter(({ accountId }, index, all) => accountId !== before.accountId && all.findIndex(order => order.accountId === accountId) === index)
  const change = ({ orderId, accountId }: Partial<StoredRow>) => req_universalEntityUpdate('ReturnMoneyRecord', receipt, { orderId: String(orderId), accountId: String(accountId) })

  // Companies with the older fields have both.
  await prepareReply({ path: '/gw/metadata/field', times: 6, reply: { data: [] } })
  // All three are opened before the colleague's change, so each starts from the earlier customer
  // and order.
  const [remark, order, customer] = [await open(), await open(), await open()]
  await change(one!)
  remark.form.change({ field: 'remark' }, '加急')
  expect(await saveMoney(remark)).toBe(true)
  expect(await now()).toMatchObject({ orderId: one!.orderId, accountId: one!.accountId, remark: '加急' })

  order.form.change({ field: 'orderId' }, { g_value: '另一个', g_fieldValue: String(other!.orderId) }, { cause: 'chosen' })
  const saving = saveMoney(order)
  await readNotice('关联客户已被同事更换，您填写的关联订单没有保存')
  // The save goes through without the order, since an order of another customer does not fit the
  // one that the colleague chose.
  expect(await saving).toBe(true)
  expect(await now()).toMatchObject({ orderId: one!.orderId, accountId: one!.accountId, remark: '加急' })

  // Who chose another customer by mistake, and went back, leaves the order that a colleague chose.
  for (const accountId of [other!.accountId, one!.accountId]) {
    customer.form.change({ field: 'accountId' }, { g_value: '新选择', g_fieldValue: String(accountId) }, { cause: 'chosen' })
  }
  // No notice is read here; one would keep the save open and the test from finishing.
  expect(await saveMoney(customer)).toBe(true)
  expect(await now()).toMatchObject({ orderId: one!.orderId, accountId: one!.accountId })
})
