/*
 * Drives a `NumberControl` as a user would, and checks both the text in the field and the value
 * bound to `model`. `open` renders a host page whose signals feed the control's inputs, and
 * returns helpers that fire DOM events, run change detection and return the field's text. Typing
 * alone leaves the value as it was; it takes a blur to update it. The tests about selected text
 * need real focus, so they append the field to the body and remove it at the end.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NumberControl } from './number-control.component';

@Component({
  imports: [NumberControl],
  template: `<app-number-control
    [decimal]="decimal()"
    [prefix]="prefix()"
    [min]="min()"
    [max]="max()"
    [canBeEmpty]="canBeEmpty()"
    [isExact]="isExact()"
    [disabled]="disabled()"
    [(model)]="value"
    (modelChange)="sent.push($event)"
  />`,
})
class Page {
  /**
   * The control's own default is false, so tests of whole numbers must switch this off.
   */
  readonly decimal = signal(true);
  readonly prefix = signal<string | null>(null);
  readonly min = signal<number | null>(null);
  readonly max = signal<number | null>(null);
  readonly canBeEmpty = signal(false);
  readonly isExact = signal(false);
  readonly disabled = signal(false);
  readonly value = signal<number | string | null | undefined>(null);
  /**
   * Collects what the control emits, so that a test can prove that nothing was sent, not just that
   * `value` looks the same.
   */
  readonly sent: unknown[] = [];
}

/**
 * `setUp` runs before the first change detection, so the control is first drawn with the test's
 * limits and value.
 */
function open(setUp: (page: Page) => void = () => undefined) {
  const fixture = TestBed.createComponent(Page);
  setUp(fixture.componentInstance);
  fixture.detectChanges();
  const field: HTMLInputElement = fixture.nativeElement.querySelector('input');
  const type = (text: string) => {
    field.value = text;
    field.dispatchEvent(new Event('input'));
    fixture.detectChanges();
    return field.value;
  };
  // This event moves no focus. `commit` looks at `document.activeElement`, so the field counts as
  // left unless the test has really focused it.
  const leave = () => {
    field.dispatchEvent(new Event('blur'));
    fixture.detectChanges();
    return field.value;
  };
  // For changes that come from the page's signals, or from events that a test fires itself.
  const show = () => {
    fixture.detectChanges();
    return field.value;
  };
  const control: NumberControl = fixture.debugElement.children[0].componentInstance;
  return { page: fixture.componentInstance, control, field, type, leave, show };
}

describe('NumberControl', () => {
  it('reads numbers as people type them, once they leave the field', () => {
    const { page, type, leave } = open();
    // Without a prefix or `isExact`, nothing is strict: "abc" becomes null instead of staying in
    // the field, and 0 is shown as empty.
    const cases: [text: string, value: number | null, shown: string][] = [
      ['1,250', 1250, '1250'],
      ['12,50', 12.5, '12.5'],
      ['1,250.50', 1250.5, '1250.5'],
      ['7', 7, '7'],
      ['abc', null, ''],
      ['12.5 kg', 12.5, '12.5'],
      ['', null, ''],
      ['0', 0, ''],
    ];
    for (const [text, value, shown] of cases) {
      const before = page.value();
      type(text);
      expect(page.value(), `while typing ${text}`).toBe(before);
      expect(leave(), text).toBe(shown);
      expect(page.value(), text).toBe(value);
    }
  });

  it('adjusts a count to its limits without disturbing the user', () => {
    const { page, type, leave } = open(({ min, max }) => {
      min.set(1);
      max.set(100);
    });
    // The maximum already applies while typing. The minimum waits for the blur, so the field may
    // be empty until then, and only leaving it turns the empty text into 1.
    expect(type('250')).toBe('100');
    leave();
    expect(page.value()).toBe(100);
    expect(type('')).toBe('');
    type('5');
    leave();
    expect(page.value()).toBe(5);
    type('');
    expect(leave()).toBe('1');
    expect(page.value()).toBe(1);
  });

  it('is emptied if the tap that leaves it resets the value', async () => {
    const { page, field, type, show } = open();
    for (const round of [1, 2]) {
      type('50');
      show();
      field.dispatchEvent(new Event('blur'));
      // Lets the microtask queued by `commit` run its change detection. The page's binding must
      // have seen 50 before the reset, or null would follow null, count as no change and leave 50
      // in the field.
      await Promise.resolve();
      expect(page.value(), `round ${round}`).toBe(50);
      page.value.set(null);
      expect(show()).toBe('');
    }
  });

  // The columns are the title, the pointer type, the text typed before the clicks and the text
  // that should be selected after them.
  it.each([
    ['selects the number again if it is tapped twice', 'touch', '', '120'],
    ['lets a mouse place the cursor', 'mouse', '', ''],
    ['lets the user continue a half-typed number', 'touch', '12', ''],
  ])('%s', async (_, pointerType, typed, selected) => {
    const { field, type } = open(({ value }) => value.set(120));
    document.body.append(field);
    field.focus();
    if (typed) type(typed);
    for (let click = 0; click < 2; click++) {
      // Collapses the selection, as a tap does. The first click after entering selects the text
      // again for either pointer; on the second, a mouse keeps its cursor. Once "12" replaces
      // "120", the text differs from the one entered, so neither click selects it.
      field.setSelectionRange(1, 1);
      field.dispatchEvent(new PointerEvent('click', { pointerType }));
      // The control also selects in a timeout, which was queued earlier and so runs before this
      // one.
      await new Promise((done) => setTimeout(done));
    }
    expect(field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)).toBe(selected);
    field.remove();
  });

  it('keeps a half-typed number while the user is in another window', () => {
    const { page, field, type, show } = open(({ value }) => value.set(80));
    document.body.append(field);
    const marked = () => field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0);
    field.focus();
    expect(marked()).toBe('80');
    type('12.');
    // The field is still `document.activeElement`, as it is when the whole window loses the focus.
    // `commit` therefore sends 12 but keeps the text "12.".
    field.dispatchEvent(new Event('blur'));
    window.dispatchEvent(new Event('blur'));
    // The phone may close the app at this point.
    expect(page.value()).toBe(12);
    window.dispatchEvent(new Event('focus'));
    // Must come right after the window's `focus`, before its timeout forgets the field that was
    // left. Otherwise the text would be selected, and the next key would replace it.
    field.dispatchEvent(new Event('focus'));
    expect([show(), marked()]).toEqual(['12.', '']);
    type('12.5');
    field.blur();
    expect([show(), page.value()]).toEqual(['12.5', 12.5]);
    field.remove();
  });

  it('keeps its value if the user types nothing', () => {
    // Without typed text, `commit` returns early. So 500 isn't lowered to the maximum of 100, and
    // "12.50" isn't sent back as a number.
    for (const value of [0, '12.50', null, 500]) {
      const { page, leave } = open((page) => {
        page.value.set(value);
        page.max.set(100);
      });
      leave();
      expect(page.sent, String(value)).toEqual([]);
    }
  });

  it('shows money with cents, and counts as whole numbers', () => {
    const price = open(({ value, prefix }) => {
      value.set(24.5);
      prefix.set('$');
    });
    expect(price.field.value).toBe('24.50');
    // The amount is rounded to cents before it is stored, so 9.9951 becomes 10, and whole amounts
    // are shown without cents. The count below is cut off instead: 2.5 becomes 2.
    price.type('9.9951');
    expect([price.leave(), price.page.value()]).toEqual(['10', 10]);
    const count = open(({ decimal }) => decimal.set(false));
    count.type('2.5');
    expect(count.leave()).toBe('2');
    expect([price.field.inputMode, count.field.inputMode]).toEqual(['decimal', 'numeric']);
  });

  it('marks an invalid amount until it is corrected or gets a new value', () => {
    const { page, field, type, leave, show } = open(({ value, prefix, max }) => {
      value.set(20);
      prefix.set('$');
      max.set(100);
    });
    const isMarked = () => field.getAttribute('aria-invalid') === 'true';
    for (const text of ['abc', '-50', '', '1o0', '101']) {
      type(text);
      // Compares the mark while typing, the text after leaving and the mark after leaving. "-50"
      // is refused because the minimum counts as 0 if none is set.
      expect([isMarked(), leave(), isMarked()], text).toEqual([false, text, true]);
    }
    expect([page.value(), page.sent]).toEqual([20, []]);
    type('0');
    expect([leave(), isMarked(), page.sent]).toEqual(['0.00', false, [0]]);

    type('abc');
    leave();
    // Disabling only hides the invalid text and shows the value, 0. The text returns with its mark
    // when the field is enabled; a new value from the page discards it for good.
    page.disabled.set(true);
    expect([show(), isMarked()]).toEqual(['0.00', false]);
    page.disabled.set(false);
    expect([show(), isMarked()]).toEqual(['abc', true]);
    page.value.set(35);
    expect([show(), isMarked()]).toEqual(['35', false]);
  });

  it.each([
    ['1.200', ' such as 1250.50, not "1.200"'],
    ['101', ' of 100 or less'],
    ['4', ' of 5 or more'],
    ['', ''],
  ])('explains why the amount "%s" is invalid', (text, hint) => {
    const { control, type, leave } = open(({ prefix, min, max }) => {
      prefix.set('$');
      min.set(5);
      max.set(100);
    });
    type(text);
    leave();
    expect([control.isInvalid(), control.hint()]).toEqual([true, hint]);
  });

  it('accepts negative amounts if the minimum is negative', () => {
    const { page, type, leave } = open(({ prefix, min }) => {
      prefix.set('$');
      min.set(-1000);
    });
    // "-1.200" is unreadable as money and "-1001" is below the minimum, so both leave the previous
    // -12.5 in place.
    for (const [text, amount] of [
      ['-20', -20],
      ['$ −12,50', -12.5],
      ['-1.200', -12.5],
      ['-1001', -12.5],
      ['5', 5],
    ] as const) {
      type(text);
      leave();
      expect(page.value(), text).toBe(amount);
    }
  });

  it('marks typing mistakes in a rate, which can have any decimals', () => {
    const { page, type, leave } = open(({ value, isExact, max }) => {
      value.set(10);
      isExact.set(true);
      max.set(100);
    });
    for (const text of ['abc', '-5', '', '250']) {
      type(text);
      expect(leave(), text).toBe(text);
    }
    expect([page.value(), page.sent]).toEqual([10, []]);
    type('8.875');
    expect([leave(), page.value()]).toEqual(['8.875', 8.875]);
    // A strict field shows 0 as a real value, unlike the plain number in the first test.
    type('0');
    expect([leave(), page.value()]).toEqual(['0', 0]);
  });

  it('marks fractions in a count that must be exact', () => {
    const { page, type, leave } = open(({ decimal, isExact }) => {
      decimal.set(false);
      isExact.set(true);
    });
    type('2.200');
    expect([leave(), page.value()]).toEqual(['2.200', null]);
    type('2,200');
    expect([leave(), page.value()]).toEqual(['2200', 2200]);
  });

  it('allows an optional amount to be empty, but not invalid', () => {
    const { page, type, leave } = open(({ value, prefix, canBeEmpty }) => {
      value.set(0);
      prefix.set('$');
      canBeEmpty.set(true);
    });
    // With `canBeEmpty`, the initial 0 is shown as empty. Leaving the field untouched doesn't turn
    // it into null; clearing a typed amount does, as the last step shows.
    expect(leave()).toBe('');
    type('7.5');
    expect(leave()).toBe('7.50');
    type('abc');
    expect([leave(), page.value()]).toEqual(['abc', 7.5]);
    type('');
    expect([leave(), page.value()]).toEqual(['', null]);
  });
});
