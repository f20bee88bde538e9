import { TestBed } from '@angular/core/testing';
import type { QuestionRecord } from './question';
import { Question } from './question.component';

const values = ['a', 'b'].map((value) => ({ value, label: `<b>${value}</b>`, selected: value === 'b' }));

async function show(question: QuestionRecord, isDisabled?: boolean) {
  const fixture = TestBed.createComponent(Question);
  fixture.componentRef.setInput('question', question);
  if (isDisabled !== undefined) fixture.componentRef.setInput('isDisabled', isDisabled);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  const controls = [...element.querySelectorAll<HTMLInputElement>('input, textarea, select')];
  return { element, controls };
}

describe('Question', () => {
  it.each<[QuestionRecord, string]>([
    [{ type: 'text', userData: ['Tea', 'milk'] }, 'Tea, milk'],
    [{ type: 'textarea', userData: 'plain' }, 'plain'],
    [{ type: 'number', userData: ['7,5'] }, '7,5'],
    [{ type: 'date', userData: ['2024-03-09 10:30:00'] }, '2024-03-09'],
    [{ type: 'date', userData: [''] }, ''],
  ])('shows %o as %s, to be read only', async (question, shown) => {
    const { controls } = await show(question);
    expect(controls.map(({ value, disabled }) => [value, disabled])).toEqual([[shown, true]]);
  });

  it.each<[QuestionRecord, string]>([
    [{ type: 'select', values, answers: 'a', userData: ['a'] }, 'a'],
    // Nothing was chosen, whatever the business had chosen beforehand.
    [{ type: 'select', values, answers: '', userData: [''] }, ''],
    [{ type: 'select', values }, 'b'],
  ])('shows the choice in %o as %s, in full', async (question, shown) => {
    const { element, controls } = await show(question);
    expect([element.querySelector('.area')?.textContent?.trim(), controls]).toEqual([shown, []]);
  });

  it.each<[QuestionRecord, boolean[]]>([
    [{ type: 'radio-group', values, userData: ['a'] }, [true, false]],
    [{ type: 'radio-group', values }, [false, true]],
    [{ type: 'checkbox-group', values }, [false, true]],
  ])('marks the answers of %o', async (question, marks) => {
    const { controls } = await show(question);
    expect(controls.map(({ checked }) => checked)).toEqual(marks);
  });

  it('opens a link outside the app, once, and leaves the box beside it alone', async () => {
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const label = 'I agree to <a href="https://example.com/rules"><i>the rules</i></a>';
    const { element, controls } = await show({ type: 'checkbox', label, values: values.slice(0, 1) }, false);
    const click = new MouseEvent('click', { bubbles: true, cancelable: true });
    element.querySelector('a i')?.dispatchEvent(click);
    expect(open.mock.calls.map(([address]) => address)).toEqual(['https://example.com/rules']);
    expect([click.defaultPrevented, controls[0]?.checked]).toEqual([true, false]);
  });
});
