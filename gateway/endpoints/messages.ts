/*
 * Serves a user's notifications: a filtered page of them, the unread counts for the two tabs, and
 * marking one or all of them as read. The handlers start from messagesOf(user), and the two that
 * mark write isRead straight onto the message objects found there. The tab of a message is not
 * stored but follows from its kind, so the list and the counts share tabOf.
 */
import type { MessageKind, MessageTab, WorkMessage } from '../../src/services/messages.ts'
import { type Arguments, demand, type Endpoints, Refusal } from '../call.ts'
import { type Message, messagesOf } from '../engine/messages.ts'
import { periodOf, stored } from '../engine/values.ts'

export const messages: Endpoints = {
  'GET /gw/message/GetMessageNotificationsByTypeNew': ({ query, user }) => {
    // Paging comes after the filters, so firstResult counts matching messages. Without either
    // number the slice runs from 0 to 20.
    const first = Number(query.firstResult || 0)
    const [from, to] = rangeOf(query)
    return messagesOf(user)
      .filter(({ kind, isRead }) => (!query.messageType || kind === query.messageType) && !(isRead && query.isUnRed === 'true'))
      .filter(message => !query.tab_value || tabOf(message) === query.tab_value)
      .filter(({ on }) => (!from || on >= from) && (!to || on < to))
      .slice(first, first + Number(query.maxResults || 20))
      .map(({ id, kind, about: { entity, record }, content, on, isRead }): WorkMessage => ({
        msgId: id,
        msgType: kind,
        entityName: entity.name,
        entityLabel: entity.label,
        relatedId: record[entity.id]!,
        content,
        createdOn: on,
        unRead: !isRead,
      }))
  },

  'GET /gw/message/GetUnReadMessageCount': ({ user }) => {
    // tabOf gives either 'work' or 'oa', so the two counts add up to the number of unread
    // messages.
    const unread = messagesOf(user).filter(({ isRead }) => !isRead).map(tabOf)
    return { workCount: unread.filter(tab => tab === 'work').length, needCount: unread.filter(tab => tab === 'oa').length }
  },

  'POST /gw/message/SetMessageIsRead': ({ body, user }) => {
    const id = demand(body, 'messageId')
    const message = messagesOf(user).find(each => each.id === id)
    if (!message) throw new Refusal('消息不存在')
    message.isRead = true
  },

  'POST /gw/message/SetMessageAllIsRead': ({ user }) => {
    for (const message of messagesOf(user)) message.isRead = true
  },
}

/**
 * A kind that is not listed here falls to the 'work' tab, and so would a newly added one.
 */
const asking = new Set<MessageKind>(['Submit', 'Refuse'])
const tabOf = ({ kind }: Message): MessageTab => asking.has(kind) ? 'oa' : 'work'

const periods: Record<string, string> = { 0: '$TODAY$', 1: '$THIS_WEEK$', 3: '$THIS_MONTH$' }

/** The first day that is asked for, and the first one after it. */
function rangeOf({ dateFilterValue = '', startDate, endDate }: Arguments<string>): [from?: string, to?: string] {
  // A named period wins over the two dates. If periodOf yields nothing, the empty pair leaves both
  // ends open and no message is dropped by date.
  if (dateFilterValue) return periodOf(periods[dateFilterValue] ?? '') ?? []
  const dayOf = (moment: string | undefined, later = 0) => {
    // The end is moved one day on because the filter asks for on < to. An endDate of 31 May
    // becomes 1 June, with Date carrying the overflow, so messages from the whole of 31 May stay
    // in.
    const date = new Date(Number(moment))
    return moment ? stored(new Date(date.getFullYear(), date.getMonth(), date.getDate() + later), 3) : undefined
  }
  return [dayOf(startDate), dayOf(endDate, 1)]
}
