// Runs before `npm start`, `npm run build` and `npm test`, under whatever Node the machine has, and installs what is missing.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { untilAlone } from './alone.mjs';
import { onEnd } from './on-end.mjs';
import { OWN_BROWSER, SMALL_BROWSER, findBrowser, findProgram, hasOwnBrowser } from './find-browser.mjs';

const MARK = 'node_modules/.installed';

/** The one that npm runs on. Once there are packages, they bring a newer one for the scripts, this one too. */
const NODE = /node\/v([\d.]+)/.exec(process.env.npm_config_user_agent)?.[1] ?? process.versions.node;
const [major, minor] = NODE.split('.').map(Number);

/** Ends the installation that runs. */
let stopRunning;

/** In a group of its own, which can be ended as a whole. */
const run = (command, output = 'inherit', signal = 'SIGTERM') =>
  new Promise((done) => {
    const isGroup = process.platform !== 'win32';
    const running = spawn(command, {
      shell: true,
      stdio: ['ignore', output, output],
      detached: isGroup,
    }).on('close', (code) => {
      stopRunning = undefined;
      done(code === 0);
    });
    stopRunning = () => {
      running.on('close', () => process.exit(1));
      process.kill(isGroup ? -running.pid : running.pid, signal);
    };
  });

function end(message) {
  console.error(`\n${message}`);
  process.exit(1);
}

/** What is to be installed. npm leaves out parts that say they aren't for its Node, so that another one needs them anew. */
const wanted = () =>
  `Node ${major}, ${createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')}`;

const hasPackages = () => existsSync(MARK) && readFileSync(MARK, 'utf8') === wanted();

async function installPackages() {
  if (hasPackages()) return;
  console.log('Installing packages...');
  // By itself npm takes minutes to find out that there is no network.
  const patience = '--fetch-retries=3 --fetch-retry-mintimeout=1000 --fetch-retry-maxtimeout=5000';
  const install = `npm ci --no-audit --no-fund --loglevel=error ${patience}`;
  // Asked to end, npm would go on for most of a minute, and take away what the next start installs.
  if (!(await run(install, 'inherit', 'SIGKILL')))
    end('The packages could not be installed: npm says why above. The first start needs the internet.');
  writeFileSync(MARK, wanted());
}

/** A browser with windows serves too, once the smaller one was looked for. */
function hasBrowser() {
  const found = findBrowser();
  if (!found) return hasOwnBrowser();
  return found === process.env.CHROMIUM || found.endsWith(SMALL_BROWSER) || existsSync(OWN_BROWSER);
}

async function installBrowser() {
  if (hasBrowser()) return;
  console.log('Installing a browser for the tests...');
  // Where nothing gets through, it would try for minutes.
  process.env.PLAYWRIGHT_DOWNLOAD_CONNECTION_TIMEOUT ??= '10000';
  const isOwn = (await run('npx playwright install --only-shell chromium', 'ignore')) && (await opensOwn());
  writeFileSync(OWN_BROWSER, isOwn ? 'yes' : 'no');
  if (isOwn) return;
  if (findProgram('apt-get') && process.getuid?.() === 0) {
    const install = 'DEBIAN_FRONTEND=noninteractive apt-get install -y -qq';
    // Not every Linux has the smaller one.
    const either = `${install} ${SMALL_BROWSER}${findBrowser() ? '' : ` || ${install} chromium`}`;
    await run(`apt-get update -qq && (${either})`, 'ignore');
  }
  if (!findBrowser())
    end(
      'The tests need Chromium or Chrome. Install it, or name its program in the environment variable CHROMIUM.',
    );
}

/** It may be there, and lack what it needs of the system. */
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
  end(`This needs Node 20.19, or 22.12 and newer. You have ${NODE}: https://nodejs.org has a newer one.`);

const isForTests = process.argv.includes('--browser');
if (!hasPackages() || (isForTests && !hasBrowser())) {
  onEnd(() => (stopRunning ? stopRunning() : process.exit(1)));
  await untilAlone();
  await installPackages();
  if (isForTests) await installBrowser();
}
