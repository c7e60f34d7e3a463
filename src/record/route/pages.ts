import type { EntitySetting } from '@/services/universal/entities.ts'

export interface RecordPages {
  detail: string
  form: string
  step: string
}

export const pages = {
  universal: {
    detail: '/views/universal/detail/universal-detail',
    form: '/views/universal/detail/universal-control',
    step: '/views/universal/process/universal-process',
  },
  customer: {
    detail: '/views/customer/customer-detail',
    form: '/views/customer/customer-control',
    step: '/views/customer/process/universal-process',
  },
  product: {
    detail: '/views/product/detail/product-detail',
    form: '/views/product/detail/universal-control',
    step: '/views/product/process/universal-process',
  },
  trade: {
    detail: '/views/EIMS/detail/universal-detail',
    form: '/views/EIMS/detail/universal-control',
    step: '/views/EIMS/process/universal-process',
  },
} satisfies Record<string, RecordPages>

/** Stock and trade documents have their own pages, except those of the newer inventory. */
const isTradeDocument = ({ isInventory, inventoryVersions }: EntitySetting) => !!isInventory && inventoryVersions !== 'V2'

/** Products have pages of their own, but only their own list leads there. */
export function pagesOf(entity: string, setting: EntitySetting): RecordPages {
  if (entity === 'Account') return pages.customer
  return isTradeDocument(setting) ? pages.trade : pages.universal
}
