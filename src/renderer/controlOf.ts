import { type DrawnLayout, type Option, sourceNamed } from './drawnLayout.ts'
import { formatNamed } from './fields/formats.ts'
import { fieldKinds, type Surroundings } from './fields/kinds.ts'
import { textStyle } from './textStyle.ts'
import type { FormControl } from '@/fields/control.ts'
import { startField } from '@/fields/fieldType.ts'
import { createControl } from '@/form/controls.ts'
import type { Material, MaterialOf } from '@/material/index.ts'

/** Materials that hold a value. */
export type FieldMaterial = MaterialOf<keyof typeof fieldKinds>

export const isField = (material: Material): material is FieldMaterial => material.type in fieldKinds

/** What formulas and the server call it; a field that is bound to none is called by its label. */
export const fieldName = ({ gid, datasource, label }: FieldMaterial): string =>
  datasource.field || `${label.text ?? ''}${gid}`

/** The control of a material. `entity` is that of the form, or of the lines that it stands in. */
export function controlOf(material: FieldMaterial, drawn: DrawnLayout, entity: string): FormControl {
  const { datasource, label } = material
  const { prefix_str: prefix, suffix_str: suffix } = isTyped(material) ? material.modifier : {}
  const isInline = !!drawn.root.label.inline
  const around: Surroundings = { drawn, source: sourceNamed(drawn.root, datasource.datasource), options: optionsOf(material, drawn) }
  const kindOf = fieldKinds[material.type] as (material: FieldMaterial, around: Surroundings) => Pick<FormControl, 'type'>
  return createControl(startField({
    name: fieldName(material),
    label: label.text ?? '',
    isStacked: !isInline,
    isInline,
    isUnlabelled: label.show === false,
    desc: label.placeholder_text || undefined,
    prefix, suffix,
    // What is bound to no field belongs to no record.
    entity: datasource.field ? entity : '',
    labelStyle: {
      ...textStyle({ ...label.css, textalign: label.css.textalign || (label.label_text_align === 'left' ? '' : label.label_text_align) }),
      // Four at least: where letters are so large that these have no room, the value beside a shorter label has too little, too.
      ...isInline && { '--label': `${Math.max(4, label.text?.length ?? 0)}ic` },
    },
    valueStyle: textStyle(material.css),
    clean: isTyped(material) ? formatNamed(material.datasource.format?.type) : undefined,
    defaultValue: [datasource.defaultvalue ?? ''].flat().join(),
    ...kindOf(material, around),
  }))
}

/** What is typed in one line can have a unit beside it. */
const typed = [
  'ConfigInput', 'ConfigNumber', 'ConfigMoney', 'ConfigPercent', 'ConfigEMail', 'ConfigMobileNo', 'ConfigBizEq', 'ConfigAutoNumber',
] as const
const isTyped = (material: FieldMaterial): material is MaterialOf<typeof typed[number]> =>
  (typed as readonly string[]).includes(material.type)

function optionsOf(material: FieldMaterial, { options }: DrawnLayout): readonly Option[] {
  if (!('listsource' in material)) return []
  const { datatype, listvalue } = material.listsource
  return datatype === 'datasource' && options.get(material.datasource.datasource ?? '') || listvalue
}
