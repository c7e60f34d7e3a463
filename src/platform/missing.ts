// What the oldest browsers lack that the client works on (iOS 16.4, Chromium 109), and that we or our packages use. The
// build rewrites syntax for them, not functions.

URL.canParse ??= (address, base) => {
  try {
    return !!new URL(address, base)
  } catch {
    return false
  }
}

const changedCopies = {
  toReversed(this: unknown[]) { return [...this].reverse() },
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) { return [...this].sort(compare) },
  toSpliced(this: unknown[], ...change: [start: number, count: number, ...added: unknown[]]) {
    const copy = [...this]
    copy.splice(...change)
    return copy
  },
}

for (const [name, value] of Object.entries(changedCopies)) {
  // Like those of the browser, they do not count as content of a list.
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value, configurable: true, writable: true })
}
