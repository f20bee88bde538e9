import { Directive, input, numberAttribute, signal } from '@angular/core';

type Field = HTMLInputElement | HTMLTextAreaElement;

/**
 * Stops the user from typing more than the given number of characters. A longer text that was pasted or set by code is
 * kept, and can still be edited.
 */
@Directive({
  selector: '[limit-to]',
  host: { '(beforeinput)': 'onBeforeInput($event)', '(input)': 'onInput($event)' },
})
export class LimitToDirective {
  readonly limitTo = input.required({ alias: 'limit-to', transform: numberAttribute });

  /** The text at the limit, while the phone's keyboard adds to it in a way that can't be cancelled. */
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
