/*
 * Runs `Store` on files in a temporary folder and in memory, to show that undone writes leave
 * neither the database nor the cached records changed. The last test damages a data file and
 * expects `startService` to reject with an error that names it. Tests on disk share the folder, so
 * each uses its own file name.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, it } from 'node:test';
import { DataFileError, startService } from '../server.ts';
import { Store } from './store.ts';

const folder = mkdtempSync(join(tmpdir(), 'store-'));
after(() => rmSync(folder, { recursive: true }));

it("records don't change if the disk is full", () => {
  const store = new Store(join(folder, 'full.sqlite'));
  const notes = store.collection<{ readonly text: string }>('1', 'note');
  const { id } = notes.add({ text: 'kept' });
  const { page_count: pages } = store.database.prepare('PRAGMA page_count').get() as { page_count: number };
  // The file can't grow beyond its present pages, so the short change still fits but the text of
  // 500,000 characters doesn't.
  store.database.exec(`PRAGMA max_page_count = ${pages}`);
  const write = () =>
    store.transaction(() => {
      // This change succeeds and reaches the records in memory before the next write fails, so
      // `kept` returns only if they are read again.
      notes.change(id, { text: 'refused' });
      notes.add({ text: 'long '.repeat(100_000) });
    });
  assert.throws(write, /full/);
  assert.deepEqual(
    notes.all().map(({ text }) => text),
    ['kept'],
  );
  store.close();
});

it('a preview changes nothing and keeps earlier changes', () => {
  const store = new Store(':memory:');
  const [notes, others] = ['note', 'other'].map((kind) =>
    store.collection<{ readonly text: string; readonly about?: string }>('1', kind),
  );
  assert.ok(notes && others);
  const texts = () => [notes, others].flatMap((kind) => kind.all().map(({ text }) => text)).join();
  const { id } = notes.add({ text: 'first' });
  others.add({ text: 'other', about: id });
  store.transaction(() => {
    const second = notes.change(id, { text: 'second' });
    const seen = store.preview(() => {
      // The inner preview must bring the record back, or the change after it would be refused.
      store.preview(() => notes.remove(id));
      notes.change(id, { text: 'third' });
      store.removeAbout('1', 'about', id);
      return [notes.add({ text: 'fourth' }).id, texts()];
    });
    assert.deepEqual([seen[1], texts()], ['third,fourth', 'second,other']);
    // Compares identity, as a record read again would be equal but another object.
    assert.ok(notes.get(id) === second, 'records are read again');
    assert.throws(() => store.preview(() => (notes.remove(id), assert.fail('refused'))), /refused/);
    // The undone insert gives its id back too: `fourth` and `fifth` both get 3.
    assert.equal(notes.add({ text: 'fifth' }).id, seen[0]);
  });
  assert.equal(texts(), 'second,fifth,other');
  store.close();
});

it("the service names the data file that it can't read or create", async () => {
  const dataFile = join(folder, 'damaged.sqlite');
  const store = new Store(dataFile);
  for (let count = 0; count < 200; count++) store.collection('1', 'note').add({ text: 'x'.repeat(500) });
  store.close();
  const isNamed = (error: unknown) => error instanceof DataFileError && error.message.includes(dataFile);

  const content = readFileSync(dataFile);
  // Leaves the first 8,192 bytes intact, so the file still starts like a database.
  writeFileSync(dataFile, content.fill(7, 8192, 60_000));
  await assert.rejects(startService({ port: 0, dataFile }), isNamed);
  writeFileSync(dataFile, 'no database at all');
  await assert.rejects(startService({ port: 0, dataFile }), isNamed);
  // A path below a regular file can't be created. It starts with `dataFile`, so `isNamed` fits
  // here too.
  const within = join(dataFile, 'korvanta.sqlite');
  await assert.rejects(startService({ port: 0, dataFile: within }), isNamed);
});
