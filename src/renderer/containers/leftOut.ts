import type { FormLayout, Material, MaterialType } from '@/material/index.ts'

const groups: readonly MaterialType[] = ['ConfigSection', 'ConfigTabbar', 'ConfigGridContainer', 'ConfigSubForm']
const flat: readonly MaterialType[] = [...groups, 'ConfigArea', 'ConfigSignatureHand', 'ConfigIFrame']

/** Layouts may put these into a container, where they have no place: they are not drawn. */
const leftOut: Partial<Record<MaterialType, readonly MaterialType[]>> = {
  ConfigSection: flat,
  ConfigTabbar: flat,
  ConfigGridContainer: ['ConfigGridContainer', 'ConfigArea'],
  ConfigSubForm: [...flat, 'ConfigLocation', 'ConfigBizEq', 'ConfigReferenceMulti'],
}

/** Tabs and grids list which of their children they show. */
const named = (container: Material | FormLayout) =>
  container.type === 'ConfigTabbar' ? container.tabbar.flatMap(({ childIds = [] }) => childIds)
    : container.type === 'ConfigGridContainer' ? container.grid.columns.flatMap(({ childids }) => childids)
      : undefined

export const isLeftOut = ({ type, gid }: Material, container: Material | FormLayout) =>
  !!leftOut[container.type]?.includes(type) || named(container)?.includes(gid) === false
