/** All that a page needs is there before somebody asks for it: it is drawn when the address changes, as the client's pages are. */
export const whenAsked = (draw: () => unknown) => addEventListener('hashchange', draw, { once: true })
