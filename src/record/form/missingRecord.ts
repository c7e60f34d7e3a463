import { newRecord } from '../route/showRecord.ts'
import type { Form, Place } from '@/form/form.ts'
import { onShow, toast, usePage } from '@/platform/index.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import { getQuoteTitle } from '@/utils/repeatLibrary/quoteTitle.ts'

/** What the form of a new record leaves on the page below, whose reference field missed it. */
export interface MadeRecord {
  id: string
  nameFiledValue: string
}

/** Opens the form of a record that a reference field misses, and puts it into the field once it is saved. */
export function useMissingRecord(form: Form) {
  const { fields } = usePage<MadeRecord>()
  let asking: Place | undefined

  onShow(async () => {
    const [place, { id, nameFiledValue }] = [asking, fields]
    // Without a new record, nobody waits for one any more: the next may be for another form.
    asking = undefined
    const control = place && form.control(place)
    if (id === undefined || !control) return
    fields.id = undefined
    if (!id) return toast('获取引用标识失败')
    const name = nameFiledValue || (await req_GetEntityCascade(id, control.entity, control.name)).data?.value
    form.change(place, { g_value: name ?? '', g_fieldValue: id }, { cause: 'chosen' })
  })

  return (place: Place) => {
    const control = form.control(place)!
    const { menuName = '', menuLabel = '' } = getQuoteTitle({ to: control.to ?? '' })
    asking = place
    void newRecord(menuName, menuLabel, { nameFiledkey: control.nameField ?? '' })
  }
}
