import { inject, onScopeDispose, type Ref, watch } from 'vue'
import { alignHistory } from './history.ts'
import { type Page, pageKey } from './page.ts'

interface Layer {
  /** Null for what lies over all pages, such as a question to the user. */
  page: Page | null
  close: () => void
}

let layers: readonly Layer[] = []

export const layersOver = (page?: Page) => layers.filter(layer => !layer.page || layer.page === page)

/** Something opened over the pages: going back calls `close` before it leaves a page. Returns the function that reports its end. */
export function openLayer(close: () => void, page: Page | null = null): () => void {
  const layer = { page, close }
  layers = [...layers, layer]
  void alignHistory()
  return () => {
    layers = layers.filter(each => each !== layer)
    void alignHistory()
  }
}

/** Going back closes what `shown` shows before it leaves the page. */
export function closeOnBack(shown: Ref<boolean>, close = () => { shown.value = false }) {
  const page = inject(pageKey, null)
  let end: (() => void) | undefined
  const release = () => {
    end?.()
    end = undefined
  }
  watch(shown, open => {
    release()
    if (open) end = openLayer(() => close(), page)
  }, { immediate: true })
  onScopeDispose(release)
}
