/*
 * Checks that an input and code can both edit one field of a record in a signal, where a change
 * puts a new copy into the signal and leaves the loaded object alone.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormsModule } from '@angular/forms';
import { immerable } from '@core/records/immerable';
import { fields } from './fields';

class Product {
  /**
   * Lets immer draft instances of this class, which it otherwise refuses; the copies keep the
   * prototype and so the `title` getter.
   */
  static readonly [immerable] = true;
  readonly name: string = 'Gel';
  readonly tags: readonly string[] = [];
  get title(): string {
    return `A ${this.name}`;
  }
}

@Component({
  imports: [FormsModule],
  template: `<input [(ngModel)]="product.name" />
    <p>{{ record().title }}</p>`,
})
class Editor {
  readonly record = signal(new Product());
  readonly product = fields(this.record);
}

describe('fields', () => {
  it("bind a record's fields both ways, and leave the loaded record unchanged", async () => {
    const fixture = TestBed.createComponent(Editor);
    const { record, product } = fixture.componentInstance;
    const loaded = record();
    await fixture.whenStable();
    const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
    expect(input.value).toBe('Gel');

    input.value = 'Bar';
    // Assigning `value` in code fires no event, so the form would miss the change.
    input.dispatchEvent(new Event('input'));
    await fixture.whenStable();
    expect(fixture.nativeElement.querySelector('p').textContent).toBe('A Bar');
    expect(loaded.name).toBe('Gel');

    product.name.update((name) => `${name}s`);
    await fixture.whenStable();
    expect(input.value).toBe('Bars');
    // Signals are cached by name; a new one for each read would fail here.
    expect(product.name).toBe(product.name);
  });
});
