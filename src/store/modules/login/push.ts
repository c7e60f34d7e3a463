import { storage } from '@/core/storage.ts'
import { createPushClient } from '@/platform/index.ts'
import { UniPushbindUserId, UniPushUnbindUserId } from '@/services/signIn.ts'

/** Messages for the signed-in user reach this phone from now on. */
export async function BINDING_CID(): Promise<boolean> {
  const client = storage.get('clientInfo') ?? createPushClient()
  storage.set('clientInfo', client)
  return (await UniPushbindUserId(client.clientid)).success
}

export const CANCEL_CID = async (): Promise<boolean> => (await UniPushUnbindUserId()).success
