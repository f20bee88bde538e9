// Lint rules for the folders of the app and the service: an area can only import from those before it, never another area's
// pages, and imports must not be circular.
import { existsSync, readFileSync, statSync } from 'node:fs';
import { dirname, join, relative, resolve, sep } from 'node:path';
import { SERVICE_AREAS } from '../service/area-order.js';
import { AREAS } from '../src/app/areas.js';

const APP = resolve('src/app');
const ALIASES = [
  ['@core/', join(APP, 'core') + sep],
  ['@app/', APP + sep],
];

function toFile(from, source) {
  const alias = ALIASES.find(([start]) => source.startsWith(start));
  if (!alias && !source.startsWith('.')) return null;
  const path = alias ? alias[1] + source.slice(alias[0].length) : resolve(dirname(from), source);
  return (
    [path, `${path}.ts`, join(path, 'index.ts')].find(
      (file) => existsSync(file) && statSync(file).isFile(),
    ) ?? null
  );
}

const PROJECTS = [
  { folder: APP + sep, order: AREAS, list: 'src/app/areas.js' },
  { folder: resolve('service') + sep, order: SERVICE_AREAS, list: 'service/area-order.js' },
];

const projectOf = (file) => PROJECTS.find(({ folder }) => file.startsWith(folder));

/** Null for files outside all areas. */
function areaIn({ folder }, file) {
  // A file directly in the project's folder has one part only, e.g. `main.ts`, and so belongs to
  // no area.
  const path = file.startsWith(folder) ? file.slice(folder.length).split(sep) : [];
  return path.length > 1 ? path[0] : null;
}

const arrows = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    const from = context.filename;
    const project = projectOf(from);
    const area = project && areaIn(project, from);
    const check = (node, isType) => {
      const file = node.source && toFile(from, node.source.value);
      const other = file && project && areaIn(project, file);
      if (!area || !other || other === area) return;
      // A lower index means an earlier area: the one at 2 can import from 0, but not from 3. An
      // area missing from the list has -1, so its imports from other areas are reported.
      const [place, otherPlace] = [area, other].map((name) => project.order.indexOf(name));
      if (place < 0 || otherPlace > place)
        context.report({
          node,
          message: `"${area}" can't use "${other}": see the order in ${project.list}.`,
        });
      else if (file.endsWith('.page.ts') && !isType && area !== 'shell')
        context.report({
          node,
          message: 'An area can use the records, services and components of another one, but not its pages.',
        });
    };
    return {
      ImportDeclaration: (node) => check(node, node.importKind === 'type'),
      ExportNamedDeclaration: (node) => check(node, node.exportKind === 'type'),
      ExportAllDeclaration: (node) => check(node, node.exportKind === 'type'),
      ImportExpression: (node) => node.source.type === 'Literal' && check(node, false),
    };
  },
};

const IMPORT = /^\s*(?:import|export)\s(?:[^'"]*?\sfrom\s)?['"]([^'"]+)['"]|\bimport\(['"]([^'"]+)['"]\)/gm;
/**
 * Keeps the imports of each file by path, so that checking many files parses each once. Changes on
 * disk aren't noticed while the process runs.
 */
const imports = new Map();

function importsOf(file) {
  if (!imports.has(file)) {
    // The pattern has two groups: static imports and exports fill the first, `import('...')` the
    // second.
    const sources = [...readFileSync(file, 'utf8').matchAll(IMPORT)].map(([, source, late]) =>
      toFile(file, source ?? late),
    );
    imports.set(file, sources.filter(Boolean));
  }
  return imports.get(file);
}

/**
 * Searches breadth-first, so the circle it reports is a shortest one. `seen` also ends the search
 * in circles that don't contain `start`.
 */
function findCircle(start, file) {
  const open = [[file]];
  const seen = new Set();
  while (open.length) {
    const way = open.shift();
    for (const next of importsOf(way.at(-1))) {
      if (next === start) return [...way, next];
      if (!seen.has(next)) {
        seen.add(next);
        open.push([...way, next]);
      }
    }
  }
  return null;
}

const noCircle = {
  meta: { type: 'problem', schema: [] },
  create(context) {
    // Exports without `from` have no source, and a computed `import()` has no literal one. Both
    // are skipped.
    const check = ({ source }) => {
      const file = source?.type === 'Literal' && toFile(context.filename, source.value);
      const way = file && findCircle(context.filename, file);
      if (!way) return;
      const names = way.map((step) => relative('.', step)).join(' → ');
      context.report({ node: source, message: `Circular import: ${names}` });
    };
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
    };
  },
};

export const layers = { rules: { arrows, 'no-circle': noCircle } };
