import { chartViews } from './charts/index.ts'
import DrawnGrid from './containers/DrawnGrid.vue'
import DrawnLines from './containers/DrawnLines.vue'
import DrawnSection from './containers/DrawnSection.vue'
import DrawnTabs from './containers/DrawnTabs.vue'
import DrawnField from './fields/DrawnField.vue'
import { fieldKinds } from './fields/kinds.ts'
import type { MaterialViews } from './views.ts'

/** Each component gets its `material`, and the key of its `line` where it stands in one. Any other element is not drawn. */
export const materialViews: MaterialViews = {
  ...Object.fromEntries(Object.keys(fieldKinds).map(type => [type, DrawnField])),
  ConfigSection: DrawnSection,
  ConfigTabbar: DrawnTabs,
  ConfigGridContainer: DrawnGrid,
  ConfigSubForm: DrawnLines,
  ...chartViews,
}
