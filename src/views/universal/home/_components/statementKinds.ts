export interface StatementKind {
  type: 'CUSTOMER' | 'SUPPLIER'
  /** Whose statements they are, and the field that names one. */
  entity: string
  nameField: string
  label: string
}

/** Entities whose records are statements: they are generated, not typed in. */
export const statementKinds: Record<string, StatementKind> = {
  e__khdzd: { type: 'CUSTOMER', entity: 'Account', nameField: 'accountName', label: '对账客户' },
  e__gysdzd: { type: 'SUPPLIER', entity: 'e__gys', nameField: 'c__accountName', label: '对账供应商' },
}
