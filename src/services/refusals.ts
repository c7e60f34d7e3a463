// Some refusals have no code of their own: their texts tell them apart.

/** The user may not see the records of this entity any more. */
export const isHiddenEntity = (msg: string) => msg.includes('隐藏')

/** The server has nothing to say, and the client finds the words. */
export const isWordless = (msg: string) => msg === '.'

/** No record has this id. */
export const isUnknownRecord = (msg: string) => msg === 'NullPointerException'
