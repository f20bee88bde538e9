import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Draws no windows, so tests take half the time. */
export const SMALL_BROWSER = 'chromium-headless-shell';
const OTHERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const MAC = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

/** Contains "yes" or "no": whether the browser that comes with Playwright runs here. Missing until that has been tried. */
export const OWN_BROWSER = 'node_modules/.own-browser';

/** The browser for the tests, or undefined for the one that comes with Playwright. */
export function findBrowser() {
  const first = [process.env.CHROMIUM, findProgram(SMALL_BROWSER)].find(isProgram);
  return first ?? (hasOwnBrowser() ? undefined : [...OTHERS.map(findProgram), MAC].find(isProgram));
}

export const hasOwnBrowser = () => read(OWN_BROWSER) === 'yes';

/** The path of a program in one of the folders of `PATH`. */
export function findProgram(name) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find(isProgram);
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function read(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return undefined;
  }
}
