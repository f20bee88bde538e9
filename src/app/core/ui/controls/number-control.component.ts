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
import { selectFieldValue } from './mark-value';
import { TypedAmounts } from './typed-amounts.service';

/**
 * A number field for forms. It reads numbers as people type them, such as "1,250.50" and "12,50", and updates `model`
 * when the user leaves the field. Counts are adjusted to `min` and `max`, and become null if the text is empty or
 * unreadable.
 *
 * Money is never adjusted, nor is anything with `isExact`: an invalid text stays in the field, marked, and `model`
 * keeps its value. `TypedAmounts` stops the form from being saved until it is corrected.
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
      [placeholder]="isInvalid() ? '–' : placeholder()"
      [disabled]="disabled()"
      [style.--length]="text().length || placeholder().length || 1"
      [attr.aria-invalid]="isInvalid() || null"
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
      /* With large text, the unit needs a second line to leave room for the number. */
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
  host: { '[class.refused]': 'isInvalid()' },
})
export class NumberControl implements AmountControl {
  readonly #app = inject(ApplicationRef);
  readonly model = model<number | string | null | undefined>(null);
  readonly min = input<number | null>();
  readonly max = input<number | null>();
  /** The text before the number. A decimal number with a prefix, usually the currency sign, counts as money. */
  readonly prefix = input<string | null | undefined>(null);
  readonly suffix = input<string | null | undefined>('');
  readonly placeholder = input('0');
  readonly controlId = input('');
  /** Name for screen readers, if the visible label isn't clear enough. */
  readonly label = input('');
  readonly disabled = input(false);
  /** True for money and measurements. Counts and durations are whole numbers. */
  readonly decimal = input<boolean | 'true' | 'false'>(false);

  /** Marks invalid text instead of adjusting it, e.g. for a tax rate. Money is always treated like this. */
  readonly isExact = input(false);

  /** For optional amounts of money, such as a fee: 0 is shown as empty, and the field can be left empty. */
  readonly canBeEmpty = input(false);

  protected readonly isDecimal = computed(() => String(this.decimal()) === 'true');
  /** The number keyboard of iPhones has no minus sign. */
  protected readonly inputMode = computed(() => {
    if ((this.min() ?? 0) < 0) return 'text';
    return this.isDecimal() ? 'decimal' : 'numeric';
  });
  readonly #isMoney = computed(() => this.isDecimal() && this.prefix() !== null);
  readonly #isStrict = computed(() => this.#isMoney() || this.isExact());
  readonly #least = computed(() => this.min() ?? 0);
  protected readonly isEntered = signal(false);
  /**
   * The text while the user is typing, or if it is invalid. Null while the field shows `model`; a new value of `model`
   * replaces an invalid text.
   */
  readonly #typed = linkedSignal<unknown, string | null>({
    source: this.model,
    computation: (_, before) => (untracked(this.isEntered) ? (before?.value ?? null) : null),
  });
  protected readonly text = computed(() => (this.disabled() ? null : this.#typed()) ?? this.#show());
  readonly isInvalid = computed(
    () => !this.disabled() && !this.isEntered() && this.#typed() !== null && this.#isStrict(),
  );

  constructor() {
    inject(TypedAmounts).add(this);
  }

  protected enter(field: HTMLInputElement): void {
    this.isEntered.set(true);
    selectFieldValue(field);
  }

  protected type(field: HTMLInputElement): void {
    const [number, max] = [parseTypedNumber(field.value), this.max()];
    if (!this.#isStrict() && number !== null && max != null && number > max) field.value = String(max);
    this.isEntered.set(true);
    this.#typed.set(field.value);
  }

  /**
   * The minimum is only applied here, because the field is briefly empty while the user replaces a 1 with a 5. If the
   * user just goes to another window, `model` is updated, as the phone may close the app, but the text stays as it was
   * typed.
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
    // The tap that left the field may also reset the value, e.g. if the form clears itself. That only shows after
    // another change detection.
    queueMicrotask(() => this.#app.destroyed || this.#app.tick());
  }

  hint(): string {
    const text = this.#typed()?.trim();
    if (!text) return '';
    const amount = this.#amountIn(text);
    const example = this.#isMoney() ? '1250.50' : this.isDecimal() ? '12.5' : '1250';
    if (amount === null) return ` such as ${example}, not "${text}"`;
    return amount < this.#least() ? ` of ${this.#least()} or more` : ` of ${this.max()} or less`;
  }

  /** Returns undefined if the text isn't a valid amount between the limits. */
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
    // As a count, "2.200" could mean 2 or 2200.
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

  /**
   * Shows 0 as empty, so that the user doesn't have to delete it before typing. For money, this is only done while the
   * field has the focus, as a price of 0 is a real value.
   */
  #show(): string {
    const value = this.model();
    const number = parseTypedNumber(value);
    if (isNull(value) || (number === 0 && (!this.#isStrict() || this.canBeEmpty() || this.isEntered())))
      return '';
    const hasCents = this.#isMoney() && number !== null && (!number || !Number.isInteger(number));
    return hasCents ? roundMoney(number).toFixed(2) : String(number ?? value);
  }
}
