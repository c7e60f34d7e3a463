import { type Component, inject, type InjectionKey } from 'vue'
import type { MaterialType } from '@/material/index.ts'

/** Which component draws each element of a form. Containers may hold one another: imports would go round in a circle. */
export type MaterialViews = Partial<Record<MaterialType, Component>>

export const viewsKey: InjectionKey<MaterialViews> = Symbol('views')
export const useViews = () => inject(viewsKey, {})
