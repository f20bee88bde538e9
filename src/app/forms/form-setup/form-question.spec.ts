/*
 * Checks the ids, names and parts of questions that are created, copied or loaded. The clock is
 * set before each test, so that unique ids can't come from time passing.
 */
import { setClock } from '@core/records/clock';
import { QUESTION_TEMPLATES, copyQuestion, newQuestion, withIds } from './form-question';

const make = (type: string, others: Parameters<typeof newQuestion>[1] = []) => {
  const template = QUESTION_TEMPLATES.find((known) => known.type === type);
  if (!template) throw new Error(`There is no ${type}`);
  return newQuestion(template, others);
};

describe('the questions of a form', () => {
  beforeEach(() => setClock('2026-03-05 09:30'));
  afterEach(() => setClock());

  it('have unique ids even if created or loaded at the same time', () => {
    const first = make('radio-group');
    const second = make('radio-group', [first]);
    // If the clock gives t, the first question gets the id t, the second t + 1 and the copy t + 2.
    const copy = copyQuestion(second, [first, second]);
    // The first two get the time plus their index. The third keeps its own id, turned from text
    // into a number.
    const loaded = withIds([{ type: 'text' }, { type: 'date' }, { type: 'text', id: '7' } as object]);
    for (const questions of [[first, second, copy], loaded])
      expect(new Set(questions.map(({ id }) => id)).size).toBe(3);
    expect(new Set([first, second, copy].map(({ name }) => name)).size).toBe(3);
    expect([copy.label, copy.values, loaded[2]?.id]).toEqual([second.label, second.values, 7]);
  });

  it('have the fields of their kind, and a preselected option only in a dropdown', () => {
    // Undefined for a kind without options, as its question has no `values`.
    const chosen = (type: string) => make(type).values?.map(({ selected }) => selected);
    expect(['select', 'radio-group', 'checkbox', 'text'].map(chosen)).toEqual([
      [true, false, false],
      [false, false, false],
      [false],
      undefined,
    ]);
    expect(QUESTION_TEMPLATES.filter(({ type }) => !make(type).className).map(({ type }) => type)).toEqual([
      'header',
      'paragraph',
    ]);
  });
});
