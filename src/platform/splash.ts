/** The start screen is part of `index.html`, so that it shows before any script has arrived. */
export function closeSplash() {
  const splash = document.getElementById('splash')
  if (!splash) return
  splash.style.opacity = '0'
  splash.style.pointerEvents = 'none'
  setTimeout(() => splash.remove(), 250)
}
