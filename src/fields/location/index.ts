import type { FieldType } from '../fieldType.ts'
import { navigateTo } from '@/platform/index.ts'

/** The address stands in front of its coordinates. */
export default {
  read: value => value.split('$$')[0]!,
  merge({ label = '', fieldValue }) {
    const [g_value, lnglat] = (fieldValue || label).split('$$')
    return { g_value, lnglat }
  },
  icon: ({ lnglat }) => lnglat && 'iconweizhi1',
  open({ g_value, lnglat = '' }) {
    const [lon, lat] = lnglat.split(',')
    navigateTo({ path: '/views/map/map', query: { lat, lon, add: String(g_value) } })
  },
} satisfies FieldType
