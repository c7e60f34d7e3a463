import type { Position } from '@/utils/map.ts'

/** A punch from outside the fence, as its own page hands it back. */
export interface FieldPunch {
  position: Position
  remark: string
}

/** What the page below the field punch page expects of it. */
export interface FieldPunchFields {
  fieldPunch: FieldPunch
}
