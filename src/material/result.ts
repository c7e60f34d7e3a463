/**
 * Both outcomes carry the same four keys, so `success` alone tells whether `data` is a value or
 * empty.
 */
export type LayoutResult<T = object> =
  | { success: true; data: T; msg: string; code: -9999 }
  | { success: false; data: Record<string, never>; msg: string; code: -9999 }

export const setData = <T>(data: T, msg = ''): LayoutResult<T> => ({ success: true, data, msg, code: -9999 })

export const setMsg = (msg: string): LayoutResult<never> => ({ success: false, data: {}, msg, code: -9999 })
