import type { MaterialViews } from '../views.ts'

/** What a form shows of the records that the company has already. */
export const chartViews: MaterialViews = {}
