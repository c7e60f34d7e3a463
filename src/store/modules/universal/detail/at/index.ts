import { defineStore } from 'pinia'
import { onSessionReset } from '@/core/session.ts'
import { tell } from '@/core/tell.ts'
import { req_GetQueryListViewUser } from '@/services/universal/lists.ts'
import { req_bizunit_tree, req_privileges_tree } from '@/services/universal/records.ts'
import { createPager } from '@/utils/pager.ts'

/** The users, business units and roles of the company; once loaded, they stand at once wherever people are chosen. */
export const useAt = defineStore('universal/detail/at', () => {
  const allList = {
    users: createPager({ load: loadUsers }),
    units: createPager({ load: loadUnits }),
    roles: createPager({ load: loadRoles }),
  }

  onSessionReset(() => {
    for (const { stop, rows } of Object.values(allList)) {
      stop()
      rows.value = []
    }
  })

  return { allList }
})

const most = 1000

/** All of them, however many: who names the whole company names each. */
async function loadUsers() {
  const users: { id: string; name: string; note: string }[] = []
  for (let page = 1; users.length === (page - 1) * most; page++) {
    const { success, data, msg } = await req_GetQueryListViewUser(page, most)
    if (!success) return tell(msg)
    users.push(...data.data.map(({ id, userName, mobilePhone }) => ({ id, name: String(userName ?? ''), note: String(mobilePhone ?? '') })))
  }
  return users
}

async function loadUnits() {
  const { success, data, msg } = await req_bizunit_tree()
  return success
    ? data.map(({ businessUnitId, parentBusinessUnitId, name }) => ({ id: businessUnitId, parent: parentBusinessUnitId, name }))
    : tell(msg)
}

async function loadRoles() {
  const { success, data, msg } = await req_privileges_tree()
  return success ? data.map(({ roleId, name }) => ({ id: roleId, name })) : tell(msg)
}
