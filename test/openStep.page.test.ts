import { phone } from '@gateway/phone/phone.ts'
import { expect, test, vi } from 'vitest'
import { manager, startAfresh, teaShop } from './client.ts'
import { openForm } from './openForm.ts'
import { ResponseData } from '@/core/request/types.ts'
import { connectPhone } from '@/platform/index.ts'
import { customer } from '@/record/families/customer.ts'
import { product } from '@/record/families/product.ts'
import { trade } from '@/record/families/trade/index.ts'
import { universal } from '@/record/families/universal.ts'
import { loadStep } from '@/record/page/steps.ts'
import { req_advReferenceList } from '@/services/event/lookups.ts'

test.each([
  ['SalesOrder', 'confirm', universal, '1001'],
  ['Account', 'needs', customer, '1001'],
  ['Product', 'reprice', product, '1001'],
  ['e__cgdd', 'check', trade, teaShop],
])('a step of %s that is only opened and sent says where that was, and changes nothing else', async (entity, flowStepId, family, company) => {
  await startAfresh(manager, company)
  connectPhone({ ...phone, askPermissions: async () => ['granted'] })
  vi.spyOn(navigator.geolocation, 'getCurrentPosition')
    .mockImplementation(found => found({ coords: { latitude: 39.915, longitude: 116.404 } } as GeolocationPosition))
  const { data: { data: [record] } } = await req_advReferenceList(entity, '', 1, [])
  const { step: loaded } = await loadStep({ flowStepId, entity, entityId: record!.id })
  const place = { name: 'place', label: '地点', type: 'location', entity, readable: true, canUpdate: true, autoLocation: true }
  const seen = { ...place, name: 'seen', canUpdate: false }
  loaded!.layout.areas[0]!.rows.push({ cells: [place, seen] })

  const send = vi.fn(async () => new ResponseData<{ record_id: string }>())
  const step = { ...loaded!, send }
  const form = await openForm(entity, { ...step, family, step })
  await expect.poll(() => form.control({ field: 'place' })!.g_value).not.toBe('')
  await form.save()
  const emptied = expect.objectContaining({ c__danjia: '' })
  expect(send.mock.calls).toEqual([[{ place: expect.stringMatching(/^.+\$\$116\.41/) }, expect.not.arrayContaining([emptied])]])
})
