/*
 * Renders the form builder with a list of six fields and compares its values before and after use.
 * The steps share one fixture and depend on their order, as the last expected values are built
 * from the first.
 */
import { TestBed } from '@angular/core/testing';
import { Validators } from '@angular/forms';
import type { DynamicField } from './dynamic-field';
import { DynamicFormBuilder } from './dynamic-form-builder.component';

/**
 * Only "b" starts ticked. This affects just the checkboxes, as the other fields take their value
 * from the field itself.
 */
const options = ['a', 'b'].map((key) => ({ key, label: key.toUpperCase(), value: key === 'b' }));
const FIELDS: readonly DynamicField[] = [
  { type: 'text', name: 'words', label: 'Words', validate: Validators.required },
  { type: 'text', name: 'more', label: 'More', value: 'Tea', multiline: true },
  { type: 'dropdown', name: 'one', label: 'One', options, value: 'a' },
  { type: 'radio', name: 'other', label: 'Other', options },
  { type: 'checkbox', name: 'some', label: 'Some', options },
  { type: 'toggle', name: 'on', label: 'On', value: false },
];

it('builds a form from a list, and names missing fields after a change', async () => {
  const fixture = TestBed.createComponent(DynamicFormBuilder);
  fixture.componentRef.setInput('fields', FIELDS);
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  // "other" has no value in the list, so its control starts with an empty string.
  const before = { words: '', more: 'Tea', one: 'a', other: '', some: { a: false, b: true }, on: false };
  expect(fixture.componentInstance.values).toEqual(before);

  // Setting `value` from code fires no event, so the input event is sent by hand.
  const type = async (text: string) => {
    const field = element.querySelector<HTMLInputElement>('#words');
    if (field) field.value = text;
    field?.dispatchEvent(new Event('input'));
    await fixture.whenStable();
    return element.querySelector('[role=alert]')?.textContent?.trim();
  };
  expect([await type('Hello'), await type(''), await type('Hello')]).toEqual([
    undefined,
    'Words is required',
    undefined,
  ]);
  // The first checkbox of the group is "a", so the click ticks it and "b" stays ticked.
  for (const name of ['on', 'some']) {
    const box = element.querySelector<HTMLInputElement>(name === 'on' ? '#on' : 'fieldset [type=checkbox]');
    box?.click();
  }
  element.querySelector<HTMLInputElement>('[type=radio]')?.click();
  const after = { ...before, words: 'Hello', other: 'a', some: { a: true, b: true }, on: true };
  expect(fixture.componentInstance.values).toEqual(after);
});
