import { merge } from './merge';

type Fields = Readonly<Record<string, unknown>>;
type Case = [string, opened: Fields, typed: Fields, latest: Fields, mine: Fields, both?: readonly string[]];

const measures = { weight: 80, height: 180, bmi: 24.7 };

describe('a record that two people change', () => {
  it.each<Case>([
    [
      'another field each',
      { a: 'x', b: 'y' },
      { a: 'me', b: 'y' },
      { a: 'x', b: 'them' },
      { a: 'me', b: 'them' },
    ],
    ['the same field alike', { a: 'x' }, { a: 'new' }, { a: 'new ' }, { a: 'new' }],
    ['the same field', { a: 'x' }, { a: 'me' }, { a: 'them' }, { a: 'me' }, ['a']],
    ['the same list', { a: [1] }, { a: [1, 2] }, { a: [1, 3] }, { a: [1, 2] }, ['a']],
    ['a list that only they have emptied', { a: [1] }, { a: [1] }, { a: [] }, { a: [] }],
    ['nothing here, as 65.5 is "65.50"', { a: '65.50' }, { a: 65.5 }, { a: '70.00' }, { a: '70.00' }],
    ['nothing here, as null is ""', { a: null }, { a: ' ' }, { a: 'them' }, { a: 'them' }],
    ['"nothing" to 0', { a: null }, { a: 0 }, { a: 5 }, { a: 0 }, ['a']],
    ['a switch, which travels as a number', { a: '1' }, { a: false }, { a: 1 }, { a: false }],
    ['a phone number by its first digit', { a: '0412' }, { a: '412' }, { a: '0412' }, { a: '412' }],
    ['what the read leaves out', { a: 'x', b: 'y' }, { a: 'me', b: 'y' }, { a: 'x' }, { a: 'me', b: 'y' }],
    [
      'an answer here, while a question was added there and another one taken away',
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
  ])('keeps what both have done when they change %s', (_, opened, typed, latest, mine, both = []) => {
    const merged = merge(opened, typed, latest);
    expect([merged.mine, merged.both.map(String)]).toEqual([mine, both]);
  });

  it('takes together what means something only together', () => {
    const theirs = { ...measures, height: 181, bmi: 24.4, date: '2026-12-24' };
    const merged = merge(
      { ...measures, date: '' },
      { ...measures, weight: 82, bmi: 25.3, date: '' },
      theirs,
      [['weight', 'height', 'bmi']],
    );
    expect(merged.both).toEqual([['weight']]);
    expect(merged.mine).toEqual({ weight: 82, height: 180, bmi: 25.3, date: '2026-12-24' });
    expect(merged.theirs).toEqual(theirs);
  });

  it('leaves the record what it is', () => {
    class Client {
      constructor(readonly first: string) {}
      get name() {
        return this.first;
      }
    }
    expect(merge(new Client('Ann'), new Client('Anna'), new Client('Ann')).mine.name).toBe('Anna');
  });
});
