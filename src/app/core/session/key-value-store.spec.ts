/*
 * Tests the store against the browser's real IndexedDB in three hard cases: another connection
 * blocks it, the page is left, or opening never finishes.
 */
import { TestBed } from '@angular/core/testing';
import { KeyValueStore } from './key-value-store';
import { StorageService } from './storage.service';

it('waits only once for a blocked database, and uses it again later', async () => {
  const storage = TestBed.inject(StorageService);
  const log = vi.spyOn(console, 'error').mockReturnValue();
  await storage.set('clients', ['Ann']);
  expect(await storage.get('clients')).toEqual(['Ann']);

  // Another page blocks the database.
  const database = await new Promise<IDBDatabase>((done) => {
    const request = indexedDB.open('__korvantadb');
    request.onsuccess = () => done(request.result);
  });
  const entries = database.transaction('entries', 'readwrite').objectStore('entries');
  let isHeld = true;
  // Each answer requests the next one, so the transaction never runs out of requests and stays
  // open. As it is a readwrite transaction, others on the same entries have to wait.
  const hold = (): void => {
    if (isHeld) entries.get('clients').onsuccess = hold;
  };
  hold();
  const begin = performance.now();
  expect(await storage.get('clients')).toBeNull();
  const first = performance.now() - begin;
  expect(await storage.get('clients')).toBeNull();
  // The first call waits the full 1500 ms. After that timeout the next one gets 0 ms.
  expect(performance.now() - begin - first).toBeLessThan(first / 2);

  isHeld = false;
  await vi.waitFor(async () => expect(await storage.get('clients')).toEqual(['Ann']));
  // An open connection would block the deletion in the next test.
  database.close();
  log.mockRestore();
});

it('closes the database when leaving the page, and reopens it on return', async () => {
  const store = TestBed.inject(KeyValueStore);
  await store.set('theme', 'dark');
  window.dispatchEvent(new Event('pagehide'));
  const isFree = new Promise((done) => {
    const request = indexedDB.deleteDatabase('__korvantadb');
    request.onsuccess = () => done(true);
    request.onblocked = () => done(false);
  });
  expect(await isFree).toBe(true);
  await store.set('theme', 'light');
  expect(await store.get('theme')).toBe('light');
});

it('replaces a database that never opens, even after a restart', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // This request never fires an event. Only the first call is replaced, so opening the next
  // database works.
  const open = vi.spyOn(indexedDB, 'open').mockReturnValueOnce({} as IDBOpenDBRequest);
  const newRun = () => TestBed.runInInjectionContext(() => new KeyValueStore());
  const store = newRun();
  const given = store.set('theme', 'dark').catch(() => 'given up');
  // Passes both limits: the operation gives up after 1500 ms, and the database counts as locked
  // after 5000 ms.
  await vi.advanceTimersByTimeAsync(6000);
  vi.useRealTimers();
  expect(await given).toBe('given up');
  // The abandoned `set` still runs, and writes to the replacement once that is open.
  await vi.waitFor(async () => expect(await store.get('theme')).toBe('dark'));
  // A new instance shares no memory with the first, so it must read the replacement's number from
  // `phoneStore`.
  expect(await newRun().get('theme')).toBe('dark');
  open.mockRestore();
});
