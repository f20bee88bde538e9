import { mkdirSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';

const FOLDER = '.angular';
const LOCK = `${FOLDER}/installing`;
const BEAT = 1000;

/** Waits until no other installation is running, as two at once would delete each other's files. */
export async function untilAlone() {
  mkdirSync(FOLDER, { recursive: true });
  for (let isAnnounced = false; !lock(); isAnnounced = true) {
    if (!isAnnounced) console.log('Another command is already installing the packages. Waiting for it...');
    await pause(BEAT);
  }
  setInterval(() => utimesSync(LOCK, new Date(), new Date()), BEAT).unref();
  process.on('exit', () => rmSync(LOCK, { force: true }));
}

function lock() {
  try {
    writeFileSync(LOCK, '', { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    // An installation that was killed leaves its lock behind.
    const { mtimeMs } = statSync(LOCK, { throwIfNoEntry: false }) ?? {};
    if (mtimeMs < Date.now() - 5 * BEAT) rmSync(LOCK, { force: true });
    return false;
  }
}
