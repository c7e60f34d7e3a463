/*
 * Drives the product list through the rendered client and checks what a user sees after each
 * click. Three scenarios start from `openProducts`, which opens the list and waits until it has
 * loaded; the clerk scenario opens the client itself because it needs another user. Server
 * failures are staged with `prepareReply` just before the click that sends the request, and the
 * same click is then repeated to show recovery.
 */
import { expect, test } from 'vitest'
import { clerk, openClient, prepareReply } from './client.ts'
import { req_genericEntityGetEntityData } from '@/services/universal/records.ts'

const list = 'views/product/index?entity=Product'

async function openProducts() {
  const client = await openClient(list)
  const button = (name: string) => client.screen.getByRole('button', { name, exact: true })
  const field = (name: string) => client.screen.getByRole('textbox', { name, exact: true })
  await client.shows('共82笔记录')
  // `record` is a function because the hash changes as the test navigates: it reads the id at the
  // moment of the call, so `#detail?entityId=7` gives `7`. Call it only on a page whose hash
  // carries an `entityId`.
  return { ...client, button, field, record: () => new URLSearchParams(client.window().location.hash.split('?')[1]).get('entityId')! }
}

test('a product is found by its class, and its price corrected on the spot', async () => {
  const { button, field, shows, window } = await openProducts()
  const cards = () => [...window().document.querySelectorAll<HTMLElement>('.entity-list .record-card')]
  /** The cards answer a question when each of them has one of these, and each of these is on one of them. */
  const showOnly = (...answers: RegExp[]) => expect.poll(() => {
    const texts = cards().map(({ textContent }) => textContent)
    // Both directions matter: the first half rejects a stray card, the second rejects an empty
    // list or an answer that no card shows.
    return texts.every(text => answers.some(answer => answer.test(text))) && answers.every(answer => texts.some(text => answer.test(text)))
  }).toBe(true)

  await showOnly(/在售/)
  await button('驱动控制').click()
  await showOnly(/伺服电机/, /变频器/, /可编程控制器/, /触摸屏/)
  await button('可编程控制器').click()
  await showOnly(/可编程控制器/)
  await button('缺货或停售').click()
  // `textContent` runs label, value and next label together, so the trailing 状态 pins the stock to
  // exactly 0; a stock of 10 reads 库存数量10状态 and does not match.
  await showOnly(/库存数量0状态/, /停售/)
  await expect.element(button('全部').last()).toHaveAttribute('aria-current', 'true')

  await button('排序').click()
  await button('标准单价').click()
  await button('升序 ↑').click()
  await shows('标准单价 ↑')
  await expect.poll(() => cards().length).toBeGreaterThan(4)
  const name = cards()[1]!.querySelector('strong')!.textContent
  cards()[1]!.click()
  await shows('产品详情')
  await button('更多操作').click()
  await button('编辑').click()
  await field('标准单价*').fill('1')
  await button('保存').click()
  await shows('标准单价不能低于成本价')
  await field('标准单价*').fill('5000')
  // 5000 plus 13 percent is 5650, and it must appear before the form is saved.
  await shows('5,650')
  await button('保存').click()
  await shows('更新数据成功')
  await shows('产品详情')
  // The form closes by itself; a step back in the same moment could get lost.
  await expect.poll(() => window().location.hash).toContain('product-detail')
  window().history.back()
  await expect.poll(() => cards()[1]!.textContent).toContain('5,000')
  expect(cards()[1]!.textContent).toContain(name)
})

test('a copy stands in the place of its form and goes into approval; a step changes what was typed, and nothing else', async () => {
  const { screen, button, field, shows, record } = await openProducts()
  await screen.getByText('伺服电机 YS800-54').click()
  await button('更多操作').click()
  await button('复制').click()
  await field('产品名称*').fill('伺服电机 大惯量')
  await button('保存').click()
  await shows('产品详情')
  await expect.element(button('审核提交')).toBeVisible()

  const fields = async () => {
    const { data } = await req_genericEntityGetEntityData('Product', record())
    return Object.fromEntries(data.entityMessage.map(({ fieldName, fieldValue }) => [fieldName, fieldValue]))
  }
  const before = await fields()
  await screen.getByRole('button', { name: '调价' }).click()
  await field('调价说明').fill('原材料上涨')
  // Only the first save meets this 500; the second click goes through with the text still in the
  // field.
  await prepareReply({ path: '/gw/workFlow/dealWorkFlow', status: 500 })
  await button('保存').click()
  await shows('没有保存，请再次提交')
  await expect.element(field('调价说明')).toHaveValue('原材料上涨')
  await button('保存').click()
  await shows('更新数据成功')
  // Comparing the whole record catches a step that touches any other field; `modifiedOn` merely
  // has to be present.
  expect(await fields()).toEqual({ ...before, modifiedOn: expect.anything(), c__tiaojiashuoming: '原材料上涨' })
})

test('a class is chosen once all of it is known', async () => {
  const { screen, button, shows } = await openProducts()
  const nextLevel = (answer: object) => prepareReply({ path: '/gw/subject/data', ...answer })
  await screen.getByText('伺服电机 YS800-54').click()
  await button('更多操作').click()
  await button('编辑').click()
  await screen.getByRole('button', { name: /^产品分类/ }).click()
  await expect.element(button('传感检测')).toBeVisible()

  await nextLevel({ status: 500 })
  await button('传感检测').click()
  await shows('请求错误')
  await expect.element(button('确定')).toBeDisabled()
  await button('传感检测').click()
  await expect.element(button('工业相机')).toBeVisible()
  // With `null` there is no deeper level, so the choice is complete and its path is shown.
  await nextLevel({ reply: { data: null } })
  await button('工业相机').click()
  await shows('传感检测>工业相机')
})

test('a clerk looks prices up, but neither costs nor new products', async () => {
  const { screen, shows, text } = await openClient(list, { user: clerk })
  await shows('共82笔记录')
  // `elements()` does not wait, so the count above must appear first, or an unloaded page would
  // pass.
  expect(screen.getByRole('button', { name: '新增' }).elements()).toHaveLength(0)
  await screen.getByText('伺服电机 YS800-54').click()
  await shows('含税单价')
  expect(text()).not.toMatch(/成本价|毛利/)
})
