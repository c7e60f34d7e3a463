const unit = 1024

/** Cut, not rounded: it never says more than there is. */
export function sizeText(bytes: number): string {
  if (bytes < unit) return `${Math.trunc(bytes)}B`
  const cut = (size: number) => Math.trunc(size * 100) / 100
  return bytes < unit ** 2 ? `${cut(bytes / unit)}KB` : `${cut(bytes / unit ** 2)}M`
}
