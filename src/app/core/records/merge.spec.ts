/*
 * Checks the three-way merge of a record as opened, as typed and in its latest version. A field
 * changed on one side takes that side's value; one changed on both to different values keeps the
 * user's value in `mine` and is listed as a conflict. The table covers single and nested fields,
 * and the later tests cover grouped fields and the record's class.
 */
import { merge } from './merge';

type Fields = Readonly<Record<string, unknown>>;
type Case = [string, opened: Fields, typed: Fields, latest: Fields, mine: Fields, both?: readonly string[]];

const measures = { weight: 80, height: 180, bmi: 24.7 };

describe('merge', () => {
  it.each<Case>([
    [
      'different fields',
      { a: 'x', b: 'y' },
      { a: 'me', b: 'y' },
      { a: 'x', b: 'them' },
      { a: 'me', b: 'them' },
    ],
    ['the same field to the same value', { a: 'x' }, { a: 'new' }, { a: 'new ' }, { a: 'new' }],
    ['the same field', { a: 'x' }, { a: 'me' }, { a: 'them' }, { a: 'me' }, ['a']],
    ['the same list', { a: [1] }, { a: [1, 2] }, { a: [1, 3] }, { a: [1, 2] }, ['a']],
    ['a list that only the other person has emptied', { a: [1] }, { a: [1] }, { a: [] }, { a: [] }],
    [
      'a field that only they have changed, as 65.5 equals "65.50"',
      { a: '65.50' },
      { a: 65.5 },
      { a: '70.00' },
      { a: '70.00' },
    ],
    [
      'a field that only they have changed, as null equals ""',
      { a: null },
      { a: ' ' },
      { a: 'them' },
      { a: 'them' },
    ],
    ['an empty field that one of them set to 0', { a: null }, { a: 0 }, { a: 5 }, { a: 0 }, ['a']],
    ['a switch that the service sends as a number', { a: '1' }, { a: false }, { a: 1 }, { a: false }],
    ['the first digit of a phone number', { a: '0412' }, { a: '412' }, { a: '0412' }, { a: '412' }],
    [
      'a field that the latest version leaves out',
      { a: 'x', b: 'y' },
      { a: 'me', b: 'y' },
      { a: 'x' },
      { a: 'me', b: 'y' },
    ],
    [
      'an answer and the list of questions',
      { own: { size: '39', old: 'y' } },
      { own: { size: '40', old: 'y' } },
      { own: { size: '39', shirt: 'M' } },
      { own: { size: '40', shirt: 'M' } },
    ],
    [
      'the same answer',
      { own: { size: '39' } },
      { own: { size: '40' } },
      { own: {} },
      { own: { size: '40' } },
      ['own,size'],
    ],
  ])('merges changes to %s', (_, opened, typed, latest, mine, both = []) => {
    const merged = merge(opened, typed, latest);
    expect([merged.mine, merged.conflicts.map(String)]).toEqual([mine, both]);
    // Merging again from `base` must find the same conflicts. For 'me' against 'them', `base`
    // keeps 'x', so both sides still count as changed; with 'them' there, the conflict would
    // vanish.
    expect(merge(merged.base, merged.mine, latest).conflicts.map(String)).toEqual(both);
  });

  it('keeps fields together that only make sense together', () => {
    const theirs = { ...measures, height: 181, bmi: 24.4, date: '2026-12-24' };
    const merged = merge(
      { ...measures, date: '' },
      { ...measures, weight: 82, bmi: 25.3, date: '' },
      theirs,
      [['weight', 'height', 'bmi']],
    );
    // A group is named by its first field.
    expect(merged.conflicts).toEqual([['weight']]);
    // Their height of 181 is dropped, since the group is taken whole: a weight of 82 at a height
    // of 180 gives the bmi of 25.3, which wouldn't fit 181. Only they changed the date, so it
    // comes through.
    expect(merged.mine).toEqual({ weight: 82, height: 180, bmi: 25.3, date: '2026-12-24' });
    expect(merged.theirs).toEqual(theirs);
  });

  it('keeps the class of the record', () => {
    class Client {
      constructor(readonly first: string) {}
      get name() {
        return this.first;
      }
    }
    // `name` is a getter on the prototype, so it would be undefined on a plain copy of the fields.
    expect(merge(new Client('Ann'), new Client('Anna'), new Client('Ann')).mine.name).toBe('Anna');
  });
});
