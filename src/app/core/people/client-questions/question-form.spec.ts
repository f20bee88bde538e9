import type { QuestionRecord } from './question';
import { QuestionForm, type QuestionFormKind } from './question-form';

const OPTIONS = ['a', 'b', 'c'].map((value) => ({
  value,
  label: value.toUpperCase(),
  selected: value === 'b',
}));
const UNTICKED = OPTIONS.map((option) => ({ ...option, selected: false }));

function formOf(kind: QuestionFormKind, ...questions: QuestionRecord[]): QuestionForm {
  const form = new QuestionForm(kind);
  form.prepare(JSON.stringify(questions));
  return form;
}

const answersOf = (form: QuestionForm) => JSON.parse(form.answers()) as QuestionRecord[];

describe('QuestionForm', () => {
  const typed = { userData: 'Tea' };
  const ticked = { values: UNTICKED.map((option) => ({ ...option, selected: option.value !== 'a' })) };
  it.each<[type: string, given: Partial<QuestionRecord>, client: unknown, signUp: unknown]>([
    ['text', typed, ['Tea'], 'Tea'],
    ['text', {}, [''], undefined],
    ['date', { userData: '2024-03-09' }, ['2024-03-09'], '2024-03-09'],
    ['checkbox-group', ticked, ['b', 'c'], ['b', 'c']],
    ['checkbox', { values: UNTICKED }, [], []],
    ['radio-group', { answers: 'c' }, ['c'], ['c']],
    ['radio-group', {}, ['b'], ['b']],
    ['select', { answers: 'a' }, ['a'], ['a']],
    // The default of a drop-down isn't an answer.
    ['select', {}, [''], []],
    ['header', {}, undefined, undefined],
  ])('saves %s with %o as %o, and as %o when signing up', (type, given, client, signUp) => {
    const results = (['client', 'sign-up'] as const).map((kind) => {
      const form = formOf(kind, { type, values: OPTIONS });
      form.change(0, { ...form.questions()[0], ...given });
      form.check();
      const [answer] = answersOf(form);
      expect(answersOf(form)).toEqual([answer]);
      return answer?.userData;
    });
    expect(results).toEqual([client, signUp]);
  });

  it("keeps the form builder's fields, and adds `checked` when signing up", () => {
    const question = { type: 'checkbox-group', id: 7, name: 'x', values: OPTIONS } as QuestionRecord;
    const [client] = answersOf(formOf('client', question));
    expect(client).toMatchObject({ id: 7, name: 'x', values: OPTIONS });
    expect(client).not.toHaveProperty('isInValidAnswer');
    const [signUp] = answersOf(formOf('sign-up', question));
    expect(signUp).toMatchObject({ id: 7, checked: [false, true, false], userData: ['b'] });
  });

  it.each<[type: string, missing: Partial<QuestionRecord>, answered: Partial<QuestionRecord>]>([
    ['text', { userData: '  ' }, { userData: '0' }],
    ['text', { userData: [''] }, { userData: ['Tea'] }],
    ['number', {}, { userData: '0' }],
    ['date', {}, { userData: '2024-03-09' }],
    ['checkbox', { values: UNTICKED }, { values: OPTIONS }],
    ['checkbox-group', { values: UNTICKED }, { values: OPTIONS }],
    ['radio-group', { values: UNTICKED, answers: '' }, { answers: 'a' }],
    ['select', {}, { answers: 'a' }],
  ])('requires an answer to %s', (type, missing, answered) => {
    const form = formOf('client', { type: 'text' }, { type, required: true, values: OPTIONS });
    const change = (given: Partial<QuestionRecord>) => form.change(1, { ...form.questions()[1], ...given });
    const marks = () => form.questions().map(({ isInValidAnswer }) => Boolean(isInValidAnswer));
    change(missing);
    expect([form.check(), marks()]).toEqual([false, [false, true]]);
    change(answered);
    expect([marks(), form.check()]).toEqual([[false, false], true]);
  });

  it('keeps the answers if the business changes the form, and marks missing ones', () => {
    const asked = [
      { type: 'text', name: 'goal' },
      { type: 'checkbox-group', name: 'drinks', values: UNTICKED },
      { type: 'select', name: 'often', values: UNTICKED },
      { type: 'radio-group', name: 'gone', values: UNTICKED },
    ];
    const form = formOf('client', ...asked);
    const given = [typed, ticked, { answers: 'b' }, { answers: 'c' }];
    given.forEach((answer, at) => form.change(at, { ...form.questions()[at], ...answer }));
    const [goal, drinks, often, gone] = asked;
    const less = UNTICKED.filter(({ value }) => value !== 'c');
    const reworded = [...less, { value: 'c', label: 'None of these' }];
    form.renew([
      { type: 'text', name: 'new', required: true },
      { ...drinks, values: reworded },
      { ...gone, values: less },
      often,
      goal,
    ]);
    expect(answersOf(form).map(({ userData }) => userData)).toEqual([[''], ['b'], [''], ['b'], ['Tea']]);
    expect(form.questions().map(({ isInValidAnswer }) => isInValidAnswer)).toEqual([
      true,
      ...[false, false, false, false],
    ]);
  });

  it('keeps the answers to older questions after they get ids', () => {
    const older = [{ name: 'goal' }, { label: 'Sports?' }].map((mark) => ({ type: 'text', ...mark }));
    const form = formOf('client', ...older);
    ['Run', 'Yoga'].forEach((userData, at) => form.change(at, { ...form.questions()[at], userData }));
    const copy = { type: 'text', label: 'Sports?', id: 3 };
    form.renew([...older.map((question, at) => ({ ...question, id: at + 1 }))]);
    form.renew([copy, ...form.questions()]);
    expect(answersOf(form).map(({ userData }) => userData)).toEqual([[''], ['Run'], ['Yoga']]);
  });

  it("doesn't require answers to questions without options", () => {
    const required = ['header', 'paragraph', 'radio-group', 'checkbox', 'something new'];
    const form = formOf('client', ...required.map((type) => ({ type, required: true })));
    expect(form.check()).toBe(true);
  });

  it.each([undefined, null, '', 'null', '[{', '{"type":"text"}', 'no questions'])(
    'has no questions in %o',
    (definition) => {
      const form = new QuestionForm('client');
      form.prepare(definition);
      expect(form.questions()).toEqual([]);
      expect(form.answers()).toBe('[]');
    },
  );
});
