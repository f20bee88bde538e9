import { Directive, ElementRef, forwardRef, inject, input } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { plainDigits } from '@core/records/numbers';

/**
 * Fits digits into a mask such as "0000 0000" and drops everything else. A mask that starts with "+" allows a plus
 * sign, for phone numbers with a country code.
 */
export function toMask(mask: string, text: unknown): string {
  if (mask.startsWith('+')) return (/^\s*\+/.test(String(text)) ? '+' : '') + toMask(mask.slice(1), text);
  const digits = plainDigits(String(text ?? '')).replace(/\D/g, '');
  let [shown, index] = ['', 0];
  for (const sign of mask) {
    if (index === digits.length) break;
    shown += sign === '0' ? digits[index++] : sign;
  }
  return shown;
}

/** Removes the spaces of a mask. */
export const withoutMask = (masked: string): string => masked.replace(/[^\d+]/g, '');

/**
 * A text field for a number whose digits are shown in groups, such as a phone or account number: `<input
 * digitMask="0000 0000" [(ngModel)]="…" />`. If a number has several of them in a `.number-parts`, it can be typed or
 * pasted into the first.
 */
@Directive({
  selector: 'input[digitMask]',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => DigitMaskDirective), multi: true }],
  host: {
    inputmode: 'numeric',
    type: 'tel',
    // The width in browsers without `field-sizing`, as several parts of a number may share a row.
    '[attr.size]': 'digitMask().length || null',
    '(input)': 'type()',
    '(blur)': 'leave()',
  },
})
export class DigitMaskDirective implements ControlValueAccessor {
  readonly #field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  readonly digitMask = input.required<string>();
  /** The callbacks of Angular's form control. */
  readonly #form: { change?: (digits: string) => void; leave?: () => void } = {};

  writeValue(digits: unknown): void {
    this.#field.value = toMask(this.digitMask(), digits);
  }
  registerOnChange(change: (digits: string) => void): void {
    this.#form.change = change;
  }
  registerOnTouched(leave: () => void): void {
    this.#form.leave = leave;
  }
  setDisabledState(isDisabled: boolean): void {
    this.#field.disabled = isDisabled;
  }

  protected type(): void {
    const { value, selectionStart } = this.#field;
    const isAtEnd = selectionStart === value.length;
    const before = toMask(this.digitMask(), value.slice(0, selectionStart ?? value.length));
    this.#field.value = toMask(this.digitMask(), value);
    // Keep the cursor after the digit that was just typed.
    if (document.activeElement === this.#field) this.#field.setSelectionRange(before.length, before.length);
    const typed = withoutMask(this.#field.value);
    this.#form.change?.(typed);
    if (isAtEnd) this.#passOn(plainDigits(value).replace(/\D/g, '').slice(typed.length));
  }

  /** Puts the digits that don't fit into the next part of the number. */
  #passOn(digits: string): void {
    const parts = [...(this.#field.closest('.number-parts')?.querySelectorAll('input') ?? [])];
    const next = parts[parts.indexOf(this.#field) + 1];
    if (!digits || !next || next.value) return;
    next.focus();
    next.value = digits;
    next.dispatchEvent(new Event('input'));
  }

  protected leave(): void {
    this.#form.leave?.();
  }
}
