import { createVault } from './vault.ts'

const vaults: ReturnType<typeof createVault>[] = []

/** Everything that was stored is on the phone. */
export const storageSettled = () => Promise.all(vaults.map(vault => vault.settled()))

/** Keeps a text for this tab alone, over reloads. Returns the former one. */
export function keepInTab(key: string, text: string): string | null {
  const last = sessionStorage.getItem(key)
  sessionStorage.setItem(key, text)
  return last
}

interface StorageOptions<Key> {
  secret: readonly Key[]
  /** Those of the secret ones that several tabs change: each sees at once what the others stored. */
  shared?: readonly Key[]
}

/**
 * Synchronous storage of typed values. Secret ones go through the same calls, but lie encrypted: `open` reads them into memory
 * before the app starts, and changes are written in the background.
 */
export function createStorage<Values extends object>({ secret, shared = [] }: StorageOptions<keyof Values & string>) {
  type Key = keyof Values & string
  const vault = createVault()
  vaults.push(vault)
  vault.share(shared)
  const isSecret = (key: Key) => secret.includes(key)
  /** The phone had no room for these: they live as long as the client. */
  const unsaved = new Map<Key, string>()

  function write(key: Key, text: string) {
    unsaved.delete(key)
    try {
      localStorage.setItem(key, text)
    } catch {
      unsaved.set(key, text)
    }
  }

  return {
    async open() {
      await vault.open(secret)
      // Earlier versions of the client may have kept what is a secret by now in the open.
      for (const key of secret) {
        const text = localStorage.getItem(key)
        if (text !== null && vault.get(key) === null) vault.set(key, text)
        localStorage.removeItem(key)
      }
    },

    get<K extends Key>(key: K): Values[K] | undefined {
      const text = isSecret(key) ? vault.get(key) : unsaved.get(key) ?? localStorage.getItem(key)
      if (text === null) return undefined
      try {
        return JSON.parse(text) as Values[K]
      } catch {
        // Developers, and pages beside the client, may store texts that are no JSON.
        return /^[["{]/.test(text) ? undefined : text as Values[K]
      }
    },

    set<K extends Key>(key: K, value: Values[K]) {
      const text = JSON.stringify(value)
      if (isSecret(key)) vault.set(key, text)
      else write(key, text)
    },

    remove(key: Key) {
      if (isSecret(key)) return vault.remove(key)
      unsaved.delete(key)
      localStorage.removeItem(key)
    },

    /** In bytes. */
    size: (keys: readonly Key[]) =>
      keys.reduce((sum, key) => sum + new Blob([localStorage.getItem(key) ?? '']).size, 0),

    settled: () => vault.settled(),
  }
}
