import { nextTick } from 'vue'

let open = true

/** Runs a tap's function at once and drops every further one, wherever it is, until the pause has passed. */
export function repeat(run: () => void, pause = 1500) {
  if (!open) return
  open = false
  setTimeout(() => open = true, pause)
  run()
}

/** Folds or unfolds a section; `afterwards` runs on the new layout, for pages that measure it. */
export async function trigger<Member extends string>(
  record: { [M in Member]?: string }, member: Member, afterwards?: () => void,
) {
  record[member] = record[member] === 'true' ? 'false' : 'true'
  await nextTick()
  afterwards?.()
}
