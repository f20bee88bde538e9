import { Component, type OnInit, input, model } from '@angular/core';
import { parseTypedNumber } from '@core/records/numbers';
import { digitsOf } from './sets';

const MAX_RPE = 10;

/** The rate of perceived exertion: how hard a set was, from 0 to 10. */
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
  /** Shown in a box, as on the recording screens. */
  readonly recordForm = input(false);

  ngOnInit(): void {
    // A stored value outside 0 to 10 can't be interpreted.
    if (withinBounds(this.value()) !== this.value()) this.value.set('');
  }

  protected change(field: HTMLInputElement): void {
    // Keep the field the same as the saved value: "7-8" would be saved as a different number.
    field.value = withinBounds(digitsOf(withinBounds(field.value)));
    this.value.set(field.value);
  }
}

function withinBounds(text: string): string {
  const number = parseTypedNumber(text) ?? 0;
  return number > MAX_RPE ? String(MAX_RPE) : number < 0 ? '0' : text;
}
