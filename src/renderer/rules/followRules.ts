import { shallowReactive } from 'vue'
import { isField } from '../controlOf.ts'
import type { DrawnForm } from '../drawnForm.ts'
import { holds, isInForce, ordersOf, type Rule } from './conditions.ts'
import { statesOf } from './states.ts'
import type { FormControl } from '@/fields/control.ts'
import { sentText } from '@/fields/fieldType.ts'
import { causeAfter } from '@/form/causes.ts'
import type { Change } from '@/form/form.ts'
import { causeIn } from '@/form/lines.ts'
import type { Material } from '@/material/index.ts'

/** Shows, locks and demands what layout, rights and rules say, at the start and after each change. */
export function followRules(form: DrawnForm) {
  const { root } = form.drawn
  const rules = root.bizrule.rules.filter(isInForce)
  const hidden = shallowReactive(new Set<string>())
  /** The rules that held when they were last asked, for the form and for each line. */
  const holding = new Map<string | undefined, readonly Rule[]>()

  const closed = new Set<string | undefined>()

  function valueOf(gid: string, line?: string): string | undefined {
    const control = form.nearestControl(gid, line)
    return control && sentText(control)
  }

  function apply(line?: string, by: Pick<Change, 'cause' | 'chain'> = { cause: 'default', chain: 0 }) {
    if (closed.has(line)) return
    const before = holding.get(line) ?? []
    const now = rules.filter(({ filters }) => holds(filters, gid => valueOf(gid, line)))
    holding.set(line, now)
    const top = line === undefined ? root : form.groups.find(({ list }) => list.some(({ key }) => key === line))!.material
    const reached = new Set<FormControl>()
    for (const [material, { isHidden, access, isDemanded }] of statesOf(form.drawn, ordersOf(now.flatMap(({ actions }) => actions)), top)) {
      if (line === undefined) hidden[isHidden ? 'add' : 'delete'](material.gid)
      const control = form.controlOf(material, line)
      // Of several elements for one field, the one that is shown counts.
      if (!control || isHidden && reached.has(control)) continue
      reached.add(control)
      Object.assign(control, { hidden: isHidden, access, req: isDemanded })
      if (!control.isGenerated && isField(material)) control.desc = access ? '' : material.label.placeholder_text || undefined
    }
    for (const rule of now) if (!before.includes(rule)) setValues(rule, line, by)
  }

  /** Once, when the rule begins to hold: the user may change them again. */
  function setValues({ actions }: Rule, line: string | undefined, by: Pick<Change, 'cause' | 'chain'>) {
    const how = { cause: causeIn(form, line, causeAfter(by.cause, 'entered')), after: by }
    for (const { componentid, values } of actions.flatMap(({ type, svconfig }) => type === 'setValue' ? svconfig.list : [])) {
      const material = form.elements.get(componentid)
      const control = material && form.controlOf(material, line)
      if (control) form.change({ field: control.name, line }, values.join(), how)
    }
  }

  form.onEntered(change => {
    const { line } = change
    if (!rules.length) return
    apply(line, change)
    // Rules for lines may ask for what stands in the form.
    if (line === undefined) for (const { list } of form.groups) for (const { key } of list) apply(key, change)
  })

  return {
    apply,
    close(line?: string) {
      closed.add(line)
      for (const control of form.controls(line)) if (!control.access) Object.assign(control, { access: 'settled', desc: '' })
    },
    shows: (material: Material, line?: string) => {
      const control = form.controlOf(material, line)
      // Where the layout of a field is broken, it has no control.
      if (!control && isField(material)) return false
      return control && line !== undefined ? !control.hidden : !hidden.has(material.gid)
    },
  }
}
