import 'fake-indexeddb/auto';

// A busy machine takes its time.
vi.setConfig({ testTimeout: 30_000 });

// The files share one page: a session that a test leaves behind would be signed in for the next.
afterEach(() => [localStorage, sessionStorage].forEach((storage) => storage.clear()));
