import { charts } from './charts.ts'
import { type Child, containers } from './containers.ts'
import { entries } from './entries.ts'
import type { Held } from './fields.ts'

/** What a layout may be made of, by its `type`. */
export const materials = { ...entries, ...containers, ...charts }

type Kinds = typeof materials
export type MaterialType = keyof Kinds

type Nested<T> = { [K in keyof T]: T[K] extends Child[] ? Material[] : T[K] }

export type MaterialOf<Type extends MaterialType> =
  { [T in Type]: { gid: string; type: T } & Nested<Held<Kinds[T]>> }[Type]

/** The root of a layout; its materials lie in `form`, those of the other containers in `children`. */
export type FormLayout = MaterialOf<'ConfigContainerForm'>

export type Material = MaterialOf<Exclude<MaterialType, 'ConfigContainerForm'>>
