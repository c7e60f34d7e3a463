/*
 * Checks which shared form elements are shown and what a listed record displays. The helpers build
 * minimal elements, which go through the real functions; the list is never loaded, so its rows are
 * given by hand.
 */
import { expect, test } from 'vitest'
import { ref } from 'vue'
import { elementsIn, isShown, type Use } from './items.ts'
import { listRecords } from './listRecords.ts'
import { showField } from '@/fields/fieldType.ts'
import type { ShareFormItem } from '@/services/shareForm.ts'

/**
 * Settings for `__config__` go in the third argument, since one within `more` would be
 * overwritten.
 */
const item = (name: string, more: Partial<ShareFormItem> = {}, config: Partial<ShareFormItem['__config__']> = {}): ShareFormItem =>
  ({ __vModel__: name, ...more, __config__: { componentType: 'input', sign_id: name, label: name, ...config } })
/**
 * The parts sit in a child of type "drag", the only place where `partsOf` looks for them.
 */
const container = (tagIcon: string, component: ShareFormItem[]) =>
  item(tagIcon, { __vModel__: undefined }, { tagIcon, children: [{ type: 'drag', component }] })

/**
 * A shared form is not filled in, so rights are judged by `isReadable` before `isCreatedable`.
 */
const use: Use = { formType: 'share', isCorrection: false }

// The rows fix the precedence: `hide` and a false `show` win over everything, then `see`, then a
// true `show`, and only then the designer's exhibition.
test.each<[shown: boolean, said: Partial<ShareFormItem>, exhibition: 'system' | 'hide' | 'show']>([
  [true, {}, 'show'],
  [false, {}, 'hide'],
  [false, { isReadable: false }, 'system'],
  [false, { see: false }, 'show'],
  [false, { show: false }, 'show'],
  [true, { see: true }, 'hide'],
  [true, { show: true }, 'hide'],
  [false, { see: true, hide: true }, 'show'],
])('%s: an element of which %j is said, and %s by its designer', (shown, said, exhibition) =>
  expect(isShown(item('field', said, { exhibition }), use)).toBe(shown))

test('what stands in a container goes with it', () => {
  // Only the box is marked. Its part says nothing itself, so it disappears only because
  // `elementsIn` gives it `hide: true`.
  const box = { ...container('box', [item('inside')]), see: false }
  expect(elementsIn([item('outside'), box], use).filter(each => isShown(each, use)).map(each => each.__vModel__)).toEqual(['outside'])
})

test('rows show pictures, and places without their coordinates', () => {
  // The place is read from `address`, because a row's field is what stands before the "-" in
  // `__list_vModel__`.
  const parts = [
    item('photo', {}, { componentType: 'img' }), item('place', { __list_vModel__: 'address-1' }, { componentType: 'location' }),
    item('secret', {}, { exhibition: 'hide' }), item('amount', {}, { componentType: 'input-number' }),
  ].map(part => ({ ...part, entityName: 'Visit' }))
  const { partsOf } = listRecords({
    address: { entity: 'Visit', entityId: '1', formType: 'list', operationType: '1', layoutType: '' },
    // Its only block is for the visits, not for their lines.
    layout: ref({ hasDetail: 'VisitLine', modult_id: 'visitId' }),
    items: ref([container('list', parts)]),
    use: { formType: 'list', isCorrection: false },
  })
  // Without `isLine` the row is drawn with the parts of the record block.
  const shown = partsOf({ record: { id: '1', photo: 'http://shop.test/a.png', address: '人民路1号$$120.1,30.2', secret: '1', amount: '43465.00' } })
    .map(({ control }) => showField(control!))
  // The hidden part leaves no entry. "43465.00" has exactly two decimals, so it counts as money
  // and gets its separator, and the address ends before "$$".
  expect(shown).toEqual([{ pictures: ['http://shop.test/a.png'] }, { text: '人民路1号' }, { text: '43,465.00' }])
})
