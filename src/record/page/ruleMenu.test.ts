/*
 * Checks which groups, headings and entries ruleMenu builds from given rules, comparing texts in
 * the first case and the whole result in the second.
 */
import { expect, test } from 'vitest'
import { ruleMenu } from './ruleMenu.ts'

const texts = (menu: ReturnType<typeof ruleMenu>) => menu.map(({ text, entries }) => [text, ...entries.map(entry => entry.text)])

test('only what the rules offer has an entry, and only templates that are there have a heading', () => {
  const excelTemplates = { t1: { name: '发货单' } }
  expect(texts(ruleMenu({
    payRule: { createUnifiedPayRuleModels: [] },
    pdfRule: { createContractPDFRuleModels: [{ id: { id: 'c1' }, name: '销售合同' }] },
    printRule: { templateSize: 1, excelTemplates, wordTemplates: {} },
  }))).toEqual([['电子签章', '销售合同'], ['打印报表', 'Excel打印', '发货单']])
  // A size of 0 leaves the template out, although the map holds one.
  expect(ruleMenu({ printRule: { templateSize: 0, excelTemplates } })).toEqual([])
})
