import 'fake-indexeddb/auto';

// Tests can be slow on a busy machine.
vi.setConfig({ testTimeout: 30_000 });
const { waitFor } = vi;
vi.waitFor = (check, options = 20_000) => waitFor(check, options);

// All tests of a file share one page, so a session left by one test would be signed in for the next.
afterEach(() => [localStorage, sessionStorage].forEach((storage) => storage.clear()));

// What a component is still loading would fail once the page is closed.
afterAll(() => vi.dynamicImportSettled());
