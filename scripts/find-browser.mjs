import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Has no windows to draw, and takes half the time. */
export const SMALL_BROWSER = 'chromium-headless-shell';
const OTHERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
const MAC = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

/** Whether the tests' own package has brought a browser that runs here: "yes" or "no". Nothing until that was tried. */
export const OWN_BROWSER = 'node_modules/.own-browser';

/** The browser for the tests. Nothing stands for the one of their own package. */
export function findBrowser() {
  const first = [process.env.CHROMIUM, findProgram(SMALL_BROWSER)].find(isProgram);
  return first ?? (hasOwnBrowser() ? undefined : [...OTHERS.map(findProgram), MAC].find(isProgram));
}

export const hasOwnBrowser = () => read(OWN_BROWSER) === 'yes';

/** Where on the path a program is. */
export function findProgram(name) {
  return (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find(isProgram);
}

function isProgram(place) {
  try {
    accessSync(place, constants.X_OK);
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
