/*
 * Runs the storage against the browser's own `localStorage`. A second `openStorage` plays the
 * restart: its vault begins with an empty memory, so a secret it returns has been read back and
 * decrypted. Before that, `settled` must be awaited, since secrets are written in the background.
 */
import { expect, test, vi } from 'vitest'
import { createStorage } from './storage.ts'

/** What the client finds after a restart. */
async function openStorage() {
  const storage = createStorage<{ secret: string; plain: string }>({ secret: ['secret'] })
  await storage.open()
  return storage
}

test('secrets lie encrypted; the last change counts, also while an earlier one is being written', async () => {
  const storage = await openStorage()
  storage.set('secret', 'first')
  storage.set('secret', 'second')
  await storage.settled()
  expect(JSON.stringify(localStorage)).not.toContain('second')
  expect((await openStorage()).get('secret')).toBe('second')

  // Each pause lets the write of 'third' go on for that many microtasks, so that the removal can
  // meet it at different stages. A write that did not look at the memory again after encrypting
  // would bring the secret back.
  for (const pause of [0, 1, 2, 5]) {
    storage.set('secret', 'third')
    for (let step = 0; step < pause; step++) await Promise.resolve()
    storage.remove('secret')
    await storage.settled()
    expect((await openStorage()).get('secret')).toBeUndefined()
  }
})

test('what becomes a secret with a new version is kept, and lies open no longer', async () => {
  // `open` takes over an open text only when the vault has no value for the key, which holds here
  // because the test above ends with a removal.
  localStorage.setItem('secret', '"fourth"')
  const storage = await openStorage()
  await storage.settled()
  expect(storage.get('secret')).toBe('fourth')
  expect(JSON.stringify(localStorage)).not.toContain('fourth')
})

test('a text that was written by hand is found, a broken record is not', async () => {
  const storage = await openStorage()
  localStorage.setItem('plain', 'theme-a')
  expect(storage.get('plain')).toBe('theme-a')
  // Neither text is JSON. The first comes back as it is; this one begins with a brace, so it
  // counts as a broken record.
  localStorage.setItem('plain', '{"half": ')
  expect(storage.get('plain')).toBeUndefined()
})

test('a full phone keeps values as long as the client runs', async () => {
  const storage = await openStorage()
  // The broken record of the test above still lies under 'plain', so 'a' can only come from
  // memory, and `remove` has to clear both places.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => { throw new DOMException('', 'QuotaExceededError') })
  storage.set('plain', 'a')
  expect(storage.get('plain')).toBe('a')
  storage.remove('plain')
  expect(storage.get('plain')).toBeUndefined()
  full.mockRestore()
})
