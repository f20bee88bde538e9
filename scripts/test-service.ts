// The service's tests. A file whose process was killed, as by a fault in Node itself, has said nothing of
// the service, so it runs once more. A test that fails has failed.
import { run } from 'node:test';
import { spec } from 'node:test/reporters';

interface Killed {
  readonly signal?: string | null;
}

/** Whether all has passed, apart from the files that were killed. */
async function play(files: { globPatterns: string[] } | { files: string[] }) {
  const killed = new Set<string>();
  let hasFailed = false;
  const tests = run({ ...files, concurrency: true, execArgv: ['--import', './scripts/light-imports.mjs'] });
  tests.on('test:fail', ({ file, details }) => {
    if (file && (details.error as Killed).signal) killed.add(file);
    else hasFailed = true;
  });
  for await (const said of tests.compose(new spec())) process.stdout.write(said as string);
  return { hasFailed, killed: [...killed] };
}

const { hasFailed, killed } = await play({ globPatterns: ['service/**/*.test.ts'] });
if (killed.length) console.log(`\nOnce more, as they were killed: ${killed.join(', ')}`);
const again = killed.length ? await play({ files: killed }) : undefined;
process.exitCode = hasFailed || again?.hasFailed || again?.killed.length ? 1 : 0;
