import type { Draft } from './draft.ts'
import type { Place } from './item.ts'
import { signedInUser } from '@/core/session.ts'
import { findUser, inTime, noPlace } from '@/fields/location/presentPlace.ts'
import { isThere, whileLoadingAt } from '@/form/atPage.ts'
import { toast } from '@/platform/index.ts'
import { today } from '@/utils/periods.ts'

/** The place of a visit is where the user is; nobody can choose or remove it. */
export const isCustomerVisit = ({ title }: Pick<Draft, 'title'>) => title === '拜访'

/** Whoever corrects a colleague's visit, or one that was over before today, is elsewhere by now. */
const isThereToday = (visitor: string, time: string) => visitor === signedInUser()?.userId && time >= today.value

/** Whether the user is where the visit is made. It may have found no place indoors; that it is finished says nothing: new ones are. */
export const isAtVisit = ({ title, edited }: Pick<Draft, 'title' | 'edited'>) => isCustomerVisit({ title }) && (!edited || isThereToday(
  (edited.principal ?? edited.owner).id, edited.finished === '1' ? edited.endTime || edited.createdOn : today.value))

/** Where something is written; null when the phone does not know. */
export async function findPlace(): Promise<Place | null> {
  const found = await findUser()
  return found && { ...found, longitude: String(found.longitude), latitude: String(found.latitude) }
}

/** Looks for the place of a visit while its user writes. */
export async function locateVisit(draft: Draft) {
  const search = findPlace()
  const locating = draft.locating = inTime(search)
  const place = await search
  // A save has taken over, and tells its user.
  if (draft.locating !== locating) return
  draft.locating = undefined
  if (place) draft.place = place
  else if (isThere(draft.page)) {
    draft.place = null
    toast(noPlace)
  }
}

/** For a save: what the phone finds later is neither sent nor shown. */
export async function awaitPlace(draft: Draft) {
  const { locating, page } = draft
  if (locating) draft.place = await (draft.locating = whileLoadingAt(page, '定位中', () => locating)) || undefined
  draft.locating = undefined
}
