import { onScopeDispose, ref } from 'vue'

/** The seconds until a code may be asked for again. Stopped in between, it goes on from where it was. */
export function useCountdown(seconds = 60) {
  const running = ref(false)
  const left = ref(seconds)
  let timer: ReturnType<typeof setInterval> | undefined

  function start() {
    stop()
    running.value = true
    timer = setInterval(tick, 1000)
  }

  function tick() {
    if (left.value > 1) return void left.value--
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
