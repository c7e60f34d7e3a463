/*
 * Checks the letter found for single names, with and without the surname readings, and then the
 * grouping built on it.
 */
import { expect, test } from 'vitest'
import { groupByInitial, initialOf } from './initials.ts'

test('a name stands under the letter that its reading begins with', () => {
  const names = '阿安 白 陈 丁 鄂 冯 高 韩 江 孔 林 马 倪 欧阳 潘 秦 戚 任 沈 他 唐 王 西门 夏 杨 丫丫 赵'.split(' ')
  expect(names.map(name => initialOf(name)).join('')).toBe('ABCDEFGHJKLMNOPQQRSTTWXXYYZ')
  // Normalising splits the accent from É and turns the full-width Ｔ into a plain one; an empty
  // name falls under "#".
  expect(['lily', 'Éva', 'Ｔom', '1号店', '', '★', '々木'].map(name => initialOf(name)).join('')).toBe('LET####')
})

test('surnames that are read otherwise count for people only', () => {
  expect([...'曾单查解仇区'].map(name => initialOf(name, true)).join('')).toBe('ZSZXQO')
  // Without the flag 区 and 单 keep their usual readings, while 长 and 厦 are special either way.
  expect(['区域销售部', '单证组', '长沙办事处', '厦门分公司'].map(name => initialOf(name)).join('')).toBe('QDCX')
})

test('groups and the names in them are in alphabetical order', () => {
  const groups = groupByInitial(['3组', '周敏', '李四', '曾强', 'lucy', '李丽'].map(name => ({ name })), true)
  expect(groups.map(({ letter, entries }) => `${letter} ${entries.map(({ name }) => name).join()}`))
    .toEqual(['L 李丽,李四,lucy', 'Z 曾强,周敏', '# 3组'])
})
