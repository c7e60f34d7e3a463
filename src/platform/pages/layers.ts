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

/** The focus may still be on the page, or on another layer. */
function closeOnEscape({ key, isComposing }: KeyboardEvent) {
  if (key === 'Escape' && !isComposing) layers.filter(({ page }) => !page || page.visible).at(-1)?.close()
}

/**
 * Something opened over the pages: going back calls `close` in place of leaving the page, and so does Escape. Returns
 * the function that reports its end.
 */
export function openLayer(close: () => void, page: Page | null = null): () => void {
  const layer = { page, close }
  layers = [...layers, layer]
  addEventListener('keydown', closeOnEscape)
  void alignHistory()
  return () => {
    layers = layers.filter(each => each !== layer)
    // Typing is not slowed down by what nobody needs.
    if (!layers.length) removeEventListener('keydown', closeOnEscape)
    void alignHistory()
  }
}

/** Going back closes what `shown` shows in place of leaving the page; Escape closes it too. */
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

/** For lists that drop down: also a tap or the focus elsewhere closes them. */
export function closeOutside(shown: Ref<boolean>, root: Readonly<Ref<HTMLElement | null>>) {
  closeOnBack(shown)
  const listening = new AbortController()
  for (const event of ['pointerdown', 'focusin']) {
    document.addEventListener(event, ({ target }) => {
      if (shown.value && !root.value?.contains(target as Node)) shown.value = false
    }, listening)
  }
  onScopeDispose(() => listening.abort())
}
