export interface MessengerApp {
  /** Hands a card to a chat that the user chooses; whether it was sent, the messenger does not tell. */
  sendCard(card: MessengerCard): Promise<void>
  pay(order: PaymentOrder): Promise<boolean>
}

export interface MessengerCard {
  title: string
  picture: string
  /** The page of the messenger's own small edition of the client that a tap opens. */
  path: string
}

export interface PaymentOrder {
  orderId: string
  moneyTotal: string
  body: string
}

let connected: MessengerApp | undefined

export const connectMessengerApp = (app: MessengerApp) => void (connected = app)

export const messengerApp = () => connected
