import { ApplicationRef, Directive, ElementRef, inject } from '@angular/core';
import { selectFieldValue } from '@core/ui/controls/mark-value';

/**
 * Speeds up typing a list of numbers, often over previous ones: selects the whole value on focus, and moves to the next
 * field with the keyboard's Enter key.
 */
@Directive({
  selector: '[nextField]',
  host: { '(focusin)': 'enter($event)', '(keydown.enter)': 'go($event)' },
})
export class NextFieldDirective {
  readonly #app = inject(ApplicationRef);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected enter({ target }: Event): void {
    if (!(target instanceof HTMLInputElement)) return;
    target.enterKeyHint = this.#after(target) ? 'next' : 'done';
    selectFieldValue(target);
  }

  protected go({ target }: Event): void {
    const next = this.#after(target);
    // Update the next field first, as it may be a total of the value just typed. Its selection would be lost otherwise.
    this.#app.tick();
    next?.focus();
  }

  #after(field: EventTarget | null): HTMLInputElement | undefined {
    if (!(field instanceof HTMLInputElement)) return undefined;
    const fields = [...this.#element.querySelectorAll<HTMLInputElement>('input[type=text]:not(:disabled)')];
    return fields[fields.indexOf(field) + 1];
  }
}
