/*
 * Lets a colleague choose an outer form, obtain a token for it and follow up the shares made with
 * it. GetShareToken is the centre: it checks the date, the form and the user's rights before
 * shareForm records the share. The log calls then list, inspect or revoke what was shared, going
 * through shareOf or a filter on the user. Payment has two halves: a colleague places an order
 * here, and the sample phone settles it through paymentControl.
 */
import type { ShareLayout, ShareLog } from '../../src/services/shareForm.ts'
import { type Call, demand, type Endpoints, Refusal } from '../call.ts'
import { outerLayout } from '../engine/outerLayout.ts'
import { outerShares as all, shareForm, shareOf, submissionsOf } from '../engine/outerShares.ts'
import { payableByColleague, placeOrder, settleOrder } from '../engine/payments.ts'
import { nameOf } from '../engine/records.ts'
import { demandRight, openEntity, visibleRecord } from '../engine/rights.ts'
import { entityNamed } from '../entities/index.ts'
import { outerFormNamed, outerForms } from '../organisation/outerForms.ts'

const pageSize = 20

/** Colleagues share forms with people outside the company, and see who read them. */
export const outerShares: Endpoints = {
  'GET /gw/share/GetShareSstting': ({ query }) => {
    // Several types may be asked for at once: "add,edit" offers forms of both. Public forms are
    // left out.
    const types = demand(query, 'formType').split(',')
    const entity = demand(query, 'entityName')
    return {
      data: outerForms.filter(form => form.entity === entity && types.includes(form.formtype) && !form.isPublic)
        .map(({ id, name, title, formtype, operationtype, layouttype }): ShareLayout =>
          ({ id, name, title, formtype, operationtype, layouttype, sharePictureUrl: '' })),
    }
  },

  'GET /gw/entity/GetEntityLayout': ({ query, user }) => {
    const entity = openEntity(user, demand(query, 'entity'))
    const type = demand(query, 'type')
    const form = outerForms.find(each => each.entity === entity.name && each.layouttype === type)
    if (!form) throw new Refusal(`${entity.label}没有布局 ${type}`)
    return outerLayout(user, form)
  },

  'GET /gw/share/GetShareToken': ({ query, user, origin }) => {
    const entity = openEntity(user, demand(query, 'entityName'))
    const ends = Date.parse(demand(query, 'validityTime'))
    const form = outerFormNamed(demand(query, 'outerformId'))
    // Date.parse gives NaN for text that it can't read, and NaN > now is false. The negated
    // comparison therefore refuses unreadable dates together with past ones, which ends <=
    // Date.now() would let through.
    if (!(ends > Date.now())) throw new Refusal('分享的有效期已过')
    // An unknown form fails here too, because undefined differs from the entity's name. From here
    // on form is certain to exist.
    if (form?.entity !== entity.name) throw new Refusal(`${entity.label}没有这个外部表单`)
    // A form that adds has no record yet, so the right to create counts. Other types must name a
    // record that the user can see, and an edit form needs the right to update as well.
    if (form.formtype === 'add') demandRight(user, entity, 'create')
    else visibleRecord(user, entity, demand(query, 'entityId'))
    if (form.formtype === 'edit') demandRight(user, entity, 'update')
    // A missing shareId or entityId is passed on as empty text. The entityId in the answer is the
    // one that shareForm returns, not the one from the query.
    const { token, entityId } = shareForm(user, query.shareId ?? '', form.id, query.entityId ?? '', ends)
    return { token, entityName: entity.name, entityId, oid: user.oid, serviceUrl: `${origin}/` }
  },

  'GET /gw/share/GetShareLogByShareId': ({ query, user }) => {
    const { form, ends, isRevoked } = shareOf(user, demand(query, 'shareId'))
    return { outerformId: form.id, validityTime: ends, isrevoke: isRevoked }
  },

  'GET /gw/share/GetShareLogRevoke': ({ query, user }) => {
    // Revoking sets a flag and removes nothing here, as the logs report isRevoked along with the
    // rest of the share.
    shareOf(user, demand(query, 'shareId')).isRevoked = true
  },

  'GET /gw/share/GetShareLogAll': ({ query, user }) => pageOf(all().filter(share => share.user === user), query.page)
    .map(({ id, form, entityId, madeOn, ends, isRevoked, readers }): ShareLog => ({
      shareId: id,
      formName: form.name,
      formtype: form.formtype,
      entityName: form.entity,
      entityId,
      title: entityId ? nameOf(user.oid, entityNamed(form.entity), entityId) : entityNamed(form.entity).label,
      createdOn: madeOn,
      validityTime: ends,
      isrevoke: isRevoked,
      readCount: readers.length,
    })),

  /** Colleagues may open a form, too. What they enter is kept in their own name, and in no log. */
  'GET /gw/share/GetShareFormLogByOpenId': ({ query }) => submissionsOf(query.openId, outerFormNamed(query.formId ?? '')),

  'POST /gw/wxPay/unifiedOrder': ({ body, user }) => placeOrder(user, payableByColleague(user), body),

  'GET /gw/share/GetShareReadingLog': ({ query, user }) => pageOf(shareOf(user, demand(query, 'logId')).readers, query.page),
}

/** Stands only here: the sample phone tells that its user paid. */
export const paymentControl: Endpoints<Call> = {
  'POST /sample/pay': ({ body }) => settleOrder(demand(body, 'orderId')),
}

/**
 * Pages count from 1. Page 2 starts at (2 - 1) * 20 = 20 and holds the rows 20 to 39; a page past
 * the end is empty.
 */
function pageOf<T>(rows: readonly T[], page = '1'): T[] {
  const start = (Number(page) - 1) * pageSize
  return rows.slice(start, start + pageSize)
}
