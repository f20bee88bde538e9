import { defineConfig } from '@playwright/test';
import journeys from '../../playwright.config.ts';

/** Every write of the app under every fault: `npm run test:faults`, or `npm run test:faults -- -g note` for some. */
export default defineConfig(journeys, {
  testDir: '.',
  testMatch: '*.faults.ts',
  outputDir: '../../test-results/faults',
  use: { actionTimeout: 10_000 },
});
