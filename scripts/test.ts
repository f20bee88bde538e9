// `npm test`: runs all checks that don't need the built app while building it, and then the browser tests.
import { spawn } from 'node:child_process';

const CHECKS = ['lint', 'format:check', 'types', 'test:unit', 'test:service', 'build:e2e'];

/** What the failed checks have printed. It comes last, where it is easy to find. */
const failures: Buffer[] = [];

/** Runs a script from package.json, and prints its output once it has passed. */
function check(script: string): Promise<boolean> {
  const started = performance.now();
  const child = spawn('npm', ['run', '--silent', script], { stdio: ['ignore', 'pipe', 'pipe'] });
  const output: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part: Buffer) => output.push(part));
  return new Promise((done) =>
    child.on('close', (code) => {
      const seconds = Math.round((performance.now() - started) / 1000);
      console.log(`\n${script} ${code === 0 ? 'passed' : 'FAILED'} after ${seconds} s`);
      if (code === 0) process.stdout.write(Buffer.concat(output));
      else failures.push(Buffer.from(`\n${script}:\n`), ...output);
      done(code === 0);
    }),
  );
}

const passed = await Promise.all(CHECKS.map(check));
const failed = CHECKS.filter((_, index) => !passed[index]);
if (failed.length) {
  process.stdout.write(Buffer.concat(failures));
  console.error(`\nFailed: ${failed.join(', ')}`);
  process.exitCode = 1;
} else {
  spawn('playwright', ['test'], { stdio: 'inherit' }).on('close', (code) => process.exit(code ?? 1));
}
