import './scripts/light-imports.mjs';
import './e2e/moment.ts';
import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/find-browser.mjs';

/** Browser tests on a phone-sized screen. Each worker has its own service and business. */
export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: '100%',
  // A test that passes the second time is reported as flaky, as a busy machine can be slow. One that fails twice has
  // failed.
  retries: 1,
  // Other machines may be several times slower.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // Pages open without sliding in, which saves time.
    reducedMotion: 'reduce',
    serviceWorkers: 'block',
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findBrowser(),
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--disable-quic',
        // A tap at a position measured while the page scrolls would miss.
        '--disable-smooth-scrolling',
      ],
    },
  },
});
