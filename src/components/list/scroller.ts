import type { InjectionKey, Ref } from 'vue'

/** The element in which a list scrolls, for what follows its scrolling. */
export const scrollerKey: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('scroller')
