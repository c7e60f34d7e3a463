import { expect, test } from 'vitest'
import { rank, shapeAnalysis } from './shapeAnalysis.ts'
import { type ChartColors, type ChartData, type ChartKind, chartOption, valueRange } from '@/components/chart/chartOption.ts'
import type { AnalysisReply } from '@/services/home/workbench.ts'

const items = (values: Record<string, number | string>, group?: string) =>
  Object.entries(values).map(([name, value]) => ({ name, value, group }))
const reply = (result: AnalysisReply['result'], more: Partial<AnalysisReply> = {}): AnalysisReply =>
  ({ type: 'BAR', sName: '金额', result, ...more })

test('small slices share one, unless they come to nothing', () => {
  const many = { A: 50, B: 40, C: 30, D: 20, E: 10, F: 5, G: '3', H: 2 }
  expect(shapeAnalysis('ring', reply(items(many)))!.data).toEqual({
    categories: ['A', 'B', 'C', 'D', 'E', '其它'], series: [{ name: '金额', data: [50, 40, 30, 20, 10, 10] }],
  })
  expect(shapeAnalysis('ring', reply(items({ ...many, F: 0, G: 0, H: 0 })))!.data.categories).toHaveLength(5)
  expect(shapeAnalysis('ring', reply([]))).toBeNull()
})

test('items of one name are one, and add up exactly', () => {
  expect(rank([...items({ A: '0.1', B: 0.2 }), ...items({ A: '1,000.20' })])).toEqual([{ name: 'A', value: 1000.3 }, { name: 'B', value: 0.2 }])
})

test('each value stands at its own category, also where a group lacks one', () => {
  const months = ['1月', '2月', '3月', '4月', '5月', '6月']
  const shop = Object.fromEntries(months.map((month, index) => [month, index]))
  const result = [...items(shop, '门店'), ...items({ '3月': 7, '6月': 9 }, '网店')]
  const columns = (more: Partial<AnalysisReply>) => shapeAnalysis('column', reply(result, { level: 'twoLevelSortGroup', ...more }))!
  expect(columns({}).data).toEqual({
    categories: months.slice(1),
    series: [{ name: '门店', data: [1, 2, 3, 4, 5] }, { name: '网店', data: [null, 7, null, null, 9] }],
  })
  expect(columns({ type: 'ORDER' }).data.categories).toEqual(months.slice(0, 5))
  expect(columns({ level: 'twoLevelSortStack' }).kind).toBe('stack')
  expect(shapeAnalysis('mix', reply(result))!.data.series[1]!.data).toEqual([null, null, 7, null, null, 9])
})

test.each<[ChartKind, number[][], [number, number?]]>([
  ['column', [[5, 20, 80]], [0, 90]],
  ['column', [[-30, 10]], [-130, 20]],
  ['column', [[-30, 10], [200, null!]], [-30, 210]],
  ['stack', [[5, -2], [5, -3]], [-5, 20]],
  ['line', [[-50, -5]], [-105]],
  ['line', [[-300, -5]], [-300]],
  ['line', [[-50, 5]], [-50]],
  ['bar', [[12]], [0, 30]],
  ['bar', [[221]], [0, 221]],
  ['gauge', [[140]], [0, 100]],
])('the axis of a %s reaches all of %j', (kind, values, range) => {
  const data: ChartData = { categories: values[0]!.map(String), series: values.map(each => ({ name: '', data: each })) }
  expect(valueRange(kind, data)).toEqual(range)
})

test('a bar that somebody holds is known by its whole name', () => {
  const data: ChartData = { categories: ['杭州西湖一店', '杭州西湖二店'], series: [{ name: '', data: [1, 2] }] }
  expect(chartOption('bar', data, { parts: [] } as Partial<ChartColors> as ChartColors)).toMatchObject({ yAxis: { data: data.categories } })
})
