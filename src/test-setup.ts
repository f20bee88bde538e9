import 'fake-indexeddb/auto';

// The files share one page: a session that a test leaves behind would be signed in for the next.
afterEach(() => [localStorage, sessionStorage].forEach((storage) => storage.clear()));
