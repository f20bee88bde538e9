import { Component, computed, input, model, signal } from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';
import { roundMoney } from '@core/records/money';
import { typedNumber } from '@core/records/numbers';
import { isNull } from '@core/records/texts';

/**
 * A number as people type it: "1,250.50" and "12,50" are both read. The value goes out when the field is left or
 * confirmed, within its bounds; an empty or unreadable text is null.
 */
@Component({
  selector: 'app-number-control',
  imports: [SafePipe],
  template: `
    @if (prefix()) {
      <span [innerHTML]="prefix() | safe"></span>
    }
    <input
      #field
      type="text"
      autocomplete="off"
      enterkeyhint="done"
      [inputMode]="isDecimal() ? 'decimal' : 'numeric'"
      [id]="controlId()"
      [attr.aria-label]="label() || null"
      [placeholder]="placeholder()"
      [disabled]="disabled()"
      [style.--length]="text().length || placeholder().length || 1"
      [value]="text()"
      (input)="type(field)"
      (blur)="commit(field)"
      (keydown.enter)="field.blur()"
    />
    @if (suffix()) {
      <span [innerHTML]="suffix() | safe"></span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      align-items: baseline;
      gap: 4px;
      min-width: 0;
    }

    input {
      flex: 0 1 auto;
      width: calc(var(--length) * 1ch + 2px);
    }

    @supports (field-sizing: content) {
      input {
        field-sizing: content;
        width: auto;
      }
    }

    span {
      flex: none;
      color: var(--text-2);
      font-size: 17px;
      line-height: 24px;
    }
  `,
})
export class NumberControl {
  readonly model = model<number | string | null | undefined>(null);
  readonly min = input<number | null>();
  readonly max = input<number | null>();
  /** What stands before and after the field: a currency sign, a unit. */
  readonly prefix = input<string | null | undefined>('');
  readonly suffix = input<string | null | undefined>('');
  readonly placeholder = input('0');
  readonly controlId = input('');
  /** Its name where the words around it don't say enough. */
  readonly label = input('');
  readonly disabled = input(false);
  /** "true" for money and measures. Counts and durations are whole numbers. */
  readonly decimal = input<boolean | 'true' | 'false'>(false);

  protected readonly isDecimal = computed(() => String(this.decimal()) === 'true');
  /** Behind a currency sign. */
  readonly #isMoney = computed(() => this.isDecimal() && Boolean(this.prefix()));
  /** What is being typed; null while the field shows its value. */
  readonly #typed = signal<string | null>(null);
  protected readonly text = computed(() => this.#typed() ?? this.#show());

  protected type(field: HTMLInputElement): void {
    const [number, max] = [typedNumber(field.value), this.max()];
    if (number !== null && max != null && number > max) field.value = String(max);
    this.#typed.set(field.value);
  }

  /** The lower bound waits until here: who replaces a 1 by a 5 empties the field on the way. */
  protected commit(field: HTMLInputElement): void {
    if (this.#typed() === null) return;
    this.#typed.set(null);
    this.model.set(this.#read(field.value));
    field.value = this.text();
  }

  #read(text: string): number | null {
    const number = this.#round(typedNumber(text));
    const [min, max] = [this.min(), this.max()];
    if (min != null && (number ?? 0) < min) return min;
    if (max != null && (number ?? 0) > max) return max;
    return number;
  }

  /** Zero shows as the empty field with its placeholder, so that nobody has to delete it first. */
  #show(): string {
    const value = this.model();
    const number = typedNumber(value);
    if (isNull(value) || number === 0) return '';
    const hasCents = this.#isMoney() && number !== null && !Number.isInteger(number);
    return hasCents ? roundMoney(number).toFixed(2) : String(number ?? value);
  }

  #round(number: number | null): number | null {
    if (number === null) return null;
    if (this.#isMoney()) return roundMoney(number);
    return this.isDecimal() ? number : Math.trunc(number);
  }
}
