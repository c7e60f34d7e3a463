import { inject, onScopeDispose, type Ref, watch } from 'vue'
import { focusAgain } from './focus.ts'
import { alignHistory } from './history.ts'
import { isForWord } from './keyboard.ts'
import { type Page, pageKey } from './page.ts'

interface Layer {
  /** Null for what lies over all pages, such as a question to the user. */
  page: Page | null
  close: () => void
}

let layers: readonly Layer[] = []

export const layersOver = (page?: Page) => layers.filter(layer => !layer.page || layer.page === page)

/** Listens on the window: the focus may still be on the page, or in another layer. */
function closeOnEscape(event: KeyboardEvent) {
  if (event.key === 'Escape' && !isForWord(event)) layers.filter(({ page }) => !page || page.visible).at(-1)?.close()
}

/**
 * For a panel or dialog that opened over the pages: going back, or Escape, calls `close` and leaves the page open. Returns what
 * ends that.
 */
export function openLayer(close: () => void, page: Page | null = null): () => void {
  const layer = { page, close }
  layers = [...layers, layer]
  addEventListener('keydown', closeOnEscape)
  void alignHistory()
  return () => {
    layers = layers.filter(each => each !== layer)
    // Nothing listens to keys without a need: that would slow down typing.
    if (!layers.length) removeEventListener('keydown', closeOnEscape)
    void alignHistory()
  }
}

/** Going back, or Escape, hides what `shown` shows, and leaves the page open. */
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

/** For lists that drop down: a tap or the focus elsewhere closes them, too. Whoever chose is back at the button that opened them. */
export function closeOutside(shown: Ref<boolean>, root: Readonly<Ref<HTMLElement | null>>) {
  closeOnBack(shown)
  watch(shown, open => {
    if (!open && root.value?.contains(document.activeElement)) focusAgain(root.value.querySelector<HTMLElement>('button[aria-expanded]'))
  }, { flush: 'sync' })
  const listening = new AbortController()
  for (const event of ['pointerdown', 'focusin']) {
    document.addEventListener(event, ({ target }) => {
      if (shown.value && !root.value?.contains(target as Node)) shown.value = false
    }, listening)
  }
  onScopeDispose(() => listening.abort())
}
