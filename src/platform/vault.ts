const prefix = 'sealed:'
const encoder = new TextEncoder()

/** Keeps secrets in memory, and encrypted on the phone with a key that cannot be exported. */
export function createVault() {
  const values = new Map<string, string>()
  let key: Promise<CryptoKey | null> | undefined
  let writing = Promise.resolve()

  // Browsers encrypt only at secure addresses. Elsewhere, secrets live as long as the page.
  const theKey = () => key ??= globalThis.crypto?.subtle ? loadKey().catch(() => null) : Promise.resolve(null)

  /** One write after the other. Each writes what the memory holds by then, so that a removal is never undone by an earlier write. */
  function write(name: string) {
    writing = writing.then(async () => {
      const key = await theKey()
      const text = values.get(name)
      if (text === undefined || !key) return localStorage.removeItem(prefix + name)
      const sealed = await seal(key, text)
      if (values.has(name)) localStorage.setItem(prefix + name, sealed)
    }).catch(() => console.warn('A protected value could not be written'))
  }

  async function read(name: string) {
    const sealed = localStorage.getItem(prefix + name)
    const key = sealed && await theKey()
    const text = key && await unseal(key, sealed).catch(() => null)
    if (text) values.set(name, text)
  }

  return {
    async open(names: readonly string[]) {
      await Promise.all(names.map(read))
      // The key is made ahead of the first secret: the client may close right after that was set.
      void theKey()
    },
    /** Other tabs change them, too. */
    share(names: readonly string[]) {
      addEventListener('storage', ({ key }) => names.filter(name => key === prefix + name).forEach(read))
    },
    get: (name: string) => values.get(name) ?? null,
    set(name: string, text: string) {
      values.set(name, text)
      write(name)
    },
    remove(name: string) {
      values.delete(name)
      localStorage.removeItem(prefix + name)
    },
    settled: () => writing,
  }
}

async function seal(key: CryptoKey, text: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(12))
  const data = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, encoder.encode(text)))
  return btoa(Array.from([...iv, ...data], byte => String.fromCharCode(byte)).join(''))
}

async function unseal(key: CryptoKey, sealed: string): Promise<string> {
  const bytes = Uint8Array.from(atob(sealed), character => character.charCodeAt(0))
  const data = await crypto.subtle.decrypt({ name: 'AES-GCM', iv: bytes.slice(0, 12) }, key, bytes.slice(12))
  return new TextDecoder().decode(data)
}

async function loadKey(): Promise<CryptoKey> {
  const database = await request(indexedDB.open('vault', 1), open => open.result.createObjectStore('keys'))
  const keys = (mode: IDBTransactionMode) => database.transaction('keys', mode).objectStore('keys')
  const stored = await request(keys('readonly').get('main')) as CryptoKey | undefined
  if (stored) return stored
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  // With the client open in two tabs, both may make a key: the first one counts for both.
  await request(keys('readwrite').add(key, 'main')).catch(() => {})
  return await request(keys('readonly').get('main')) as CryptoKey
}

function request<T>(open: IDBRequest<T>, upgrade?: (open: IDBRequest<T>) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    open.onsuccess = () => resolve(open.result)
    open.onerror = () => reject(open.error)
    if (upgrade && 'onupgradeneeded' in open) open.onupgradeneeded = () => upgrade(open)
  })
}
