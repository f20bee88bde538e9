import { defineConfig } from 'vitest/config';

/** Each test file gets its own page, so that it passes whichever files ran before it. */
export default defineConfig({ test: { pool: 'vmForks' } });
