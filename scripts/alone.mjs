import { mkdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';

const FOLDER = '.angular';
const LOCK = `${FOLDER}/installing`;
const BEAT = 1000;

/** Two installations at once would each delete what the other one brings: the second one waits here until the first has ended. */
export async function untilAlone() {
  mkdirSync(FOLDER, { recursive: true });
  for (let isTold = false; !take(); isTold = true) {
    if (!isTold) console.log('Another start is just installing the packages. Waiting for it...');
    await pause(BEAT);
  }
  setInterval(() => utimesSync(LOCK, new Date(), new Date()), BEAT).unref();
  process.on('exit', () => rmSync(LOCK, { force: true }));
}

function take() {
  try {
    writeFileSync(LOCK, '', { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    // Who was stopped meanwhile has left it behind.
    const { mtimeMs } = statSync(LOCK, { throwIfNoEntry: false }) ?? {};
    if (mtimeMs < Date.now() - 5 * BEAT) rmSync(LOCK, { force: true });
    return false;
  }
}
