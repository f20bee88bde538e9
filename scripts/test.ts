// `npm test`: all that can be checked without the app, side by side with building it; then the journeys through it.
import { spawn } from 'node:child_process';

const CHECKS = ['lint', 'format:check', 'types', 'test:unit', 'test:service', 'build:e2e'];

/** Runs one of the package's scripts, and tells what it said when it has ended. */
function check(script: string): Promise<boolean> {
  const started = performance.now();
  const running = spawn('npm', ['run', '--silent', script], { stdio: ['ignore', 'pipe', 'pipe'] });
  const said: Buffer[] = [];
  for (const stream of [running.stdout, running.stderr]) stream.on('data', (part: Buffer) => said.push(part));
  return new Promise((done) =>
    running.on('close', (code) => {
      const seconds = Math.round((performance.now() - started) / 1000);
      console.log(`\n${script} ${code === 0 ? 'passed' : 'FAILED'} after ${seconds} s`);
      process.stdout.write(Buffer.concat(said));
      done(code === 0);
    }),
  );
}

const passed = await Promise.all(CHECKS.map(check));
const failed = CHECKS.filter((_, index) => !passed[index]);
if (failed.length) {
  console.error(`\nFailed: ${failed.join(', ')}`);
  process.exit(1);
}
spawn('playwright', ['test'], { stdio: 'inherit' }).on('close', (code) => process.exit(code ?? 1));
