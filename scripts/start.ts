// Builds the app, rebuilds it after each change, and serves it together with the demo service.
import { spawn } from 'node:child_process';
import { existsSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { demoLogins, demoPassword } from '../service/demo/logins.ts';
import { DataFileError, startService } from '../service/server.ts';
import { onEnd } from './on-end.mjs';

const port = Number(process.env['PORT'] || 4200);
// Text such as `abc` becomes NaN, which isn't an integer, so this check also covers input that
// isn't a number.
if (!(Number.isInteger(port) && port > 0 && port < 65536))
  end(`PORT must be a number from 1 to 65535, not "${process.env['PORT']}".`);
const dataFolder = process.env['DATA_DIR'] || '.data';
const output = join('dist', `start-${port}`);

const service = await checkOtherAddress()
  .then(() =>
    startService({
      port,
      dataFile: join(dataFolder, 'korvanta.sqlite'),
      staticFolder: join(output, 'browser'),
    }),
  )
  .catch((error: NodeJS.ErrnoException) => {
    if (error instanceof DataFileError) end(error.message);
    // Other errors have no entry here and are thrown again, with their stack.
    const why = { EADDRINUSE: 'in use', EACCES: 'reserved' }[error.code ?? ''];
    if (!why) throw error;
    end(`Port ${port} is ${why}. Choose another one: PORT=4300 npm start`);
  });

function end(message: string): never {
  console.error(message);
  process.exit(1);
}

/**
 * Fails if another program uses this port on [::1]. Browsers try that address first for "localhost", and would show the
 * other program.
 */
function checkOtherAddress(): Promise<void> {
  // Only an address in use counts as a failure. Other errors, e.g. on a computer without IPv6,
  // mean that no program can answer there.
  const probe = createServer();
  return new Promise((done, failed) => {
    probe.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? failed(error) : done(),
    );
    probe.listen(port, '::1', () => probe.close(() => done()));
  });
}

console.log('Building the app...');
// The loop at the end waits for `index.html`, so one left from an earlier start would announce the
// app too early.
rmSync(output, { recursive: true, force: true });
/**
 * Except on Windows, the build leads a process group of its own, so that `stop` can end it with
 * its child processes through the negative process ID.
 */
const build = spawn(
  process.execPath,
  [
    'node_modules/@angular/cli/bin/ng.js',
    'build',
    '--configuration=development,demo',
    '--watch',
    `--output-path=${output}`,
  ],
  { stdio: ['ignore', 'pipe', 'inherit'], detached: process.platform !== 'win32' },
);

build.stdout.setEncoding('utf8').on('data', (text: string) => {
  if (/error/i.test(text)) process.stdout.write(text);
});
build.on('exit', (code) => void stop(code ?? 0));

/**
 * Stopping the build fires its `exit` event, which calls `stop` again. This flag makes the second
 * call return at once, so the service is closed once and the first exit code counts.
 */
let isStopping = false;
async function stop(code: number): Promise<void> {
  if (isStopping) return;
  isStopping = true;
  if (build.exitCode === null && build.pid) {
    try {
      process.kill(process.platform === 'win32' ? build.pid : -build.pid, 'SIGTERM');
    } catch {
      // The build has already ended.
    }
  }
  await service.close();
  process.exit(code);
}
onEnd(() => void stop(0));

// The build keeps running to watch for changes, so its exit can't tell when the first result is
// ready. The file can.
while (!existsSync(join(output, 'browser', 'index.html'))) await pause(100);
const logins = demoLogins.map(({ email, shows }) => `  ${email.padEnd(28)}${shows}`);
console.log(`
Korvanta runs at http://localhost:${port}

Sign in with the password ${demoPassword} as
${logins.join('\n')}

Press Ctrl-C to stop.`);
