/** The list without the item or, when it was not there, with it at the end. */
export const toggled = <Item>(list: readonly Item[], item: Item): Item[] =>
  list.includes(item) ? list.filter(each => each !== item) : [...list, item]
