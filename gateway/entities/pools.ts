import { define, phone, picklist, reference, text } from '../engine/model.ts'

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
    rights: { clerk: { sees: 'all', may: [] } },
    records: () => ['华东', '华南', '长期未跟进'].map(name => ({ name })),
  }),
  define({
    name: 'AccountPool',
    label: '客户公海',
    code: '002',
    id: 'accountPoolId',
    nameField: 'name',
    form: {
      基本信息: [
        text('name', '客户名称', { req: true }),
        reference('owningHighSea', '所属公海', 'HighSea', { readOnly: true }),
        picklist('applyStatus', '申领状态', ['已申领'], { readOnly: true }),
        phone('phone', '公司电话'),
        reference('accountId', '客户档案', 'Account', { readOnly: true }),
      ],
    },
    card: ['name', 'owningHighSea applyStatus', 'phone owningUser'],
    columns: 'name owningHighSea applyStatus phone owningUser',
    filters: 'name owningHighSea phone',
    search: 'name phone',
    rights: { clerk: { sees: 'all', may: [] } },
    records: make => make.rows('Account').filter(({ owningHighSea }) => owningHighSea).map((account, index) => {
      const isClaimed = index % 4 === 1
      return {
        name: account.accountName!,
        owningHighSea: account.owningHighSea!,
        applyStatus: isClaimed ? '1' : '',
        phone: account.phone!,
        accountId: account.accountId!,
        createdBy: account.createdBy!,
        owningUser: isClaimed ? account.owningUser! : '',
        owningBusinessUnit: isClaimed ? account.owningBusinessUnit! : '',
      }
    }),
  }),
]
