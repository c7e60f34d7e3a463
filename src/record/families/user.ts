/*
 * Derives the family for users from the universal one: it adds account actions to the menu, locks
 * some fields, saves through the User endpoint and does not submit new records for approval.
 * Before a save, canBeReached runs ahead of the check for doubles.
 */
import type { RecordFamily } from '../family.ts'
import { refuse } from '../form/checks.ts'
import { isNoDouble } from '../form/doubles.ts'
import type { SaveCheck } from '../form/saveForm.ts'
import { disableAccount, isActive, resetAccount, unbindAccount } from '../menu/accounts.ts'
import { may, recordMenu } from '../menu/index.ts'
import { universal } from './universal.ts'
import { User } from '@/services/universal/records.ts'

/** Other pages change these: users sign in with them, or belong there. */
const settled = ['email', 'mobilePhone', 'password', 'businessUnitId']

/** New users need one of the two to sign in. */
const canBeReached: SaveCheck = async ({ id, values }, form) =>
  !!id || !!(values.email || values.mobilePhone) || refuse(form, '号码和邮箱必须填一个')

/**
 * Keys after a spread replace those from it, so `form` has to spread universal.form again or lose
 * its other settings. The two entries with the id userReset have opposite isActive conditions, so
 * a record shows one of them at most.
 */
export const user: RecordFamily = {
  ...universal,
  menu: [
    ...recordMenu,
    { id: 'disableUser', label: 'universal.Disable', when: record => may('disableUser')(record) && isActive(record), run: disableAccount },
    { id: 'userReset', label: 'universal.jh_zhanghao', when: record => may('userReset')(record) && !isActive(record), run: resetAccount },
    { id: 'userReset', label: 'universal.Reset', when: record => may('userReset')(record) && isActive(record), run: resetAccount },
    { id: 'userUnlink', label: 'universal.Unbind', when: may('userUnlink'), run: unbindAccount },
  ],
  form: {
    ...universal.form,
    // Email and mobile phone stay open in a new record, because canBeReached demands one of them.
    accessTo({ name }, purpose) {
      if (purpose === 'edit') return settled.includes(name) ? { access: 'locked' } : {}
      return name === 'password' ? { access: 'locked', req: false, desc: '激活用户后自动生成初始密码' } : {}
    },
    // An empty id means a new user, sent without a userId.
    store: (record, id) => User(id ? { ...record, userId: id } : record),
    beforeSave: [canBeReached, isNoDouble('values')],
    submits: false,
  },
}
