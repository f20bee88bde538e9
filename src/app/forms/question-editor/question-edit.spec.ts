import type { QuestionRecord } from '@core/people/client-questions/question';
import { preselectedOption, editFields, toChange, toOptions, withNewOption } from './question-edit';

const values = ['a', 'b', 'c'].map((value) => ({ value, label: `<b>${value}</b>`, selected: value === 'b' }));
const change = (question: QuestionRecord, chosen = preselectedOption(question)) =>
  toChange(question, { required: true }, toOptions(question), chosen);

describe('editing a question', () => {
  it.each<[type: string, fields: string[]]>([
    ['signature', ['Label']],
    ['paragraph', ['Content']],
    ['checkbox', ['Required', 'Label']],
    ['date', ['Required', 'Label', 'Help Text', 'Placeholder']],
  ])('a %s has the fields %j', (type, fields) => {
    expect(editFields({ type }).map(({ label }) => label)).toEqual(fields);
  });

  it.each<[question: QuestionRecord, chosen: string | undefined, answers: unknown, selected: string[]]>([
    [{ type: 'select', values }, undefined, 'b', ['b']],
    [{ type: 'select', values }, 'c', 'c', ['c']],
    [{ type: 'radio-group', values }, '', '', []],
    [{ type: 'checkbox-group', values }, undefined, ['b'], ['b']],
    [{ type: 'checkbox', values: values.slice(0, 1) }, undefined, [], []],
    [{ type: 'header' }, undefined, undefined, []],
  ])('saves %o with option %o preselected as %j', (question, chosen, answers, selected) => {
    const result = change(question, chosen);
    const marked = result.values?.filter((option) => option.selected).map(({ value }) => value);
    expect([result.answers, marked, result.required]).toEqual([answers, selected, true]);
  });

  it('keeps the formatting of unchanged labels, and escapes new text', () => {
    const question = { type: 'radio-group', values };
    const [first, ...others] = toOptions(question);
    if (!first) throw new Error('There are no options');
    const typed = { ...first, text: 'Tom & <b>Jerry' };
    const labels = toChange(question, {}, [typed, ...others], '').values?.map(({ label }) => label);
    expect(labels).toEqual(['Tom &amp; &lt;b&gt;Jerry', '<b>b</b>', '<b>c</b>']);
  });

  it('gives every option its own value', () => {
    const options = ['option-1', 'option-3', 'option-3'].map((value) => ({ value }));
    const edited = withNewOption(withNewOption(toOptions({ values: options })));
    expect(edited.map(({ value }) => value)).toEqual([
      'option-1',
      'option-3',
      'option-4',
      'option-5',
      'option-6',
    ]);
  });
});
