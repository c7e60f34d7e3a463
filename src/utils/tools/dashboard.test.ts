/*
 * Runs `processData` on one board and looks at the cards it leaves there.
 */
import { expect, test } from 'vitest'
import { type DashboardModule, processData } from './dashboard.ts'

// The third number has no neighbour left and gets a card alone, whose `image` comes from
// `shapeModule`. The board is read again through `boards.index`, since the array itself is
// replaced.
test('shapes the dashboard: pairs of numbers share a card, charts get their class', () => {
  const number = (cid: string): DashboardModule => ({ type: 'NUMBER', cid, name: `数${cid}` })
  const boards = { index: [number('1'), number('2'), number('3'), { type: 'CHART', chartType: 'PIE', name: '图', analysisId: '9' }] }
  processData(boards)
  expect(boards.index).toMatchObject([
    { type: 'number', name: '数1,数2', list: [{ portalId: '1' }, { portalId: '2' }] },
    { type: 'number', list: [{ portalName: '数3', portalId: '3' }], image: expect.stringContaining('sys.png') },
    { type: 'chart', class_type: 'ring', list: { portalName: '图', portalId: '9' } },
  ])
})
