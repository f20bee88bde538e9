import { ApplicationRef, Directive, ElementRef, inject } from '@angular/core';
import { markValue } from '@core/ui/controls/mark-value';

/**
 * On the rows of a form whose values are typed one after the other, often over those of the last time: a tap marks the whole value,
 * and the keyboard's own key leads to the next field.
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
    markValue(target);
  }

  protected go({ target }: Event): void {
    const next = this.#after(target);
    // It may be a sum that follows from what has just been typed: marked before it is drawn, it would only be added to.
    this.#app.tick();
    next?.focus();
  }

  #after(field: EventTarget | null): HTMLInputElement | undefined {
    if (!(field instanceof HTMLInputElement)) return undefined;
    const fields = [...this.#element.querySelectorAll<HTMLInputElement>('input[type=text]:not(:disabled)')];
    return fields[fields.indexOf(field) + 1];
  }
}
