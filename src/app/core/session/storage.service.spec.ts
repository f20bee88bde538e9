/*
 * Tests how `StorageService` holds loaded data in memory before writing it to the database, and
 * when it drops that data instead. Two instances act as two windows: `here` keeps a list, and
 * `other` shows what has reached the database.
 */
import { TestBed } from '@angular/core/testing';
import { KeyValueStore } from './key-value-store';
import { StorageService } from './storage.service';

const CODE = 'clients';
const LOADED = 1_700_000_000_000;

/** Another window, which shares the database and the session. */
function openWindow(): StorageService {
  // Created directly, as injecting it twice would return the same instance. The injected
  // `KeyValueStore` is shared.
  return TestBed.runInInjectionContext(() => new StorageService());
}

describe('loaded data', () => {
  let idle: (() => void)[];
  let here: StorageService;
  let other: StorageService;

  beforeEach(async () => {
    localStorage.clear();
    idle = [];
    // Collects the idle callbacks, so that each test decides when the phone is idle.
    vi.stubGlobal('requestIdleCallback', (act: () => void) => idle.push(act));
    await TestBed.inject(KeyValueStore).clear();
    [here, other] = [openWindow(), openWindow()];
    here.setToken('t');
    // The token must be set first, as kept data belongs to the current session. The mark is 0
    // here, because the database is empty.
    here.keep(CODE, ['Ann'], LOADED, await here.getMark(CODE));
  });

  afterEach(() => vi.unstubAllGlobals());

  // The time is read first: that compares the marks and drops outdated data, which `get` alone
  // would still return.
  const seenBy = async (storage: StorageService) => [
    await storage.getLatestUpdateTime(CODE),
    await storage.get(CODE),
  ];
  const rest = async () => {
    for (const act of idle.splice(0)) act();
    // The writes aren't awaited by the service, so give them time to finish.
    await new Promise((done) => setTimeout(done, 20));
  };

  it('is available at once, and stored when the phone is idle', async () => {
    expect(await seenBy(here)).toEqual([LOADED, ['Ann']]);
    expect(await seenBy(other)).toEqual([0, null]);
    await rest();
    expect(await seenBy(other)).toEqual([LOADED, ['Ann']]);
  });

  it.each([
    ['the page is left', () => window.dispatchEvent(new Event('pagehide')), LOADED],
    ['it is marked stale', () => here.setLatestUpdateTime(CODE, 0), 0],
  ])('is stored when %s', async (_, act, time) => {
    act();
    expect(await seenBy(other)).toEqual([time, ['Ann']]);
    expect(await seenBy(here)).toEqual([time, ['Ann']]);
  });

  it.each<[string, () => unknown, unknown[]]>([
    [
      'another window has changed the list',
      async () => {
        await other.set(CODE, ['Bob']);
        // Even an older time wins, as marks are compared for equality: this one differs from the 0
        // seen before the load.
        await other.setLatestUpdateTime(CODE, LOADED - 1);
      },
      [LOADED - 1, ['Bob']],
    ],
    ['another window has marked it stale', () => other.setLatestUpdateTime(CODE, 0), [0, null]],
    ['the session ends', () => here.clear(), [0, null]],
    ['another window has ended the session', () => localStorage.clear(), [0, null]],
  ])('is dropped when %s', async (_, act, expected) => {
    await act();
    expect(await seenBy(here)).toEqual(expected);
    // Neither an idle phone nor a closing page may write the dropped data after all.
    await rest();
    window.dispatchEvent(new Event('pagehide'));
    expect(await seenBy(other)).toEqual(expected);
  });
});
