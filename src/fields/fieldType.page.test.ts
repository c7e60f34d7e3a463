/*
 * Checks field types through `fieldType`, as pages get them: how list values read, how text ticks
 * options, and where stored pictures and files lie.
 */
import { expect, test } from 'vitest'
import { fieldType } from './fieldType.ts'
import { storage } from '@/core/storage.ts'
import type { UserInfo } from '@/core/userinfo.ts'

// Undefined means that the type has no `read`, so the value is shown as it is.
test.each([
  ['money', '1234567.891', '1,234,567.891'],
  ['money', '0', ''],
  ['location', '杭州市$$120.1,30.2', '杭州市'],
  ['text', '甲', undefined],
  ['unknown', '甲', undefined],
])('a %s value %s reads "%s"', (type, value, text) => expect(fieldType(type).read?.(value)).toBe(text))

// Values go before names: "1" names the first option but is the value of the second, which is
// ticked. "3" is no value, so it counts as a name.
test.each([
  ['1', '2', '1'],
  ['0,2', '1,3', '0,2'],
  ['3', '3', '2'],
])('"%s" ticks the options named %s, whose values are %s', (text, g_value, g_fieldValue) => {
  const g_pickListOptions = ['1', '2', '3'].map((lable, index) => ({ lable, value: String(index) }))
  const control = { name: 'f', label: '', type: 'multi', entity: '', g_pickListOptions }
  expect(fieldType('multi').enter!(text, control)).toEqual({ g_value, g_fieldValue })
})

test.each([
  ['a.png|b.png', ['a.png', 'b.png']],
  ['[]', []],
  ['', []],
])('the pictures in "%s" are %j', (value, pictures) => expect(fieldType('picture').pictures!(value)).toEqual(pictures))

// Without a label the address is the domain and the path; a label is taken as it is, and the path
// stays bare.
test.each([
  ['picture', 'a.png', '', 'https://img/a.png'],
  ['attachment', 'a.pdf', '', 'https://file/a.pdf'],
  ['attachment', 'a.pdf', 'https://file/a.pdf?key=1', 'https://file/a.pdf?key=1'],
])('the %s %s with the address "%s" lies at %s', (type, fieldValue, label, address) => {
  // `merge` gets no domains passed in, so they are stored first.
  storage.set('userinfo', { imgBucketDomain: 'https://img/', fileBucketDomain: 'https://file/' } as UserInfo)
  const merged = fieldType(type).merge!({ fieldName: 'f', fieldValue, label }, { name: 'f', label: '', type, entity: '', g_value: '' })
  expect(merged).toEqual({ g_value: [{ address, path: fieldValue, size: '' }] })
})
