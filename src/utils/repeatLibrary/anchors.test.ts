import { expect, test } from 'vitest'
import { disposeNav } from './anchors.ts'

test('numbers the anchors of sections and detail groups', () => {
  const anchors = disposeNav([{ title: '基本信息' }, { title: '其他' }])([{}, {}])
  expect(anchors.map(({ name, id }) => `${id} ${name}`)).toEqual(['from0 基本信息', 'from1 其他', 'mx0 明细1', 'mx1 明细2'])
})
