/*
 * Lists the home boards of the user's company, opens one of them and hands out the company's own
 * arrangement. A board tied to an entity also brings a few of its records that the user may see,
 * while a general board has no such list.
 */
import { demand, type Endpoints, Refusal } from '../call.ts'
import { nameOf } from '../engine/records.ts'
import { visibleRecords } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import { boards as all, companyConfiguration } from '../organisation/boards.ts'

const shownRecords = 3

export const boards: Endpoints = {
  'GET /gw/homeDataBoard/listHomeDataBoard': ({ user }) => all.filter(({ oid }) => oid === user.oid).map(({ id, name, entity }) =>
    ({ homeDataBoardId: id, homeDataBoardName: name, type: entity ? 'analysisModuleRecord' : 'general' })),

  'GET /gw/homeDataBoard/getHomeDataBoardById': ({ query, user }) => {
    // The company is checked along with the id, so another company's board is refused just like a
    // missing one.
    const board = all.find(({ id, oid }) => id === demand(query, 'homeDataBoardId') && oid === user.oid)
    if (!board) throw new Refusal('看板不存在或已被删除')
    const entity = board.entity ? entityNamed(board.entity) : undefined
    // The name is the entity's label, not the board's, and stays empty for a general board.
    return {
      entity: entity?.name ?? '',
      name: entity?.label ?? '',
      pagePortalThemeId: board.id,
      ...entity && {
        listModuleRecord: visibleRecords(user, entity).slice(0, shownRecords).map(({ [entity.id]: id = '' }) =>
          ({ moduleRecordId: id, moduleRecordName: nameOf(user.oid, entity, id) })),
      },
    }
  },

  /** Empty where the company has no board of its own, so that its users keep their arrangement. */
  'GET /gw/panel/homedataboard': ({ user }) => {
    const configurationJson = companyConfiguration(user)
    return configurationJson ? { userConfigurationInfo: { configurationJson } } : {}
  },

  'GET /gw/home/getPrivilege': ({ user }) => ({ openAnnouncementBtn: user.role === 'manager' }),
}
