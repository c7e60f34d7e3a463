/*
 * Turns payment, contract and print rules into titled menu groups. Lists and template maps are
 * brought to one shape of entry, and groups left without entries are dropped at the end.
 */
import type { RuleButtons } from '@/services/universal/trade.ts'

export type RuleKind = 'pay' | 'contract' | 'excel' | 'word' | 'page'

/** With `disabled`, a heading. */
type RuleEntry = { text: string; disabled?: undefined; kind: RuleKind; id: string } | { text: string; disabled: true; kind?: undefined }

export function ruleMenu({ payRule, pdfRule, printRule }: RuleButtons): { text: string; entries: RuleEntry[] }[] {
  // A `templateSize` of 0, or none, counts as no templates, whatever the maps hold.
  const { excelTemplates, wordTemplates, commonTemplates } = printRule?.templateSize ? printRule : {}
  return [
    { text: '在线收款', entries: rules('pay', payRule?.createUnifiedPayRuleModels) },
    { text: '电子签章', entries: rules('contract', pdfRule?.createContractPDFRuleModels) },
    {
      text: '打印报表',
      entries: [
        ...templates('excel', 'Excel打印', excelTemplates),
        ...templates('word', 'Word打印', wordTemplates),
        ...templates('page', '普通打印', commonTemplates),
      ],
    },
  ].filter(({ entries }) => entries.length)
}

const rules = (kind: RuleKind, list: { id: { id: string }; name: string }[] = []): RuleEntry[] =>
  list.map(({ id, name }) => ({ text: name, kind, id: id.id }))

function templates(kind: RuleKind, heading: string, byId: Record<string, { name: string }> = {}): RuleEntry[] {
  const entries = Object.entries(byId).map(([id, { name }]) => ({ text: name, kind, id }))
  // No heading without templates: a heading is an entry too, and would keep an empty print group
  // in the menu.
  return entries.length ? [{ text: heading, disabled: true }, ...entries] : []
}
