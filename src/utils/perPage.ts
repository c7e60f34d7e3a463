import { computed, inject, type InjectionKey, onScopeDispose, provide, shallowReactive } from 'vue'
import { type Page, usePage } from '@/platform/index.ts'

/** What each page of a kind has open. The parts of a page `use` that; all others find the topmost page's in `top`. */
export function perPage<T extends object>(name: string) {
  const key: InjectionKey<T> = Symbol(name)
  const made = shallowReactive<(readonly [Page, T])[]>([])
  /** A page that was left stays until its save has ended, but has nothing open any more. */
  const all = computed(() => made.filter(([page]) => page.opened).map(([, opened]) => opened))

  return {
    all,
    top: computed(() => all.value.at(-1)),
    provide(opened: T) {
      provide(key, opened)
      const mine = [usePage(), opened] as const
      made.push(mine)
      onScopeDispose(() => made.splice(made.indexOf(mine), 1))
    },
    use(): T {
      const opened = inject(key)
      if (!opened) throw new Error(`There is no ${name} on this page`)
      return opened
    },
  }
}
