/*
 * Defines the pools and, as a second entity, the customers lying in them. `AccountPool` writes no
 * rows of its own: through `partOf` it shows those of `Account` whose `owningHighSea` is filled,
 * and an empty or absent value keeps a customer out.
 */
import { define, location, mayRead, phone, picklist, reference, text } from '../engine/model.ts'

/** Customers without an owner wait in pools until somebody claims them. */
export const pools = [
  define({
    name: 'HighSea',
    label: '公海',
    code: '012',
    id: 'highSeaId',
    nameField: 'name',
    form: { 基本信息: [text('name', '公海名称', { req: true })] },
    columns: 'name createdOn',
    search: 'name',
    rights: mayRead,
    // A row gives its name and no `highSeaId`, so nothing here may count on a particular id.
    records: () => ['华东', '华南', '长期未跟进'].map(name => ({ name })),
  }),
  define({
    name: 'AccountPool',
    label: '客户公海',
    partOf: { entity: 'Account', test: ({ owningHighSea }) => !!owningHighSea },
    code: '001',
    id: 'accountId',
    nameField: 'accountName',
    form: {
      基本信息: [
        text('accountName', '客户名称', { req: true }),
        reference('owningHighSea', '所属公海', 'HighSea', { readOnly: true }),
        picklist('applyStatus', '申领状态', ['已申领'], { readOnly: true }),
        phone('phone', '公司电话'),
        location('c__dizhi', '公司地址'),
      ],
    },
    card: ['accountName', 'owningHighSea applyStatus', 'phone owningUser'],
    columns: 'accountName owningHighSea applyStatus phone owningUser',
    filters: 'accountName owningHighSea phone',
    search: 'accountName phone',
    rights: mayRead,
  }),
]
