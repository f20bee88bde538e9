/*
 * Renders single questions and checks what ends up in the DOM. The first two tables cover the
 * read-only view, where saved answers, defaults and the order of options matter. The last two
 * tests cover fields that can be filled in: cleaning of typed numbers, and links inside labels.
 */
import { TestBed } from '@angular/core/testing';
import { ToastService } from '@core/feedback/toast.service';
import type { QuestionRecord } from './question';
import { Question } from './question.component';

/**
 * "b" is the default. The labels contain markup, so an expected text of "a" also proves that the
 * tags are rendered and not printed.
 */
const values = ['a', 'b'].map((value) => ({ value, label: `<b>${value}</b>`, selected: value === 'b' }));

async function show(question: QuestionRecord, isDisabled?: boolean) {
  const fixture = TestBed.createComponent(Question);
  fixture.componentRef.setInput('question', question);
  // Left unset if omitted, so that the tests run with the component's own default, which is
  // read-only. Passing undefined would replace that default.
  if (isDisabled !== undefined) fixture.componentRef.setInput('isDisabled', isDisabled);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  const controls = [...element.querySelectorAll<HTMLInputElement>('input, textarea, select')];
  return { element, controls };
}

describe('Question', () => {
  // A list in `userData` counts as saved and beats the default, even if it holds only an empty
  // text. Without one, the drop-down falls back to the ticked option, "b".
  it.each<[QuestionRecord, string]>([
    [{ type: 'text', userData: ['Tea', 'milk'] }, 'Tea, milk'],
    [{ type: 'text', userData: ['<b>Tea</b>'] }, '<b>Tea</b>'],
    [{ type: 'textarea', userData: 'plain', placeholder: 'Your goal' }, 'plain'],
    [{ type: 'textarea', userData: [''], placeholder: 'Your goal' }, ''],
    [{ type: 'number', userData: ['7,5'] }, '7,5'],
    [{ type: 'date', userData: ['2024-03-09 10:30:00'] }, '2024-03-09'],
    [{ type: 'date', userData: [''] }, ''],
    [{ type: 'select', values, answers: 'a', userData: ['a'] }, 'a'],
    // Nothing was selected, although the business had set a default.
    [{ type: 'select', values, answers: '', userData: [''] }, ''],
    [{ type: 'select', values }, 'b'],
  ])('shows %o as %s when read-only', async (question, shown) => {
    const { element, controls } = await show(question);
    // The empty list proves that no field is rendered in read-only mode.
    expect([element.querySelector('app-given-answer')?.textContent?.trim(), controls]).toEqual([shown, []]);
  });

  // "b" comes second in `values`, so seeing it first proves the sorting. A single check box shows
  // the question's label instead of the option's, and `slice` picks the ticked "b" or the unticked
  // "a" for it.
  it.each<[QuestionRecord, [label: string, isChosen: boolean][]]>([
    // The default was "b", and the client selected "a".
    [
      { type: 'radio-group', values, userData: ['a'] },
      [
        ['a', true],
        ['b', false],
      ],
    ],
    [
      { type: 'radio-group', values },
      [
        ['b', true],
        ['a', false],
      ],
    ],
    [
      { type: 'checkbox-group', values },
      [
        ['b', true],
        ['a', false],
      ],
    ],
    [{ type: 'checkbox', label: 'I agree', values: values.slice(1) }, [['I agree', true]]],
    [{ type: 'checkbox', label: 'I agree', values: values.slice(0, 1) }, [['I agree', false]]],
  ])('shows selected options first in %o', async (question, options) => {
    const { element } = await show(question);
    const shown = [...element.querySelectorAll('li')].map((option) => [
      option.textContent?.trim(),
      Boolean(option.querySelector('[name=checkmark]')),
    ]);
    expect(shown).toEqual(options);
  });

  // The last column counts the error messages. Digits of other scripts become plain ones, and a
  // range stays as typed. Every letter of "ten" is removed, which empties the field and causes one
  // message.
  it.each([
    ['١٧٫٥', '17.5', 0],
    ['8-10', '8-10', 0],
    ['ten', '', 1],
  ])('turns %s into "%s" in a number field', async (typed, taken, told) => {
    const danger = vi.spyOn(TestBed.inject(ToastService), 'danger').mockReturnValue();
    const { controls } = await show({ type: 'number' }, false);
    const [field] = controls;
    if (!field) throw new Error('There is no field');
    field.value = typed;
    // The handler runs during the dispatch and writes to the field itself, so the result can be
    // read without waiting.
    field.dispatchEvent(new Event('input'));
    expect([field.value, danger.mock.calls.length]).toEqual([taken, told]);
  });

  it('opens a link outside the app without ticking the box next to it', async () => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const label = 'I agree to <a href="https://example.com/rules"><i>the rules</i></a>';
    const { element, controls } = await show({ type: 'checkbox', label, values: values.slice(0, 1) }, false);
    // Has to bubble to reach the listener on the host element, and has to be cancelable, or
    // `defaultPrevented` would stay false.
    const click = new MouseEvent('click', { bubbles: true, cancelable: true });
    // Clicks the element inside the link, so the handler has to search upwards for the link.
    element.querySelector('a i')?.dispatchEvent(click);
    expect(open.mock.calls.map(([address]) => address)).toEqual(['https://example.com/rules']);
    expect([click.defaultPrevented, controls[0]?.checked]).toEqual([true, false]);
  });
});
