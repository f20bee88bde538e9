import assert from 'node:assert/strict';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, it } from 'node:test';
import { DataFileError, startService } from '../server.ts';
import { Store } from './store.ts';

const folder = mkdtempSync(join(tmpdir(), 'store-'));
after(() => rmSync(folder, { recursive: true }));

it('forgets what a full disk has refused', () => {
  const store = new Store(join(folder, 'full.sqlite'));
  const notes = store.collection<{ readonly text: string }>('1', 'note');
  const { id } = notes.add({ text: 'kept' });
  const { page_count: pages } = store.database.prepare('PRAGMA page_count').get() as { page_count: number };
  store.database.exec(`PRAGMA max_page_count = ${pages}`);
  const write = () =>
    store.transaction(() => {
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

it('says at the start which file it can neither read nor make', async () => {
  const dataFile = join(folder, 'damaged.sqlite');
  const store = new Store(dataFile);
  for (let count = 0; count < 200; count++) store.collection('1', 'note').add({ text: 'x'.repeat(500) });
  store.close();
  const isNamed = (error: unknown) => error instanceof DataFileError && error.message.includes(dataFile);

  const content = readFileSync(dataFile);
  writeFileSync(dataFile, content.fill(7, 8192, 60_000));
  await assert.rejects(startService({ port: 0, dataFile }), isNamed);
  writeFileSync(dataFile, 'no database at all');
  await assert.rejects(startService({ port: 0, dataFile }), isNamed);
  const within = join(dataFile, 'korvanta.sqlite');
  await assert.rejects(startService({ port: 0, dataFile: within }), isNamed);
});
