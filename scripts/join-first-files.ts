import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join, relative } from 'node:path';
// Angular's builder brings it along, and has just put the files together by it.
import { rolldown } from 'rolldown';

interface Output {
  readonly entryPoint?: string;
  readonly imports: readonly { readonly path: string; readonly kind: string }[];
}
type Outputs = Readonly<Record<string, Output>>;

const STATS = 'browser-stats.json';
const STARTS = ['src/main.ts', 'e2e/app/main.ts'];
/** What somebody of the business sees first. */
const FIRST_PAGES = [
  'src/app/shell/tabs/tabs.page.ts',
  'src/app/calendar/dashboard/dashboard.page.ts',
  'src/app/calendar/dashboard-events/dashboard-upcoming.page.ts',
];
const OWN_CODE = /^(?:main|chunk)-.*\.js$/;
/**
 * Browsers prepare a function when it is first called, and the page stands still meanwhile: a quarter of the start. This has
 * them do it beside the page, as the file arrives. Who doesn't know the words ignores them.
 */
const PREPARE_ALL = '//# allFunctionsCalledOnLoad\n';

/**
 * The builder makes a file of each bit that pages share: forty for the first tab, and a phone finds out about them in several
 * rounds, each of which waits for the network. Here they become one file.
 */
export async function joinFirstFiles(folder: string): Promise<void> {
  const stats = [folder, dirname(folder)].map((place) => join(place, STATS)).find((path) => existsSync(path));
  // It has been done already.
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
      ],
    },
  });
  await bundle.close();

  for (const name of readdirSync(folder)) if (OWN_CODE.test(name)) rmSync(join(folder, name));
  for (const file of output) {
    if (file.type !== 'chunk') continue;
    const isFirst = file.isEntry || file.moduleIds.some((name) => first.has(name));
    writeFileSync(join(folder, file.fileName), (isFirst ? PREPARE_ALL : '') + file.code);
  }
  const page = join(folder, 'index.html');
  writeFileSync(page, readFileSync(page, 'utf8').replace(start, output[0].fileName));
  rmSync(stats);
  tellServiceWorker(folder);
}

function fileOf(outputs: Outputs, source: string): string | undefined {
  return Object.keys(outputs).find((name) => outputs[name]?.entryPoint === source);
}

/** The files of the first pages, with all that they import. */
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

/** It keeps the files by name, and refuses a start page that isn't the one that it was told about. */
function tellServiceWorker(folder: string): void {
  if (!existsSync(join(folder, 'ngsw.json'))) return;
  const tool = join(
    dirname(createRequire(import.meta.url).resolve('@angular/service-worker/package.json')),
    'ngsw-config.js',
  );
  execFileSync(process.execPath, [tool, relative('.', folder), 'ngsw-config.json', '/'], {
    stdio: 'inherit',
  });
}
