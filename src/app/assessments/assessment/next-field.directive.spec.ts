/*
 * Types into a small form with two fields to check that focus selects the whole value, and that
 * Enter moves on to a total which the same key press has just changed.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NextFieldDirective } from './next-field.directive';

@Component({
  imports: [NextFieldDirective],
  template: `
    <div nextField>
      <input type="text" (keydown.enter)="sum.set('188')" />
      <input type="text" [value]="sum()" />
    </div>
  `,
})
class Page {
  readonly sum = signal('161');
}

it('selects the whole value on focus, even if it was just calculated', async () => {
  const fixture = TestBed.createComponent(Page);
  const page: HTMLElement = fixture.nativeElement;
  // Elements can only take focus while they are attached to the document.
  document.body.append(page);
  await fixture.whenStable();
  const [first, next] = [...page.querySelectorAll('input')];
  first.value = '70.4';
  first.focus();
  expect([first.selectionStart, first.selectionEnd]).toEqual([0, 4]);
  // The event has to bubble: the input's own listener sets the sum to 188 first, then the
  // directive's listener on the surrounding div moves the focus.
  first.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await fixture.whenStable();
  expect(document.activeElement).toBe(next);
  expect([next.value, next.selectionStart, next.selectionEnd]).toEqual(['188', 0, 3]);
  page.remove();
});
