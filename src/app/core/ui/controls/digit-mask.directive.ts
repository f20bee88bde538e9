import { Directive, ElementRef, forwardRef, inject, input } from '@angular/core';
import { type ControlValueAccessor, NG_VALUE_ACCESSOR } from '@angular/forms';
import { plainDigits } from '@core/records/numbers';

/**
 * Lays digits into a mask such as "0000 0000"; what has no place in it is dropped. A mask that begins with "+" has room for the
 * calling code of a phone number.
 */
export function toMask(mask: string, text: unknown): string {
  if (mask.startsWith('+')) return (/^\s*\+/.test(String(text)) ? '+' : '') + toMask(mask.slice(1), text);
  const digits = plainDigits(String(text ?? '')).replace(/\D/g, '');
  let [shown, at] = ['', 0];
  for (const sign of mask) {
    if (at === digits.length) break;
    shown += sign === '0' ? digits[at++] : sign;
  }
  return shown;
}

/** What was typed into a field that has a mask. */
export const typedIn = (masked: string): string => masked.replace(/[^\d+]/g, '');

/** A number that is digits only, shown in groups: `<input digitMask="0000 0000" [(ngModel)]="…" />`. */
@Directive({
  selector: 'input[digitMask]',
  providers: [{ provide: NG_VALUE_ACCESSOR, useExisting: forwardRef(() => DigitMaskDirective), multi: true }],
  host: {
    inputmode: 'numeric',
    type: 'tel',
    // Where the browser doesn't know `field-sizing`, and the parts of a number have to share a row.
    '[attr.size]': 'digitMask().length || null',
    '(input)': 'type()',
    '(blur)': 'leave()',
  },
})
export class DigitMaskDirective implements ControlValueAccessor {
  readonly #field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  readonly digitMask = input.required<string>();
  /** Whom the form wants to be told. */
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
    const before = toMask(this.digitMask(), value.slice(0, selectionStart ?? value.length));
    this.#field.value = toMask(this.digitMask(), value);
    // The cursor stays behind the digit that was just typed.
    if (document.activeElement === this.#field) this.#field.setSelectionRange(before.length, before.length);
    this.#form.change?.(typedIn(this.#field.value));
  }

  protected leave(): void {
    this.#form.leave?.();
  }
}
