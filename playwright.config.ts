import './scripts/light-imports.mjs';
import './e2e/moment.ts';
import { defineConfig } from '@playwright/test';
import { findBrowser } from './scripts/find-browser.mjs';

/** Journeys in a real browser, on a phone-sized screen. Each worker has a service and a business of its own. */
export default defineConfig({
  testDir: 'e2e',
  fullyParallel: true,
  workers: '100%',
  // What passes only then is told as flaky. A busy machine has its moments; what fails twice is wrong.
  retries: 1,
  // A machine may be several times slower than the one that a journey was written on.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // Nobody waits for pages that slide in.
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
      ],
    },
  },
});
