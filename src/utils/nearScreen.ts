import { onScopeDispose } from 'vue'

/** In pixels. Browsers without `scrollMargin` notice what is near only when it appears. */
const reach = '1000px'

/** Watches elements, and tells once of each when it has come near the screen. */
export function followNear(come: (element: Element) => void) {
  const observer = new IntersectionObserver(entries => {
    for (const { isIntersecting, target } of entries) {
      if (!isIntersecting) continue
      observer.unobserve(target)
      come(target)
    }
  }, { rootMargin: reach, scrollMargin: reach })
  onScopeDispose(() => observer.disconnect())
  return observer
}
