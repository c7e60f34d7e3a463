/*
 * Carries out on a drawn form what scripts ask for by gid. Inserting and removing assign a new
 * array to `form.materials`, whereas an attribute is written into the element itself and needs
 * `refresh` afterwards. The page, `setValue` and `extract` come from the caller.
 */
import type { DrawnForm } from '../drawnForm.ts'
import type { ScriptedForm } from './scriptInterface.ts'
import { sentText } from '@/fields/fieldType.ts'
import { generateID, type Material } from '@/material/index.ts'

/** What a drawn form does for scripts. They know its elements by their gids. */
export function scriptedForm(form: DrawnForm, own: Pick<ScriptedForm, 'page' | 'setValue' | 'extract'>): ScriptedForm {
  const find = (id: string) => form.elements.get(id)

  return {
    ...own,
    item: find,
    valueOf(id) {
      // The id must exist: `withItem` checks that before it calls this.
      const control = form.controlOf(find(id)!)
      return control && sentText(control)
    },
    /** `name` is a path, as in "label.text". */
    setAttribute(id, name, value) {
      const keys = name.split('.')
      const last = keys.pop()!
      // For "label.text" this walks to `label`, and `text` is set there. A step that is not an own
      // property ends in undefined, and nothing is written.
      const part = keys.reduce<Record<string, unknown> | undefined>((whole, key) =>
        Object.hasOwn(whole ?? {}, key) ? whole![key] as Record<string, unknown> : undefined, find(id) as unknown as Record<string, unknown>)
      if (part && typeof part === 'object' && last !== '__proto__') part[last] = value
      form.refresh()
    },
    ids: () => form.materials.map(({ gid }) => gid),
    insert(item, position, replaces) {
      const { gid, type } = item as Material
      // A pasted copy still has the gid of its source, so a gid in use is exchanged for a new one.
      const material = { ...item, gid: find(gid) ? generateID(type.slice(6)) : gid } as Material
      // Without a position nothing is replaced, and the element goes to the end.
      form.materials = form.materials.toSpliced(position ?? form.materials.length, replaces && position !== undefined ? 1 : 0, material)
    },
    remove(ids) { form.materials = form.materials.filter(({ gid }) => !ids.includes(gid)) },
    showMistake(id, message) {
      const control = form.controlOf(find(id)!)
      if (control) control.mistake = message || undefined
    },
    methods: {},
  }
}
