/*
 * Exercises `SelectionList` without rendering, using plain signals for the rows and the initial
 * selection. Rows are read through `shown`, so a check covers search, order and the fifteen-row
 * steps together. Signals recompute when read, so nothing has to be awaited between a change and
 * its check.
 */
import { signal } from '@angular/core';
import { SelectionList } from './selection-list';

interface Row {
  readonly id: string;
  readonly name: string;
}

/**
 * Ids and names count from 1, so `rows(2)` gives "Row 1" and "Row 2".
 */
const rows = (count: number, name = (at: number) => `Row ${at}`): Row[] =>
  Array.from({ length: count }, (_, at) => ({ id: String(at + 1), name: name(at + 1) }));

function open(all: readonly Row[], chosen: readonly string[] = []) {
  const source = signal(all);
  const list = new SelectionList({
    all: source,
    idOf: ({ id }) => id,
    textOf: ({ name }) => name,
    chosen: signal(chosen),
  });
  return { list, source, ids: () => list.shown().map(({ id }) => id) };
}

describe('SelectionList', () => {
  it('shows fifteen more rows at a time', () => {
    const { list, ids } = open(rows(16));
    expect([ids().length, list.hasMore()]).toEqual([15, true]);
    list.more();
    expect([ids().length, list.hasMore()]).toEqual([16, false]);
    // Both the old and the new list have sixteen rows, but a new search goes back to the first
    // fifteen.
    list.text.set('row');
    expect(ids()).toHaveLength(15);
  });

  it('puts selected rows first when opened or searched, but never moves rows on a tap', () => {
    const { list, ids } = open(rows(5), ['4']);
    expect(ids()).toEqual(['4', '1', '2', '3', '5']);
    list.toggle('4');
    list.toggle('3');
    // The selection is now only 3, yet the order stays, because `found` reads the selection
    // untracked.
    expect(ids()).toEqual(['4', '1', '2', '3', '5']);
    list.text.set('row');
    // The search recomputes the order with the current selection, so 3 moves up and 4 returns to
    // its place.
    expect(ids()).toEqual(['3', '1', '2', '4', '5']);
    expect(list.chosenIds).toEqual(['3']);
  });

  it('ignores case and accents in a search, and keeps hidden rows selected', () => {
    const { list, ids } = open(
      [
        { id: '1', name: 'Chloé Berg' },
        { id: '2', name: 'F.I.T (Studio)' },
        { id: '3', name: 'FIRST &amp; Last' },
      ],
      ['1'],
    );
    const find = (text: string) => {
      list.text.set(text);
      return ids();
    };
    expect(find('chloe  b')).toEqual(['1']);
    expect(find('F.I.T (')).toEqual(['2']);
    expect(find('first &')).toEqual(['3']);
    expect(find('zzz')).toEqual([]);
    expect(list.isChosen('1')).toBe(true);
  });

  it('shows rows that arrive later', () => {
    const { source, ids } = open([], ['2']);
    expect(ids()).toEqual([]);
    source.set(rows(3));
    expect(ids()).toEqual(['2', '1', '3']);
  });

  it('searches ten thousand rows without delay', () => {
    const { list, ids } = open(rows(10_000, (at) => `Zoë Özdemir-${at} (lead)`));
    // Normalises all the texts before the clock starts, so that only the searches are timed.
    ids();
    const start = performance.now();
    for (const text of ['z', 'zo', 'zoe', 'zoe o', 'ozdemir-99', 'ozdemir-9999']) {
      list.text.set(text);
      ids();
    }
    expect(ids()).toEqual(['9999']);
    expect((performance.now() - start) / 6).toBeLessThan(30);
  });
});
