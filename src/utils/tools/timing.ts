import { nextTick } from 'vue'

let open = true

/** Ignores further taps, also on other buttons, until the pause has passed. */
export function repeat(run: () => void, pause = 1500) {
  if (!open) return
  open = false
  setTimeout(() => open = true, pause)
  run()
}

export function $debounce<Values extends unknown[]>(run: (...values: Values) => void, pause: number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  return (...values: Values) => {
    clearTimeout(timer)
    timer = setTimeout(() => run(...values), pause)
  }
}

/** Folds or unfolds a section; `afterwards` runs on the new layout, for pages that measure it. */
export async function trigger<Member extends string>(
  record: { [M in Member]?: string }, member: Member, afterwards?: () => void,
) {
  record[member] = record[member] === 'true' ? 'false' : 'true'
  await nextTick()
  afterwards?.()
}
