/*
 * Keeps an address and its coordinates apart in the control, and as one text on the server, such
 * as "杭州市$$120.1,30.2". `merge` and `enter` take that text apart, and `send` joins it again.
 */
import { plainText } from '../control.ts'
import type { FieldType } from '../fieldType.ts'
import { typed } from '../filters.ts'
import { navigateTo } from '@/platform/index.ts'
import { readPlace } from '@/utils/tools/places.ts'

/** The coordinates stay when the address is typed anew. */
export default {
  filter: typed('cl'),
  read: value => readPlace(value).address,
  merge({ label = '', fieldValue }) {
    const { address, lnglat } = readPlace(fieldValue || label)
    return { ...plainText(address), lnglat }
  },
  icon: ({ lnglat }) => lnglat && 'iconweizhi1',
  // Longitude comes first in `lnglat`.
  open({ g_value, lnglat = '' }) {
    const [lon, lat] = lnglat.split(',')
    navigateTo({ path: '/views/map/map', query: { lat, lon, add: String(g_value) } })
  },
  keyboard: 'text',
  // Only a text with "$$" brings coordinates of its own.
  enter(text) {
    const { address, lnglat } = readPlace(text)
    return text.includes('$$') ? { ...plainText(address), lnglat } : plainText(text)
  },
  /** The coordinates of the address before do not belong to it. */
  understand: (text, { g_value }) => text === g_value ? text : { ...plainText(text), lnglat: '' },
  // Without an address nothing is sent, even if coordinates are left; without coordinates the text
  // ends in "$$".
  send: ({ g_value, lnglat = '' }) => g_value ? `${String(g_value)}$$${lnglat}` : '',
} satisfies FieldType
