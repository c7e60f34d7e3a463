export interface Anchor {
  name: string
  /** In view. */
  type: boolean
  id: string
}

/** The anchors of a form's sections; call the returned function with the detail groups whenever those change. */
export function disposeNav(sections: readonly { title: string }[]) {
  const anchors = sections.map(({ title }, index): Anchor => ({ name: title, type: false, id: `from${index}` }))
  return (groups: readonly unknown[]) =>
    [...anchors, ...groups.map((_, index): Anchor => ({ name: `明细${index + 1}`, type: false, id: `mx${index}` }))]
}
