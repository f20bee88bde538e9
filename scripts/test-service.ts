// Runs the tests of the service. A test file whose process was killed, e.g. by a bug in Node, runs once more, as this says
// nothing about the service. Failed tests aren't repeated.
import { run } from 'node:test';
import { spec } from 'node:test/reporters';

interface Killed {
  readonly signal?: string | null;
}

/** Runs the tests. Returns whether any failed, and the files whose processes were killed. */
async function runTests(files: { globPatterns: string[] } | { files: string[] }) {
  const killed = new Set<string>();
  let hasFailed = false;
  const tests = run({ ...files, concurrency: true, execArgv: ['--import', './scripts/light-imports.mjs'] });
  tests.on('test:fail', ({ file, details }) => {
    if (file && (details.error as Killed).signal) killed.add(file);
    else hasFailed = true;
  });
  for await (const output of tests.compose(new spec())) process.stdout.write(output as string);
  return { hasFailed, killed: [...killed] };
}

const { hasFailed, killed } = await runTests({ globPatterns: ['service/**/*.test.ts'] });
if (killed.length) console.log(`\nRunning again, as their processes were killed: ${killed.join(', ')}`);
const again = killed.length ? await runTests({ files: killed }) : undefined;
process.exitCode = hasFailed || again?.hasFailed || again?.killed.length ? 1 : 0;
