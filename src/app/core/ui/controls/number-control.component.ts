import {
  ApplicationRef,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  model,
  signal,
  untracked,
} from '@angular/core';
import { SafePipe } from '@core/pipes/safe.pipe';
import { roundMoney } from '@core/records/money';
import { parseTypedAmount, parseStrictNumber, parseTypedNumber } from '@core/records/numbers';
import { isNull } from '@core/records/texts';
import { AmountControl } from './amount-control';
import { markValue } from './mark-value';
import { TypedAmounts } from './typed-amounts.service';

/**
 * A number as people type it: "1,250.50" and "12,50" are both read. The value goes out when the field is left or
 * confirmed. A count keeps to its bounds by itself, and an empty or unreadable text is null.
 *
 * Money is never guessed, nor is what else `isExact`: what is no amount stays in the field, marked, and doesn't go out.
 * `TypedAmounts` keeps a form from being stored until then.
 */
@Component({
  selector: 'app-number-control',
  imports: [SafePipe],
  providers: [{ provide: AmountControl, useExisting: NumberControl }],
  template: `
    @if (prefix()) {
      <span [innerHTML]="prefix() | safe"></span>
    }
    <input
      #field
      type="text"
      autocomplete="off"
      enterkeyhint="done"
      [inputMode]="inputMode()"
      [id]="controlId()"
      [attr.aria-label]="label() || null"
      [placeholder]="isRefused() ? '–' : placeholder()"
      [disabled]="disabled()"
      [style.--length]="text().length || placeholder().length || 1"
      [attr.aria-invalid]="isRefused() || null"
      [value]="text()"
      (focus)="enter(field)"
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
      /* Large letters need a second line, or nothing would be left of the number. */
      flex-wrap: wrap;
      align-items: baseline;
      justify-content: inherit;
      gap: 0 4px;
      min-width: 0;
    }

    input {
      flex: 0 1 auto;
      max-width: 100%;
      width: calc(var(--length) * 1ch + 2px);
    }

    @supports (field-sizing: content) {
      input {
        field-sizing: content;
        width: auto;
      }
    }

    :host(.refused) input,
    :host(.refused) ::placeholder {
      color: var(--danger);
    }

    span {
      flex: none;
      color: var(--text-2);
      font-size: 17px;
      line-height: 24px;
    }
  `,
  host: { '[class.refused]': 'isRefused()' },
})
export class NumberControl implements AmountControl {
  readonly #app = inject(ApplicationRef);
  readonly model = model<number | string | null | undefined>(null);
  readonly min = input<number | null>();
  readonly max = input<number | null>();
  /** What stands before and after the field: a unit, or the currency sign, which makes a decimal number money. */
  readonly prefix = input<string | null | undefined>(null);
  readonly suffix = input<string | null | undefined>('');
  readonly placeholder = input('0');
  readonly controlId = input('');
  /** Its name where the words around it don't say enough. */
  readonly label = input('');
  readonly disabled = input(false);
  /** "true" for money and measures. Counts and durations are whole numbers. */
  readonly decimal = input<boolean | 'true' | 'false'>(false);

  /** For what a slip of typing must not change either, such as a tax rate. */
  readonly isExact = input(false);

  /** For money of which 0 is none, such as a fee that nobody has to ask: it shows as empty, and may be left so. */
  readonly canBeEmpty = input(false);

  protected readonly isDecimal = computed(() => String(this.decimal()) === 'true');
  /** The keys for numbers have no minus on iPhones. */
  protected readonly inputMode = computed(() => {
    if ((this.min() ?? 0) < 0) return 'text';
    return this.isDecimal() ? 'decimal' : 'numeric';
  });
  readonly #isMoney = computed(() => this.isDecimal() && this.prefix() !== null);
  readonly #isStrict = computed(() => this.#isMoney() || this.isExact());
  readonly #least = computed(() => this.min() ?? 0);
  protected readonly isEntered = signal(false);
  /** What is being typed, or was refused; null while the field shows its value. Another value takes the place of the latter. */
  readonly #typed = linkedSignal<unknown, string | null>({
    source: this.model,
    computation: (_, before) => (untracked(this.isEntered) ? (before?.value ?? null) : null),
  });
  protected readonly text = computed(() => (this.disabled() ? null : this.#typed()) ?? this.#show());
  readonly isRefused = computed(
    () => !this.disabled() && !this.isEntered() && this.#typed() !== null && this.#isStrict(),
  );

  constructor() {
    inject(TypedAmounts).add(this);
  }

  protected enter(field: HTMLInputElement): void {
    this.isEntered.set(true);
    markValue(field);
  }

  protected type(field: HTMLInputElement): void {
    const [number, max] = [parseTypedNumber(field.value), this.max()];
    if (!this.#isStrict() && number !== null && max != null && number > max) field.value = String(max);
    this.isEntered.set(true);
    this.#typed.set(field.value);
  }

  /**
   * The lower bound waits until here: who replaces a 1 by a 5 empties the field on the way. For another window the field isn't left:
   * the value goes out, as the phone may end the app there, and the text stays as it was typed.
   */
  protected commit(field: HTMLInputElement): void {
    this.isEntered.set(document.activeElement === field);
    const typed = this.#typed();
    if (typed === null) return;
    const value = this.#isStrict() ? this.#readExactly(typed) : this.#readNumber(typed);
    if (value === undefined) return;
    if (!this.isEntered()) this.#typed.set(null);
    this.model.set(value);
    field.value = this.text();
    // The tap that left the field may set it back, such as a form that empties itself: that is only heard after this.
    queueMicrotask(() => this.#app.destroyed || this.#app.tick());
  }

  hint(): string {
    const text = this.#typed()?.trim();
    if (!text) return '';
    const amount = this.#amountIn(text);
    const example = this.#isMoney() ? '1250.50' : this.isDecimal() ? '12.5' : '1250';
    if (amount === null) return ` such as ${example}, not "${text}"`;
    return amount < this.#least() ? ` of at least ${this.#least()}` : ` of at most ${this.max()}`;
  }

  /** Nothing is known of what is no amount, or lies out of bounds. */
  #readExactly(text: string): number | null | undefined {
    if (this.canBeEmpty() && !text.trim()) return null;
    const amount = this.#amountIn(text);
    if (amount === null) return undefined;
    return amount >= this.#least() && amount <= (this.max() ?? Infinity) ? amount : undefined;
  }

  #amountIn(text: string): number | null {
    const isBelow = this.#least() < 0 && /^[\s\p{Sc}]*[-−]/u.test(text);
    const typed = isBelow ? text.replace(/[-−]/, '') : text;
    const figure = this.#isMoney() ? parseTypedAmount(typed) : parseStrictNumber(typed);
    // Nobody can tell whether "2.200" is a slip for a count.
    if (!this.isDecimal() && !Number.isInteger(figure)) return null;
    return isBelow && figure ? -figure : figure;
  }

  #readNumber(text: string): number | null {
    const typed = parseTypedNumber(text);
    const number = typed === null || this.isDecimal() ? typed : Math.trunc(typed);
    const [min, max] = [this.min(), this.max()];
    if (min != null && (number ?? 0) < min) return min;
    if (max != null && (number ?? 0) > max) return max;
    return number;
  }

  /** Zero gives way to what is typed, so that nobody has to delete it first. Only as money it is seen otherwise: it is meant. */
  #show(): string {
    const value = this.model();
    const number = parseTypedNumber(value);
    if (isNull(value) || (number === 0 && (!this.#isStrict() || this.canBeEmpty() || this.isEntered())))
      return '';
    const hasCents = this.#isMoney() && number !== null && (!number || !Number.isInteger(number));
    return hasCents ? roundMoney(number).toFixed(2) : String(number ?? value);
  }
}
