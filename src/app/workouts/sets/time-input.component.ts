/*
 * Shows one string of whole seconds as two text fields. Typing in either field recalculates the
 * total from both, and stores it together with the texts as typed before it is passed on through
 * `value`. The linked signal then recognises its own total and leaves the fields alone, while a
 * different total from outside is split into minutes and seconds again.
 */
import { Component, computed, input, linkedSignal, model } from '@angular/core';
import { plainDigits } from '@core/records/numbers';
import { toMinutesAndSeconds } from './sets';

/** A duration in whole seconds, typed as minutes and seconds. */
@Component({
  selector: 'app-time-input',
  template: `
    <input
      #minutes
      type="text"
      inputmode="numeric"
      enterkeyhint="next"
      placeholder="min"
      maxlength="4"
      autocomplete="off"
      [attr.aria-label]="label() + ', minutes'"
      [value]="shown()[0]"
      (input)="change(minutes, seconds)"
    /><span aria-hidden="true">m</span>
    <input
      #seconds
      type="text"
      inputmode="numeric"
      enterkeyhint="next"
      placeholder="sec"
      maxlength="4"
      autocomplete="off"
      [attr.aria-label]="label() + ', seconds'"
      [value]="shown()[1]"
      (input)="change(minutes, seconds)"
    /><span aria-hidden="true">s</span>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      min-width: 0;
    }

    input {
      flex: none;
      width: calc(2.2ch + 16px);
      min-width: 25px;
      /* The unit is inside the field's padding, so that even a single digit is easy to tap. */
      padding: 0 16px 0 0;
    }

    @supports (field-sizing: content) {
      input {
        field-sizing: content;
        width: auto;
      }
    }

    span {
      margin: 0 4px 0 -14px;
      color: var(--text-2);
      font: 400 13px/18px var(--ion-font-family);
      pointer-events: none;
    }
  `,
})
export class TimeInput {
  readonly value = model('');
  readonly label = input('Time');

  /** The fields as typed: 90 seconds stay "90" until the value changes from outside. */
  readonly #typed = linkedSignal<string, { readonly value: string; readonly fields: readonly string[] }>({
    source: this.value,
    // `before.value` also holds what `change` stored. With "0" and "90" typed, the total is "90"
    // and the fields stay as they are; "90" arriving from outside after another total gives "1"
    // and "30".
    computation: (value, before) =>
      before?.value.value === value
        ? before.value
        : { value, fields: toMinutesAndSeconds(value).map(String) },
  });
  protected readonly shown = computed(() => this.#typed().fields);

  protected change(...inputs: readonly [HTMLInputElement, HTMLInputElement]): void {
    // Writes the cleaned text straight to the elements: if a letter is typed after "5", the bound
    // text is still "5", so the binding alone wouldn't remove the letter.
    for (const field of inputs) field.value = plainDigits(field.value).replace(/\D/g, '');
    const fields = inputs.map((field) => field.value);
    // An empty field counts as 0, so "2" and "" give 120. Seconds above 59 are allowed and simply
    // added.
    const [minutes, seconds] = fields.map(Number);
    const value = String(60 * minutes + seconds);
    // Without this, the new total would be split again and the fields would change while someone
    // is typing.
    this.#typed.set({ value, fields });
    this.value.set(value);
  }
}
