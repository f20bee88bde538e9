// Runs before `npm start` and `npm test`, under whatever Node the machine has, and installs what is missing.
import { execSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { findBrowser } from './find-browser.mjs';

const MARK = 'node_modules/.installed';

/** Whether there was anything to install. */
function installPackages() {
  const wanted = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
  if (existsSync(MARK) && readFileSync(MARK, 'utf8') === wanted) return false;
  console.log('Installing packages...');
  execSync('npm ci --no-audit --no-fund --loglevel=error', { stdio: 'inherit' });
  writeFileSync(MARK, wanted);
  return true;
}

function installBrowser(isNew) {
  const found = findBrowser();
  if (found?.includes('headless-shell')) return;
  // A browser with windows serves too, in twice the time: the smaller one is looked for once, where that asks nobody.
  if (found && (!isNew || process.env.CHROMIUM || process.getuid?.() !== 0)) return;
  console.log('Installing Chromium for the browser tests...');
  const install = 'DEBIAN_FRONTEND=noninteractive apt-get install -y -qq';
  // Not every Linux has the smaller one.
  const either = `${install} chromium-headless-shell${found ? '' : ` || ${install} chromium`}`;
  spawnSync('sh', ['-c', `apt-get update -qq && (${either})`], { stdio: ['ignore', 'ignore', 'inherit'] });
  if (findBrowser()) return;
  console.error(
    'The browser tests need Chromium or Chrome. Install it, or name its program in the environment variable CHROMIUM.',
  );
  process.exit(1);
}

const isNew = installPackages();
if (process.argv.includes('--browser')) installBrowser(isNew);
