/*
 * Passes values as a request might contain them to the readers of numbers, days and texts, and
 * checks what they return or that they refuse. The cases for `longText` stay below its limit of a
 * million characters, so their refusals come from the checks on pictures, words and markup that
 * follow.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { Refusal } from './refusal.ts';
import { readDay, longText, moneyOf, text } from './values.ts';

it('accepts commas for thousands only, and refuses ambiguous amounts', () => {
  for (const [typed, amount] of [
    ['1,250.50', 1250.5],
    ['1,250,000', 1_250_000],
    ['', 0],
  ] as const)
    assert.equal(moneyOf(typed), amount, typed);
  // A comma is dropped only before exactly three digits. In "12,50" and "1,2500" it stays, so
  // `Number` returns NaN, while "-1" is a number but below the least value, 0.
  for (const typed of ['12,50', '1,2500', 'abc', '-1']) assert.throws(() => moneyOf(typed), Refusal, typed);
});

it('accepts a day with or without a time, and refuses invalid ones', () => {
  for (const typed of ['', '2028-02-29', '2026-03-10 09:30:00']) assert.equal(readDay(typed), typed);
  for (const typed of ['2026-03-10 nonsense', '2026-02-29', '2026-03-10 24:00:00', 'today'])
    assert.throws(() => readDay(typed), Refusal, typed);
});

it('accepts names in any script, but not invisible ones', () => {
  // Some of these contain joiners or variation selectors, which must survive: only a text made up
  // entirely of invisible characters becomes empty.
  const names = ['Ana', 'محمد', 'Нина', '李', '👩‍👩‍👧', '❤️', 'क्‍ष'];
  assert.deepEqual(names.map(text), names);
  const invisible = ['\u200b', '\u2800', '\u3164 \u3164', '\u00ad\u200d', '\u202e', '\0'];
  assert.deepEqual([...new Set(invisible.map(text))], ['']);
});

/**
 * Only the start of a PNG: its signature, with the width at byte 16 and the height at byte 20. No
 * pixels are needed to claim a size.
 */
const pngOf = (width: number, height: number, length = 24) => {
  const content = Buffer.alloc(length);
  content.write('\x89PNG', 'latin1');
  content.writeUInt32BE(width, 16);
  content.writeUInt32BE(height, 20);
  return content;
};
const embedded = (content: Buffer, type = 'image/png') =>
  `<img src="data:${type};base64,${content.toString('base64')}">`;

it('accepts pictures in a text unless they are too large for a phone', () => {
  const large = pngOf(4000, 3000);
  // Each claims to be 12,000 × 12,000 pixels, in the way of its format.
  const huge = {
    png: pngOf(12_000, 12_000),
    jpeg: Buffer.from('ffd8ffe00004aaaaffc0000b082ee02ee003', 'hex'),
    gif: Buffer.from('474946383961010001000000002c00000000e02ee02e00', 'hex'),
    webp: Buffer.from('52494646000000005745425056503858000000000000000' + '0df2e00df2e00', 'hex'),
  };
  assert.ok(longText(embedded(large)));
  // The sizes add up within a text: one picture of 12 million pixels passes, two are refused. All
  // the huge ones are labelled as PNG here, so their format must be recognised from the content.
  for (const refused of [
    embedded(large).repeat(2),
    ...Object.values(huge).map((content) => embedded(content)),
  ])
    assert.throws(() => longText(refused), /pictures in this text are too large/, refused);
  assert.throws(() => longText(embedded(Buffer.from('<svg/>'), 'image/svg+xml')), /can't be shown/);
});

it('accepts texts in any script, unless browsers would take long to show them', () => {
  for (const accepted of [
    'السلام عليكم '.repeat(5000),
    'नमस्ते '.repeat(10_000),
    'e\u0301te\u0301 '.repeat(15_000),
  ])
    assert.equal(longText(accepted), accepted.trim());
  // The same 900 accents as characters, as references and in elements of their own. `longText`
  // must find all three, as they look alike once shown.
  const accents = ['a' + '\u0301'.repeat(900), `a${'&#769;'.repeat(900)}`, `a${'<i>\u0301</i>'.repeat(900)}`];
  // The last text has no accents at all, but is a single word of 5,000 letters.
  for (const refused of [...accents, 'ก'.repeat(5000)])
    assert.throws(() => longText(refused), /shorter words, with fewer accents/);
  for (const letters of ['see you ', 'привет ', 'مرحبا '])
    assert.throws(() => longText(letters.repeat(20_000)), /too long/);
  assert.throws(() => longText('<p>A</p>'.repeat(20_000)), /less formatting/);
});
