import { storage } from '@/core/storage.ts'
import { UniPushbindUserId, UniPushUnbindUserId } from '@/services/signIn.ts'

/** Messages for the signed-in user reach this phone from now on. */
export async function BINDING_CID(): Promise<boolean> {
  const clientId = storage.get('clientInfo')?.clientid
  return !!clientId && (await UniPushbindUserId(clientId)).success
}

export const CANCEL_CID = async (): Promise<boolean> => (await UniPushUnbindUserId()).success
