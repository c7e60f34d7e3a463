/** Of several that have the same name, nobody knows which is meant. */
export const onlyOne = <Found>(found: readonly Found[]): Found | undefined => found.length === 1 ? found[0] : undefined
