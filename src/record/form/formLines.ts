/*
 * Keeps the detail lines of a form as a reactive list that starts with the stored lines and grows
 * by new or copied ones. Both ways of adding run through `append`, which closes finished lines,
 * puts the new one last and then reports it. An empty id marks a line that is not stored, which is
 * also what `isBlank` goes by.
 */
import { shallowReactive } from 'vue'
import type { FormLine, FormLines, FormPurpose, StoredLine } from '../family.ts'
import { linesTitle } from '../recordContent.ts'
import { formSections } from './formSections.ts'
import { isChanged, mistakeIn } from './saveForm.ts'
import type { FormControl } from '@/fields/control.ts'
import { startField, typeOf } from '@/fields/fieldType.ts'
import type { DetailLayout } from '@/services/universal/entities.ts'

/**
 * Shared by all forms, so no two lines get the same key, even where their ids are both empty.
 */
let lastKey = 0

/** `started` hears of every line that is added or copied, and which of the two it was. */
export function createFormLines(
  layout?: DetailLayout, purpose: FormPurpose = 'new', stored: readonly StoredLine[] = [],
  started?: (line: FormLine, purpose: FormPurpose) => void,
  isSent?: (control: FormControl) => boolean,
): FormLines {
  const { detailEntityName = '', detailEntityLabel = '', detailPickList = [], detailMulti = [], detailInfoAreas = [] } = layout ?? {}
  const [area] = detailInfoAreas
  const lineLayout = { areas: area ? [area] : [], pickList: detailPickList, multi: detailMulti }

  const controlsOf = (why: FormPurpose, fields?: StoredLine['fields']) =>
    formSections(lineLayout, why, fields, isSent).flatMap(section => section.controls)

  const lineOf = (id: string, isOpen: boolean, controls: readonly FormControl[]): FormLine =>
    shallowReactive({ key: String(++lastKey), id, isOpen, controls })

  // Several lines are an overview first.
  const list = shallowReactive(stored.map(({ id, fields }) =>
    lineOf(purpose === 'edit' ? id : '', stored.length === 1, controlsOf(purpose, fields))))

  /** Lines that are complete make room for the new one. */
  function append(controls: readonly FormControl[], why: FormPurpose): FormLine {
    // An open line stays open only while `mistakeIn` finds something in it; a closed one is not
    // opened again.
    for (const line of list) line.isOpen &&= line.controls.some(control => mistakeIn(control, true))
    const line = lineOf('', true, controls)
    list.push(line)
    // Called after the push, so whoever listens finds the line in the list.
    started?.(line, why)
    return line
  }

  return {
    entity: detailEntityName,
    title: linesTitle(detailEntityLabel),
    isDemanded: area?.useEmptyJudgment === 'true',
    asksToDelete: area?.useDeleteTips === 'true',
    list,
    add: () => append(controlsOf('new'), 'new'),
    copy: ({ controls }) => append(controls.map(copyOf), 'copy'),
    // Expects a line of this list: for any other, `indexOf` gives -1, and `splice` would take out
    // the last one.
    remove: line => void list.splice(list.indexOf(line), 1),
  }
}

/** A new line into which nobody has put anything. */
export const isBlank = ({ id, controls }: FormLine) => !id && !controls.some(control => !control.access && isChanged(control))

/**
 * Values of a type with `isOwn` belong to one record, so these fields start afresh. The copy is a
 * new object, and typing in it leaves the original line alone; `sentBefore` is empty because
 * nothing of the new line has been sent.
 */
const copyOf = (control: FormControl): FormControl =>
  shallowReactive({ ...typeOf(control).isOwn ? startField(control) : control, sentBefore: '', mistake: undefined })
