/*
 * Plays the messenger app: a sent card, or an order to pay, lands in a shared ref and waits there.
 * Sending resolves at once, whereas paying stays pending until pay() hands its result to the
 * stored answer.
 */
import { ref, shallowRef } from 'vue'
import type { MessengerApp, MessengerCard, PaymentOrder } from '@/platform/index.ts'

/** The card that arrived last, as the friend sees it. */
export const card = shallowRef<MessengerCard | null>(null)

export const openCard = () => {
  open(`/#/${card.value!.path.replace('pages_share/', 'views/')}`, '_blank', 'noopener')
  card.value = null
}

export const payment = shallowRef<PaymentOrder & { answer: (isPaid: boolean) => void } | null>(null)
export const isPaying = ref(false)

export async function pay() {
  isPaying.value = true
  const { orderId, answer } = payment.value!
  // A failed request becomes null, so it counts as unpaid and the waiting client still gets an
  // answer.
  const reply = await fetch('/sample/pay', { method: 'POST', body: JSON.stringify({ orderId }) }).catch(() => null)
  isPaying.value = false
  answer(!!reply?.ok)
}

export const messenger: MessengerApp = {
  async sendCard(sent) { card.value = sent },
  async pay(order) {
    const isPaid = await new Promise<boolean>(answer => { payment.value = { ...order, answer } })
    payment.value = null
    return isPaid
  },
}
