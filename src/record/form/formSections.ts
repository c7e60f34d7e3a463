import { shallowReactive } from 'vue'
import { cellsOf } from '../entity/layoutCells.ts'
import type { RecordForm } from '../family.ts'
import type { FormPurpose } from './openForm.ts'
import { signedInUser } from '@/core/session.ts'
import { asReference, type FieldValue, type FormControl } from '@/fields/control.ts'
import { copyField, isEmpty, mergeField, startField, typeOf } from '@/fields/fieldType.ts'
import { createControl, eachField } from '@/form/controls.ts'
import type { FormSection } from '@/form/form.ts'
import type { EntityLayout, LayoutArea, LayoutCell } from '@/services/universal/entities.ts'
import type { EntityField } from '@/services/universal/records.ts'

interface SectionWays extends Pick<RecordForm, 'accessTo'> {
  isSent?(control: FormControl): boolean
  /** Keeps the fields locked that say who made the record, and when, whatever the user's rights. */
  keepsSystem?: boolean
}

type SectionLayout = Pick<EntityLayout, 'areas' | 'pickList' | 'multi' | 'OAType'>

/**
 * The fields that the user may read or write, in the sections of a form or of one detail line, with what they start with. A
 * copy takes over what the user may write, and what is sent all the same.
 */
export function formSections(
  { areas, pickList, multi, OAType }: SectionLayout, purpose: FormPurpose, stored: readonly EntityField[] = [],
  { isSent, keepsSystem, accessTo: particular }: SectionWays = {},
): FormSection[] {
  const fields = new Map(stored.map(field => [field.fieldName, field]))
  const options = new Map(pickList.map(list => [list.fieldName, list.options]))
  const choices = new Map(multi.map(list => [list.fieldName, list]))

  function startOf(cell: LayoutCell): FormControl {
    const { options: names, defaultValue = cell.defaultValue } = choices.get(cell.name) ?? {}
    const control = asReference({
      ...cell, ...accessTo(cell, purpose, keepsSystem), ...particular?.(cell, purpose), defaultValue, OAType,
      g_pickListOptions: options.get(cell.name), g_multiOptions: names?.split(','),
      // The server applies this filter itself; records that are chosen in the form may set another.
      referenceFilterCondition: undefined,
    })
    // What the server makes for each record is not copied.
    const starts = purpose === 'new' || purpose === 'copy' && (control.access && !isSent?.(control) || typeOf(control).isOwn)
    if (purpose === 'new' && cell.name === 'owningUser') return { ...control, ...presentUser() }
    if (starts) return startField(control)
    const merged = mergeField(control, fields.get(cell.name) ?? { fieldName: cell.name })
    if (purpose === 'copy') return copyField(merged)
    return cell.readable || !isEmpty(merged) ? merged : { ...merged, isUnread: true }
  }

  const controlsOf = (area: LayoutArea) =>
    eachField(cellsOf(area).filter(cell => cell.readable || mayWrite(cell, purpose)), cell => createControl(startOf(cell)))
  return areas.map(area =>
    shallowReactive({ id: area.id, title: area.title, isOpen: area.isSpread === 'false', controls: controlsOf(area) }))
}

const mayWrite = ({ canCreate, canUpdate }: LayoutCell, purpose: FormPurpose) => purpose === 'edit' ? canUpdate : canCreate

const madeByServer = ['createdBy', 'createdOn', 'owningBusinessUnit', 'modifiedBy', 'modifiedOn', 'autonumber']
const isMadeByServer = ({ name, type }: LayoutCell) => madeByServer.includes(name) || type === 'autonumber'

function accessTo(cell: LayoutCell, purpose: FormPurpose, keepsSystem = false): Partial<FormControl> {
  const { compute, onlyWebExpression, autoLocation } = cell
  const isLocked = !mayWrite(cell, purpose) || !!compute && !onlyWebExpression || keepsSystem && madeByServer.includes(cell.name)
  // The phone fills in a position: nobody types it, but it is saved.
  const access = autoLocation ? 'settled' : isLocked ? 'locked' : undefined
  const isGenerated = isMadeByServer(cell)
  return { access, isGenerated, desc: access && isGenerated ? '保存后自动生成' : undefined }
}

function presentUser(): FieldValue {
  const { userName = '', userId = '' } = signedInUser() ?? {}
  return { g_value: userName, g_fieldValue: userId }
}
