import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { navigateTo } from '@/platform/index.ts'

/** The address stands in front of its coordinates, which stay when it is typed anew. */
export default {
  read: value => value.split('$$')[0]!,
  merge({ label = '', fieldValue }) {
    const [address, lnglat = ''] = (fieldValue || label).split('$$')
    return { ...plainText(address), lnglat }
  },
  icon: ({ lnglat }) => lnglat && 'iconweizhi1',
  open({ g_value, lnglat = '' }) {
    const [lon, lat] = lnglat.split(',')
    navigateTo({ path: '/views/map/map', query: { lat, lon, add: String(g_value) } })
  },
  keyboard: 'text',
  /** The coordinates of the address before do not belong to it. */
  understand: (text, { g_value }) => text === g_value ? text : { ...plainText(text), lnglat: '' },
  send: ({ g_value, lnglat = '' }) => g_value ? `${String(g_value)}$$${lnglat}` : '',
} satisfies FieldType
