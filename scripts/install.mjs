// Runs before `npm start`, `npm run build` and `npm test`, with any Node that the machine has, and installs missing
// packages.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { untilAlone } from './alone.mjs';
import { onEnd } from './on-end.mjs';
import { OWN_BROWSER, SMALL_BROWSER, findBrowser, findProgram, hasOwnBrowser } from './find-browser.mjs';

const MARK = 'node_modules/.installed';

/**
 * The Node that npm runs on. The packages contain a newer one, which runs the scripts once it is installed, including
 * this one.
 */
const NODE = /node\/v([\d.]+)/.exec(process.env.npm_config_user_agent)?.[1] ?? process.versions.node;
const [major, minor] = NODE.split('.').map(Number);

/** Stops the running command. */
let stopRunning;

/** Runs a command in its own process group, so that all of its processes can be stopped. */
const run = (command, output = 'inherit', signal = 'SIGTERM') =>
  new Promise((done) => {
    const isGroup = process.platform !== 'win32';
    const child = spawn(command, {
      shell: true,
      stdio: ['ignore', output, output],
      detached: isGroup,
    }).on('close', (code) => {
      stopRunning = undefined;
      done(code === 0);
    });
    stopRunning = () => {
      child.on('close', () => process.exit(1));
      process.kill(isGroup ? -child.pid : child.pid, signal);
    };
  });

function fail(message) {
  console.error(`\n${message}`);
  process.exit(1);
}

/**
 * Identifies the packages to install. They depend on the version of Node, as npm leaves out those that don't support
 * it.
 */
const wanted = () =>
  `Node ${major}, ${createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')}`;

/**
 * If NODE_ENV is "production", `npm install` removes the tools that build the app, but not the mark. The mark may begin
 * with "All for", as an earlier version wrote it.
 */
const hasPackages = () =>
  existsSync('node_modules/.bin/ng') && existsSync(MARK) && readFileSync(MARK, 'utf8').endsWith(wanted());

async function installPackages() {
  if (hasPackages()) return;
  console.log('Installing packages...');
  // With npm's default settings, it takes minutes to notice that there is no network.
  const patience = '--fetch-retries=3 --fetch-retry-mintimeout=1000 --fetch-retry-maxtimeout=5000';
  // Without `--include=dev`, npm leaves out most packages if NODE_ENV is "production".
  const install = `npm ci --include=dev --no-audit --no-fund --loglevel=error ${patience}`;
  // If asked to stop, npm continues for most of a minute and deletes files that the next start installs. So kill it.
  if (!(await run(install, 'inherit', 'SIGKILL')))
    fail('The packages could not be installed: see the error above. The first start needs the internet.');
  writeFileSync(MARK, wanted());
}

/** A full browser is fine too, once the installation of the smaller one has been tried. */
function hasBrowser() {
  const found = findBrowser();
  if (!found) return hasOwnBrowser();
  return found === process.env.CHROMIUM || found.endsWith(SMALL_BROWSER) || existsSync(OWN_BROWSER);
}

async function installBrowser() {
  if (hasBrowser()) return;
  console.log('Installing a browser for the tests...');
  // Without a connection, it would try for minutes.
  process.env.PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT ??= '10000';
  const isOwn = (await run('npx playwright install --only-shell chromium', 'ignore')) && (await opensOwn());
  writeFileSync(OWN_BROWSER, isOwn ? 'yes' : 'no');
  if (isOwn) return;
  if (findProgram('apt-get') && process.getuid?.() === 0) {
    // New machines often install updates at the same time. Wait up to 5 minutes for them.
    const install = 'DEBIAN_FRONTEND=noninteractive apt-get install -y -qq -o DPkg::Lock::Timeout=300';
    // Not every Linux offers the smaller one.
    const either = `${install} ${SMALL_BROWSER}${findBrowser() ? '' : ` || ${install} chromium`}`;
    // Install it even if the update fails, as one source may be down, or another update running.
    await run(`apt-get update -qq; ${either}`, 'ignore');
  }
  if (!findBrowser())
    fail(
      'The tests need Chromium or Chrome. Install it, or set the environment variable CHROMIUM to its path.',
    );
}

/** Whether the installed browser starts. Some system libraries that it needs may be missing. */
async function opensOwn() {
  try {
    const { chromium } = await import('@playwright/test');
    await (await chromium.launch()).close();
    return true;
  } catch {
    return false;
  }
}

if (!(major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)))
  fail(`This needs Node 20.19, or 22.12 and newer. You have ${NODE}: https://nodejs.org has a newer one.`);

const isForTests = process.argv.includes('--browser');
if (!hasPackages() || (isForTests && !hasBrowser())) {
  onEnd(() => (stopRunning ? stopRunning() : process.exit(1)));
  await untilAlone();
  await installPackages();
  if (isForTests) await installBrowser();
}
