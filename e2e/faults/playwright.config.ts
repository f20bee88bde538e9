import { defineConfig } from '@playwright/test';
import journeys from '../../playwright.config.ts';

/**
 * Tests all requests that change data with every kind of error: `npm run test:faults`, or `npm run test:faults -- -g
 * note` for some.
 */
export default defineConfig(journeys, {
  testDir: '.',
  testMatch: '*.faults.ts',
  outputDir: '../../test-results/faults',
  use: { actionTimeout: 10_000 },
});
