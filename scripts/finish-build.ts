// Runs after a build: joins the files of the first tab, writes the file list for live updates of the phone app, and checks
// that the first load is within its budget.
import { createHash } from 'node:crypto';
import { readFileSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { gzipSync } from 'node:zlib';
import { joinFirstFiles } from './join-first-files.ts';

const FOLDER = process.argv[2] ?? 'dist/app';
const LIST = 'pro-manifest.json';
/** In bytes. If you change it, change CONTRIBUTING.md too. */
const BUDGET = 215_000;

await joinFirstFiles(FOLDER);

const files = readdirSync(FOLDER, { recursive: true, encoding: 'utf8' })
  .map((name) => join(FOLDER, name))
  .filter((path) => statSync(path).isFile() && !path.endsWith(LIST));

const digest = (content: Buffer, kind: string) =>
  `${kind}-${createHash(kind).update(content).digest('base64')}`;

const list = files.map((path) => {
  const content = readFileSync(path);
  const integrity = ['sha256', 'sha384', 'sha512'].map((kind) => digest(content, kind)).join(' ');
  return { href: relative(FOLDER, path).replaceAll('\\', '/'), size: content.length, integrity };
});
writeFileSync(join(FOLDER, LIST), JSON.stringify(list));

const page = readFileSync(join(FOLDER, 'index.html'), 'utf8');
const named = [...page.matchAll(/(?:src|href)="([^"]+\.(?:js|css))"/g)].map(([, name]) => name);
/** The files that are loaded before anything is shown: the start page, its styles, and its code with all imports. */
const initial = new Set(['index.html', ...named]);
for (const name of initial) {
  if (!name.endsWith('.js')) continue;
  const code = readFileSync(join(FOLDER, name), 'utf8');
  for (const [, other] of code.matchAll(/(?:from|import)\s*"\.\/([^"]+\.js)"/g)) initial.add(other);
}
const size = [...initial].reduce((sum, name) => sum + gzipSync(readFileSync(join(FOLDER, name))).length, 0);
const summary = `First load: ${(size / 1000).toFixed(1)} kB compressed in ${initial.size} files`;
if (size > BUDGET) {
  console.error(
    `${summary}. The budget is ${BUDGET / 1000} kB: "The first load" in CONTRIBUTING.md says what to do.`,
  );
  process.exit(1);
}
console.log(summary);
