/*
 * Renders one page with a limit field, radio buttons and a link field, all imported through
 * `FORM`, and uses it as a user would. Each test calls `open` for a fresh page, taps by visible
 * text or `aria-label`, and then compares the page's signals with what the DOM shows.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FORM } from './form';

@Component({
  imports: [FORM],
  template: `
    <app-limit-field label="Spaces" [(count)]="count" />
    <app-radio-choices [options]="options" [isEitherOr]="isEitherOr()" [(value)]="tax" />
    <app-link-field label="Trainers" value="1 trainer selected" />
  `,
})
class Page {
  /**
   * Strings are allowed too, as the limit may arrive as text: the test below sets '-1'.
   */
  readonly count = signal<number | string | null | undefined>(5);
  readonly options = [
    { key: 'in', title: 'Inclusive' },
    { key: 'ex', title: 'Exclusive' },
  ];
  readonly tax = signal<string | null | undefined>('in');
  readonly isEitherOr = signal(false);
}

async function open() {
  const fixture = TestBed.createComponent(Page);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  // Looks for an element with this exact `aria-label` first, and otherwise for the input in the
  // first label that contains the text. It waits for rendering, so the caller can read the DOM
  // straight away.
  const tap = async (name: string) => {
    const labels = [...page.querySelectorAll('label')];
    const found = labels.find((label) => label.textContent?.includes(name))?.querySelector('input');
    (page.querySelector<HTMLElement>(`[aria-label="${name}"]`) ?? found)?.click();
    await fixture.whenStable();
  };
  // The spread copies the references to the page's signals, so a test that sets `count` changes
  // the page itself.
  return { fixture, page, tap, ...fixture.componentInstance };
}

describe('LimitFieldComponent', () => {
  it('stores "Unlimited" as -1, and 0 when it is turned off', async () => {
    const { fixture, page, tap, count } = await open();
    // Undefined means that there is no number input at all, while '' means that it is there but
    // empty.
    const number = () => page.querySelector<HTMLInputElement>('app-number-control input')?.value;
    expect(number()).toBe('5');
    page.querySelector<HTMLElement>('.word')?.click();
    await fixture.whenStable();
    expect([count(), number()]).toEqual([-1, undefined]);
    await tap('Unlimited Spaces');
    expect([count(), number()]).toEqual([0, '']);
    count.set('-1');
    await fixture.whenStable();
    expect(number()).toBeUndefined();
  });
});

describe('RadioChoicesComponent', () => {
  it('keeps one option selected, or switches between two', async () => {
    const { fixture, page, tap, tax, isEitherOr } = await open();
    const shown = () =>
      [...page.querySelectorAll<HTMLInputElement>('[type=radio]')].map((radio) => radio.checked);
    await tap('Inclusive');
    expect([tax(), ...shown()]).toEqual(['in', true, false]);
    await tap('Exclusive');
    expect([tax(), ...shown()]).toEqual(['ex', false, true]);
    isEitherOr.set(true);
    await fixture.whenStable();
    // 'Exclusive' is already chosen, and a radio button fires no `change` event then. The
    // component listens to `click` instead, so `tap('ex')` finds the other choice and sets 'in'.
    await tap('Exclusive');
    expect([tax(), ...shown()]).toEqual(['in', true, false]);
  });
});

it('a field that is a button is named after its label and its value', async () => {
  const { page } = await open();
  const ids = page.querySelector('app-link-field button')?.getAttribute('aria-labelledby')?.split(' ');
  const words = ids?.map((id) => page.querySelector(`[id=${id}]`)?.textContent?.trim());
  expect(words).toEqual(['Trainers', '1 trainer selected']);
});
