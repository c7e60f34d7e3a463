import { openOutside } from '@/platform/index.ts'

/** For clicks in text that others wrote: the page would end if a link took its place. */
export function openLinkOutside(event: MouseEvent) {
  const link = (event.target as Element).closest('a')
  if (!link) return
  event.preventDefault()
  openOutside(link.href)
}
