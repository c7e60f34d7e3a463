import { onScopeDispose, ref } from 'vue'

/** The seconds until a code may be asked for again. After a stop, it goes on from where it was. */
export function useCountdown(seconds = 60) {
  const running = ref(false)
  const left = ref(seconds)
  let timer: ReturnType<typeof setInterval> | undefined
  let end = 0

  function start() {
    stop()
    running.value = true
    end = Date.now() + left.value * 1000
    timer = setInterval(tick, 1000)
  }

  /** Phones stop timers in the background, as while the user reads the code: the clock tells the time that passed. */
  function tick() {
    left.value = Math.min(left.value - 1, Math.round((end - Date.now()) / 1000))
    if (left.value > 0) return
    stop()
    left.value = seconds
  }

  function stop() {
    clearInterval(timer)
    running.value = false
  }

  onScopeDispose(stop)

  return { running, left, start, stop }
}
