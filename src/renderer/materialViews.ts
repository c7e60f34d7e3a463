import { chartViews } from './charts/index.ts'
import DrawnGrid from './containers/DrawnGrid.vue'
import DrawnLines from './containers/DrawnLines.vue'
import DrawnSection from './containers/DrawnSection.vue'
import DrawnTabs from './containers/DrawnTabs.vue'
import DrawnButton from './shown/DrawnButton.vue'
import DrawnCode from './shown/DrawnCode.vue'
import DrawnPage from './shown/DrawnPage.vue'
import DrawnPicture from './shown/DrawnPicture.vue'
import DrawnText from './shown/DrawnText.vue'
import type { MaterialViews } from './views.ts'

/** Each component gets its `material`, and the key of its `line` where it stands in one. Any other element is not drawn. */
export const materialViews: MaterialViews = {
  ConfigSection: DrawnSection,
  ConfigTabbar: DrawnTabs,
  ConfigGridContainer: DrawnGrid,
  ConfigSubForm: DrawnLines,
  ConfigText: DrawnText,
  ConfigStaticPicture: DrawnPicture,
  ConfigBarcode: DrawnCode,
  ConfigIFrame: DrawnPage,
  ConfigButton: DrawnButton,
  ...chartViews,
}
