import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join, relative } from 'node:path';
// Part of Angular's builder, which has just used it for the bundles.
import { type RolldownOutput, rolldown } from 'rolldown';
import { preloadScript } from './preload-script.ts';

interface Output {
  readonly entryPoint?: string;
  readonly imports: readonly { readonly path: string; readonly kind: string }[];
}
type Outputs = Readonly<Record<string, Output>>;

const STATS = 'browser-stats.json';
const STARTS = ['src/main.ts', 'e2e/app/main.ts'];
/** The first pages for owners and staff. */
const FIRST_PAGES = [
  'src/app/shell/tabs/tabs.page.ts',
  'src/app/calendar/dashboard/dashboard.page.ts',
  'src/app/calendar/dashboard-events/dashboard-upcoming.page.ts',
];
const CLIENT_HOME = 'src/app/calendar/dashboard-client/dashboard-client.page.ts';
const OWN_CODE = /^(?:main|chunk)-.*\.js$/;
/**
 * Browsers compile a function when it is first called, which blocks the page for a quarter of its start. With this
 * comment, they compile all functions in the background while the file loads. Other browsers ignore it.
 */
const COMPILE_ALL = '//# allFunctionsCalledOnLoad\n';

/**
 * Joins the files of the first tab into one. The builder makes a separate file of everything that pages share. That is
 * forty for the first tab, which a phone would load in several rounds, each waiting for the network.
 */
export async function joinFirstFiles(folder: string): Promise<void> {
  const stats = [folder, dirname(folder)].map((place) => join(place, STATS)).find((path) => existsSync(path));
  // They have already been joined.
  if (!stats) return;
  const { outputs } = JSON.parse(readFileSync(stats, 'utf8')) as { readonly outputs: Outputs };
  const [start] = STARTS.flatMap((source) => fileOf(outputs, source) ?? []);
  if (!start) throw new Error('The build has no start');
  const first = firstFiles(outputs);

  const bundle = await rolldown({
    input: start,
    preserveEntrySignatures: 'allow-extension',
    plugins: [
      {
        name: 'built-files',
        resolveId: (source) => {
          const name = source.replace(/^\.\//, '');
          return outputs[name] ? name : { id: source, external: true };
        },
        load: (name) => readFileSync(join(folder, name), 'utf8'),
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false },
    entryFileNames: 'main-[hash].js',
    chunkFileNames: ({ name }) => `${name.replace(/-[\w-]{8}$/, '')}-[hash].js`,
    codeSplitting: {
      groups: [
        { name: 'main', tags: ['$initial'], priority: 2 },
        { name: 'chunk', test: (name) => first.has(name), priority: 1 },
        // What at least 12 pages use. Otherwise a page would load up to sixty small files when it is first opened.
        { name: 'chunk-shared', minShareCount: 12 },
      ],
    },
  });
  await bundle.close();

  for (const name of readdirSync(folder)) if (OWN_CODE.test(name)) rmSync(join(folder, name));
  for (const file of output) {
    if (file.type !== 'chunk') continue;
    const isFirst = file.isEntry || file.moduleIds.some((name) => first.has(name));
    writeFileSync(join(folder, file.fileName), (isFirst ? COMPILE_ALL : '') + file.code);
  }
  const filesOf = (source: string) => loadedWith(fileOf(outputs, source), output);
  const preload = preloadScript({
    client: filesOf(CLIENT_HOME),
    business: [...new Set(FIRST_PAGES.flatMap(filesOf))],
  });
  writeFileSync(join(folder, preload.name), preload.code);
  const page = join(folder, 'index.html');
  const html = readFileSync(page, 'utf8').replace(start, output[0].fileName);
  writeFileSync(page, html.replace('</head>', `<script src="${preload.name}" async></script></head>`));
  rmSync(stats);
  updateServiceWorker(folder);
}

function fileOf(outputs: Outputs, source: string): string | undefined {
  return Object.keys(outputs).find((name) => outputs[name]?.entryPoint === source);
}

/** The files of the first pages, including all imports. */
function firstFiles(outputs: Outputs): ReadonlySet<string> {
  const files = new Set<string>();
  for (const page of FIRST_PAGES) {
    const name = fileOf(outputs, page);
    if (!name) throw new Error(`The build has no file for ${page}`);
    files.add(name);
  }
  for (const name of files)
    for (const { path, kind } of outputs[name]?.imports ?? [])
      if (kind === 'import-statement' && outputs[path]) files.add(path);
  return files;
}

/** The files of the joined build that a page imports, except the one that the app starts with. */
function loadedWith(page: string | undefined, [main, ...others]: RolldownOutput['output']): string[] {
  const chunks = others.filter((file) => file.type === 'chunk');
  const own = chunks.find(({ moduleIds }) => moduleIds.some((name) => name === page));
  if (!own) throw new Error(`The build has no file for ${page}`);
  const files = new Set([own.fileName]);
  for (const name of files)
    for (const other of chunks.find(({ fileName }) => fileName === name)?.imports ?? [])
      if (other !== main.fileName) files.add(other);
  return [...files];
}

/** Updates the list of the service worker, which contains file names and a digest of the start page. */
function updateServiceWorker(folder: string): void {
  if (!existsSync(join(folder, 'ngsw.json'))) return;
  const tool = join(
    dirname(createRequire(import.meta.url).resolve('@angular/service-worker/package.json')),
    'ngsw-config.js',
  );
  execFileSync(process.execPath, [tool, relative('.', folder), 'ngsw-config.json', '/'], {
    stdio: 'inherit',
  });
}
