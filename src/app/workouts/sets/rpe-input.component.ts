import { Component, type OnInit, input, model } from '@angular/core';
import { parseTypedNumber } from '@core/records/numbers';
import { digitsOf } from './sets';

const HIGHEST = 10;

/** How hard a set was, from 0 to 10. */
@Component({
  selector: 'app-rpe-input',
  template: `
    <input
      #field
      type="text"
      inputmode="decimal"
      enterkeyhint="next"
      placeholder="0"
      maxlength="5"
      autocomplete="off"
      [id]="controlId()"
      [attr.aria-label]="label()"
      [value]="value()"
      (input)="change(field)"
    />
  `,
  styles: `
    :host {
      display: flex;
      min-width: 0;
    }

    input {
      flex: 1;
      width: 100%;
      min-width: 0;
      padding: 0;
    }

    :host(.boxed) input {
      height: 52px;
      border-radius: 12px;
      background: var(--fill);
      text-align: center;
    }
  `,
  host: { '[class.boxed]': 'recordForm()' },
})
export class RpeInput implements OnInit {
  readonly value = model('');
  readonly label = input('RPE (0-10)');
  readonly controlId = input('');
  /** As the record screens have it, in a box of its own. */
  readonly recordForm = input(false);

  ngOnInit(): void {
    // Nobody knows what such a value was meant to be.
    if (withinBounds(this.value()) !== this.value()) this.value.set('');
  }

  protected change(field: HTMLInputElement): void {
    // "7-8" would be saved as another number than it shows.
    field.value = withinBounds(digitsOf(withinBounds(field.value)));
    this.value.set(field.value);
  }
}

function withinBounds(text: string): string {
  const number = parseTypedNumber(text) ?? 0;
  return number > HIGHEST ? String(HIGHEST) : number < 0 ? '0' : text;
}
