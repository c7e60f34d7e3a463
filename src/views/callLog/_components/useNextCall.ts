import { onScopeDispose, reactive } from 'vue'
import { storage } from '@/core/storage.ts'
import { usePage } from '@/platform/index.ts'
import { phoneState } from '@/utils/calls/call.ts'

export const callInterval = () => storage.get('intervalTime') ?? 10

/** Runs the seconds down to the next call. They stand still while the phone is busy, or the user looks at another page. */
export function useNextCall(call: () => void) {
  const page = usePage()
  const countdown = reactive({ state: 'off' as 'off' | 'counting' | 'asking', left: 0, start, ask, resume, stop })

  function start() {
    countdown.left = callInterval()
    countdown.state = 'counting'
  }

  /** Whether the run shall end. */
  function ask() {
    countdown.state = 'asking'
  }

  function resume() {
    countdown.state = 'counting'
  }

  function stop() {
    countdown.state = 'off'
  }

  const ticking = setInterval(() => {
    if (countdown.state !== 'counting' || phoneState.value !== 'idle' || !page.visible) return
    countdown.left--
    if (countdown.left > 0) return
    stop()
    call()
  }, 1000)
  onScopeDispose(() => clearInterval(ticking))

  return countdown
}
