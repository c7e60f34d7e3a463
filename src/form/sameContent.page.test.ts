/*
 * Sends seven sample texts through each field type that has its own index module, apart from the
 * composed ones: entered, turned into sent text, merged back as if the server had returned it, and
 * sent again. The two sent texts may differ in form, but `readsSame` must accept the pair.
 */
import { expect, test } from 'vitest'
import { newControl } from './controls.ts'
import { readsSame } from './sameContent.ts'
import { enterText, mergeField, sentText } from '@/fields/fieldType.ts'

/** These come back in parts that other fields do not have. */
const composed = ['docComponent', 'serialNumbers']
/**
 * A key such as '../fields/x/index.ts' splits at the slashes into '..', 'fields', 'x' and
 * 'index.ts', so part 2 is the folder, which serves as the type.
 */
const types = Object.keys(import.meta.glob('../fields/*/index.ts')).map(path => path.split('/')[2]!).filter(type => !composed.includes(type))

test('what any type of field sends reads the same when it comes back', () => {
  const texts = ['甲', '2', '12.345', '2026-05-01,2026-05-03', '2026-05-01 10:30:00', 'a.png', '杭州市$$120.1,30.2']
  const others = types.flatMap(type => texts.flatMap(text => {
    const control = newControl({ name: 'f', label: '', type, g_pickListOptions: [{ value: '1', lable: '甲' }, { value: '2', lable: '乙' }] })
    const sent = sentText(Object.assign(control, enterText(control, text)))
    const back = sentText(mergeField(control, { fieldName: 'f', fieldValue: sent }))
    // Mismatches are collected instead of asserted one by one, so a single run names every failing
    // type with both texts.
    return readsSame(sent, back) ? [] : { type, sent, back }
  }))
  expect(others).toEqual([])
})
