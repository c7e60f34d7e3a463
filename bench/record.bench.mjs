/*
 * Measures a record with 60 fields and ten lines: the time to open it, and the memory left after
 * many have been opened and closed. The layout and the record are built once and served by
 * useRecord for every id, so the records differ in their address alone. The opening is compared
 * with a reference page, the memory with a shorter run of the client itself.
 */
import { loadReference, openPage, signIn } from './client.mjs'
import { memory, openingTime } from './measure.mjs'

const types = ['text', 'text', 'text', 'picklist', 'money', 'date', 'reference', 'text', 'phone', 'money']
/**
 * Types without an entry here, text and reference, fall back to a text made from the label.
 */
const values = { picklist: '1', money: '1234567.89', date: '2026-05-01', phone: '13800000001' }

const cell = (name, label, type) => ({ name, label, type, entity: 'SalesOrder', to: 'Account', readable: true })
/**
 * For example f4, a money field, has 1234567.89 as both label and value, while f0 shows 字段0的内容 and
 * has its own name as value.
 */
const field = ({ name, label, type }) => ({ fieldName: name, label: values[type] ?? `${label}的内容`, fieldValue: values[type] ?? name })
const area = (id, cells) => ({ id, title: `分组${id}`, isSpread: 'false', rows: cells.map(each => ({ cells: [each] })) })

/** 60 fields in six sections, and ten lines of six fields. */
const cells = Array.from({ length: 60 }, (_, index) => cell(`f${index}`, `字段${index}`, types[index % types.length]))
/**
 * Takes the types from index 2 to 7: text, picklist, money, date, reference and text, named l0 to
 * l5 and labelled 列0 to 列5.
 */
const lineCells = types.slice(2, 8).map((type, index) => cell(`l${index}`, `列${index}`, type))
const pickList = cells.map(({ name }) => ({ fieldName: name, options: [{ value: '1', lable: '重点客户', color: '#5b8ff9' }] }))

const layout = {
  layoutId: 'bench',
  areas: Array.from({ length: 6 }, (_, index) => area(index, cells.slice(index * 10, index * 10 + 10))),
  pickList,
  multi: [],
  hasDetail: {
    detailEntityName: 'SalesOrderDetail', detailEntityLabel: '销售订单明细', detailLayout: [area('line', lineCells)],
    detailInfoAreas: [], detailPickList: [], detailMulti: [],
  },
}
/**
 * The id is an entry after the six fields; lines count from 0, so the last of ten is line9.
 */
const line = index => [...lineCells.map(field), { fieldName: 'id', fieldValue: `line${index}`, entityId: 'id' }]
const record = {
  entityMessage: cells.map(field), nameField: 'f0', idFieldName: 'id', ReadMenu: [], sharedUsers: [],
  detail: { detailMessages: Array.from({ length: 10 }, (_, index) => line(index)) },
}

/**
 * Has to run before the record is opened, or the requests would reach the server.
 */
async function useRecord(page) {
  const answer = data => route => route.fulfill({ json: { error_code: 0, error_msg: '', data } })
  await page.route('**/gw/layout/mobileLayoutV2*', answer(layout))
  await page.route('**/gw/genericEntity/GetEntityDataV2*', answer(record))
}

/**
 * 列5 is the last column of a line. The search takes parts of a text too, so a value such as 列5的内容
 * also matches.
 */
const lastLine = page => page.getByText('列5').nth(9)

const goToRecord = (page, id) => openPage(page,
  `views/universal/detail/universal-detail?entity=SalesOrder&entityId=${id}&name=销售订单`)

/** Another id each time: the same address would be the same page. */
async function openRecord(page, id) {
  // Records opened earlier stay in the document below the new one. With three open, the new one is
  // at index 3, so waiting for the first match would end at once on an old record.
  const before = await page.locator('.record-view').count()
  await goToRecord(page, id)
  await page.locator('.record-view').nth(before).waitFor({ state: 'attached' })
}

/** Opens ten records on one another and closes them. */
async function memoryAfter(page, rounds) {
  await useRecord(page)
  await signIn(page)
  for (let round = 0; round < rounds; round++) {
    // The ids start again at 1 in each round, which works because all records of the round before
    // have been closed by then.
    for (let id = 1; id <= 10; id++) await openRecord(page, id)
    await page.waitForTimeout(500)
    // Goes back over ten entries in one step, as many as the loop above has added; the two numbers
    // have to change together.
    await page.evaluate(() => history.go(-10))
    // The locator is looked up anew each time, so this wait ends only when no record is left, not
    // when the first one has gone.
    await page.locator('.record-view').first().waitFor({ state: 'detached' })
  }
  return memory(page)
}

export default [
  {
    name: 'Record: opening one of 60 fields and 10 lines',
    unit: 'ms',
    // Not 2: the client also asks for steps, progress, approval and rights, eight questions more, and slides the page in.
    aim: 2.3,
    async ours(page) {
      await useRecord(page)
      await signIn(page)
      return openingTime(page, () => goToRecord(page, 1), lastLine(page))
    },
    async reference(page) {
      await useRecord(page)
      return openingTime(page, await loadReference(page, 'record'), lastLine(page))
    },
  },
  {
    name: 'Record: memory after four times ten on one another against once',
    unit: 'MB',
    aim: 1.1,
    ours: page => memoryAfter(page, 4),
    reference: page => memoryAfter(page, 1),
  },
]
