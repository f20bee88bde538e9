/*
 * Writes real PDFs through `pdfFile` and checks what ends up in them. Most checks compare the text
 * that `pagesOf` finds on each page, while those for links and pictures search the raw bytes of
 * the file. The last test also runs a local server and counts its requests, to prove that nothing
 * was loaded.
 */
import assert from 'node:assert/strict';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { it } from 'node:test';
import { pagesOf } from '../testing/pdf.ts';
import { currencySigns } from './countries.ts';
import type { PdfPart } from './pdf-parts.ts';
import { pdfFile } from './pdf.ts';

const write = async (...parts: PdfPart[]) => (await pdfFile('Plan', parts)).content;
/**
 * Looks for the entry that marks an embedded image in a PDF. Shapes drawn from an SVG don't count,
 * only bitmaps.
 */
const isDrawnIn = (file: Uint8Array) => Buffer.from(file).includes('/Subtype /Image');

const DOT = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

it('a PDF shows names in many alphabets in all of its parts', async () => {
  const names = [
    'Łukasz Żółć',
    'Αλέξανδρος Παπαδόπουλος',
    'Надежда Щукина',
    'Nguyễn Thị Hồng',
    'Zoe\u0308 (½) \\',
  ];
  const [first = '', second = '', third = '', fourth = '', fifth = ''] = names;
  // Spreads the names over the parts so that the expected text below shows which part lost or
  // changed one. The emoji vanish while the space before them stays, and the row without a value
  // is missing.
  const file = await write(
    { sender: first, lines: [second] },
    { title: third, value: fourth },
    { heading: fifth },
    { text: `${first}\r\n${second} 💪🏽👨‍👩‍👧` },
    { markup: `<p>${third}</p>` },
    {
      facts: [
        [fourth, fifth],
        ['Left out', ''],
      ],
    },
    { columns: [{ title: first }], rows: [[second]] },
    { totals: [[third, fourth]] },
  );
  const [page = '', ...others] = pagesOf(file);
  // Must be a single page, as a page number in the footer would end up in the compared text.
  assert.equal(others.length, 0);
  // The last name is typed with a separate combining mark but is expected as one composed letter.
  const [one, two, three, four, five] = names.map((name) => name.normalize('NFC'));
  assert.equal(
    page.trim(),
    `${one}${two}${three}${four}${five}${one}${two} ${three}${four}${five}${one}${two}${three}${four}`,
  );
});

it('a PDF shows every currency', async () => {
  const [page = ''] = pagesOf(await write({ text: Object.values(currencySigns()).join(' ') }));
  assert.ok(page.includes('€') && page.includes('THB') && !page.includes('\0'), page);
});

it('a PDF replaces characters that its fonts lack', async () => {
  // The fraction gets a space before it, as "1⅔" would otherwise read as 12⁄3.
  const pages = pagesOf(await write({ text: '⁃ Squat → press ✓ ✔️ ✗ ★ 1⅔ ② ↑5 kg 180℃' }));
  assert.deepEqual(pages, ['– Squat -> press √ √ × * 1 2⁄3 2 (up)5 kg 180°C']);
});

it('a long table continues on numbered pages with its column titles', async () => {
  // The second cells grow from nothing to 119 letters without a space, so the later ones are too
  // wide for one line and the rows differ in height.
  const rows = Array.from({ length: 120 }, (_, index) => [`Row ${index}.`, 'W'.repeat(index)]);
  const pages = pagesOf(await write({ columns: [{ title: 'What' }, { title: 'How' }], rows }));
  assert.ok(pages.length > 3);
  pages.forEach((page, index) => {
    assert.ok(page.startsWith('WhatHow'));
    assert.ok(page.endsWith(`Page ${index + 1} of ${pages.length}`));
  });
  // Every row must turn up exactly once and in order, so none is lost or repeated at a page break.
  const found = [...pages.join('').matchAll(/Row (\d+)\./g)].map(([, index]) => Number(index));
  assert.deepEqual(
    found,
    rows.map((_, index) => index),
  );
});

it('a PDF keeps the formatting of a text', async () => {
  // In the expected text of the list, each number follows its item and the bullet leaves no text.
  // The colour "constructor" is a name that a lookup in a plain object would find.
  const cases = [
    ['<p>One</p>\n<p>two &amp; <strong>three</strong></p>', 'Onetwo & three'],
    ['<ol><li>One</li><li>Two<ul><li>Three</li></ul></li></ol>', 'One1. Two2. Three'],
    ['<h2 style="color: constructor; font-size: 900px">One</h2><script>two</script>', 'One'],
    ['One<br>two < three', 'Onetwo < three'],
    ['<table><tr><td>One</td><td>two</td></tr></table>', 'One two '],
  ] as const;
  for (const [markup, words] of cases) assert.deepEqual(pagesOf(await write({ markup })), [words]);
  const links = await write({
    markup:
      '<a href="https://a.example/">One</a> <a href="javascript:alert(1)">two</a> <a href="file:///etc">three</a>',
  });
  // Latin-1 turns each byte into one character, so a binary file can be searched as text. Of the
  // three links, only the one with https may remain.
  assert.deepEqual(
    Buffer.from(links)
      .toString('latin1')
      .match(/\/URI \(.*\)/g),
    ['/URI (https://a.example/)'],
  );
});

it('a PDF leaves out empty parts', async () => {
  // Only the titled table leaves a trace, its head row.
  const file = await write(
    { facts: [['Notes', ' ']] },
    { totals: [] },
    { columns: [{}], rows: [] },
    { columns: [{ title: 'Set' }, { title: 'Reps' }], rows: [] },
    { markup: '' },
  );
  assert.deepEqual(pagesOf(file), ['SetReps']);
});

it('a PDF leaves out only the damaged pictures', async () => {
  const picture = { type: 'image/png', content: DOT };
  const damaged = { type: 'image/png', content: DOT.subarray(0, 50) };
  // The damaged picture comes first, to show that the one after it is still drawn.
  assert.ok(isDrawnIn(await write({ picture: damaged, width: 50 }, { picture, width: 50 })));
  const pages = pagesOf(
    await write({ sender: 'One', lines: [], logo: damaged }, { picture: undefined, width: 9 }),
  );
  assert.deepEqual(pages, ['One']);
});

it('no text in a PDF can read a file or load an address', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const path = join(folder, 'dot.png');
  writeFileSync(path, DOT);
  let requests = 0;
  const server = createServer((_, reply) => {
    requests++;
    reply.end(DOT);
  });
  // Port 0 lets the system pick a free one, which the address below then reads back.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/dot.png`;
  try {
    for (const text of [path, `file://${path}`, address]) {
      const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><image href="${text}" width="9" height="9"/></svg>`;
      const file = await write(
        { sender: text, lines: [text], logo: { type: 'image/svg+xml', content: Buffer.from(drawing) } },
        { title: text, value: text },
        { text },
        { markup: `<p>${text}<img src="${text}"><span style="background: url(${text})">!</span></p>` },
        { columns: [{ title: text }], rows: [[text]] },
        { picture: { type: 'image/png', content: Buffer.from(text) }, width: 50 },
      );
      // The file and the server both hold a valid picture, so following the text as a picture
      // source would leave an image in the PDF.
      assert.ok(!isDrawnIn(file), text);
    }
    assert.equal(requests, 0);
  } finally {
    // Runs after a failed check too, as an open server would keep the process alive.
    server.close();
    rmSync(folder, { recursive: true });
  }
});
