import { currentPage, navigateBack } from '@/platform/index.ts'

/** Leaves the page once its closing notice was read, unless the user has left it already. */
export function closeLater(pause: number) {
  const page = currentPage.value
  setTimeout(() => currentPage.value === page && navigateBack(), pause)
}
