/*
 * Checks how groupByDate sorts items into days and merges a further page into them, and how
 * getChanges reduces a record to what differs from its base.
 */
import { groupByDate } from './days';
import { getChanges } from './objects';

describe('objects', () => {
  const at = (date: string) => ({ date });
  const [morning, evening, next] = ['2024-03-05 09:00:00', '2024-03-05 18:00:00', '2024-03-06 08:00:00'].map(
    at,
  );

  it('groups items by day, sorted by time', () => {
    const groups = groupByDate(null, [next, evening, morning]);
    expect(Object.entries(groups)).toEqual([
      ['2024-03-05', [morning, evening]],
      ['2024-03-06', [next]],
    ]);
    expect(groupByDate(null, [evening, morning], 'date', undefined, true)).toEqual({
      '2024-03-05': [evening, morning],
    });
  });

  it('adds another page without changing the existing groups', () => {
    // Frozen, so that any write to the groups already shown throws an error.
    const shown = Object.freeze({
      '2024-03-06': Object.freeze([next]),
      '2024-03-05': Object.freeze([morning]),
    });
    const groups = groupByDate(shown, [evening]);
    // Comparing entries also checks the order of the days: the earlier one comes first, although
    // it was second before.
    expect(Object.entries(groups)).toEqual([
      ['2024-03-05', [morning, evening]],
      ['2024-03-06', [next]],
    ]);
    expect(shown['2024-03-05']).toEqual([morning]);
  });

  // Lists are compared by index, so a changed second item gives { 1: 3 }. Fields or items that
  // only the base has aren't reported.
  it.each([
    [{ a: 1, b: { c: 1, d: 2 } }, { a: 1, b: { c: 1, d: 3 } }, { b: { d: 2 } }],
    [{ a: null }, { a: { b: 1 } }, { a: null }],
    [{ a: { b: 1 } }, { a: null }, { a: { b: 1 } }],
    [{ list: [1, 3] }, { list: [1, 2] }, { list: { 1: 3 } }],
    [{ list: [1] }, { list: [1, 2] }, { list: {} }],
    [{ a: undefined, b: new Date(0) }, { b: '1970-01-01T00:00:00.000Z', c: 1 }, {}],
    [{ a: 1 }, null, {}],
  ])('finds the changes from %j', (current, base, changes) => {
    expect(getChanges(current, base)).toEqual(changes);
  });
});
