import { Directive, input, numberAttribute, signal } from '@angular/core';

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * Stops typing when the field's text has exactly the limit's length. A longer text, pasted or set by code, is left
 * alone, and so is everything that doesn't add text.
 */
@Directive({
  selector: '[limit-to]',
  host: { '(beforeinput)': 'onBeforeInput($event)', '(input)': 'onInput($event)' },
})
export class LimitToDirective {
  readonly limitTo = input.required({ alias: 'limit-to', transform: numberAttribute });

  /** The full text, while a keyboard of the phone adds to it in a way that can't be cancelled. */
  readonly #full = signal<string | null>(null);

  protected onBeforeInput(event: InputEvent): void {
    const field = event.target as Field;
    const isTyping = /^insert(?:Text|CompositionText|LineBreak|Paragraph)$/.test(event.inputType);
    const isReplacing = field.selectionStart !== field.selectionEnd;
    this.#full.set(null);
    if (!isTyping || isReplacing || field.value.length !== this.limitTo()) return;
    if (event.cancelable) event.preventDefault();
    else this.#full.set(field.value);
  }

  protected onInput(event: Event): void {
    const field = event.target as Field;
    const full = this.#full();
    this.#full.set(null);
    if (full === null || field.value.length <= full.length) return;
    field.value = full;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  }
}
