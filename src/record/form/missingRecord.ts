import { newRecord } from '../route/showRecord.ts'
import type { Form, Place } from '@/form/form.ts'
import { onShow, toast, usePage } from '@/platform/index.ts'
import { req_GetEntityCascade } from '@/services/universal/forms.ts'
import { getQuoteTitle } from '@/utils/repeatLibrary/quoteTitle.ts'

/** What a form that was opened for a reference field leaves on the page below it. */
export interface MadeRecord {
  id: string
  nameFiledValue: string
}

/** Opens the form of a record that a reference field misses; the field holds it once it is saved. */
export function useMissingRecord(form: Form) {
  const { fields } = usePage<MadeRecord>()
  let asking: Place | undefined

  onShow(async () => {
    const [place, { id, nameFiledValue }] = [asking, fields]
    // Whoever comes back without a record asks no more: the next one may be for another form of the page.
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
