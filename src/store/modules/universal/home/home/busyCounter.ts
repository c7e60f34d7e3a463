import { reactive } from 'vue'
import { busy } from '@/core/request/busy.ts'
import { hideLoading, showLoading } from '@/platform/index.ts'

interface Progress {
  type: 'reset' | 'add' | 'accomplish'
  /** What the indicator says; read with "reset" only. */
  markedWords?: string
}

/** How long an answer may stay the last one before the indicator hides. */
const calm = 300

/** One loading indicator for all calls that follow once a page armed it. */
export function useBusyCounter() {
  const recordInterface = reactive({ addNumber: 0, accomplishNumber: 0 })
  let armed = false
  let words = ''
  let completion: ReturnType<typeof setTimeout> | undefined
  let partial: ReturnType<typeof setTimeout> | undefined

  function disarm() {
    clearTimeout(completion)
    clearTimeout(partial)
    armed = false
    hideLoading()
  }

  const steps: Record<Progress['type'], (markedWords?: string) => void> = {
    reset(markedWords) {
      if (armed) return
      armed = true
      words = markedWords || '加载中...'
      Object.assign(recordInterface, { addNumber: 0, accomplishNumber: 0 })
    },
    add() {
      if (!armed) return
      clearTimeout(completion)
      if (++recordInterface.addNumber === 1) showLoading(words)
    },
    accomplish() {
      if (!armed) return
      clearTimeout(partial)
      const isComplete = ++recordInterface.accomplishNumber === recordInterface.addNumber
      if (isComplete) completion = setTimeout(disarm, calm)
      else partial = setTimeout(disarm, calm)
    },
  }

  const PROCESSING_PROGRESS = ({ type, markedWords }: Progress) => steps[type](markedWords)

  busy.counter = {
    add: () => PROCESSING_PROGRESS({ type: 'add' }),
    accomplish: () => PROCESSING_PROGRESS({ type: 'accomplish' }),
  }

  return { recordInterface, PROCESSING_PROGRESS }
}
