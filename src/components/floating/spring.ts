import { ref } from 'vue'

export type Side = 'left' | 'right'

/** All floating buttons rest on the side where the last one was dropped. */
export const restingSide = ref<Side>('right')

/** Only a drop into the left third of the screen goes to the left. */
export const sideOf = (centre: number, width: number): Side => centre < width / 3 ? 'left' : 'right'
