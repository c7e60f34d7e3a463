import { computed, inject, type InjectionKey, onScopeDispose, provide, shallowReactive } from 'vue'

/** What each page of a kind has open. The parts of a page `use` that; all others find the topmost page's in `top`. */
export function perPage<T extends object>(name: string) {
  const key: InjectionKey<T> = Symbol(name)
  const all = shallowReactive<T[]>([])

  return {
    all,
    top: computed(() => all.at(-1)),
    provide(opened: T) {
      provide(key, opened)
      all.push(opened)
      onScopeDispose(() => all.splice(all.indexOf(opened), 1))
    },
    use(): T {
      const opened = inject(key)
      if (!opened) throw new Error(`There is no ${name} on this page`)
      return opened
    },
  }
}
