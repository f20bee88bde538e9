import { DestroyRef, ElementRef, Injectable, inject } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { markup } from '@core/records/markup';
import type { AmountControl } from './amount-control';

/**
 * Stops a form from being saved while one of its amounts is invalid. `app-save-footer` does this by itself; anything
 * else that saves a form calls `areValid` first.
 */
@Injectable({ providedIn: 'root' })
export class TypedAmounts {
  readonly #toast = inject(ToastService);
  readonly #fields = new Map<Element, AmountControl>();

  /**
   * Call this in the constructor of a field. The tap that leaves the field may already save the form, before the field
   * is drawn as invalid.
   */
  add(field: AmountControl): void {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    this.#fields.set(element, field);
    inject(DestroyRef).onDestroy(() => this.#fields.delete(element));
  }

  /** Whether all amounts in a form are valid. If not, the user is told. Fields that the form hides are ignored. */
  areValid(form: Element | null): boolean {
    const isVisible = (field: Element) => {
      const hidden = field.closest('[hidden]');
      return !hidden || hidden === form || !form?.contains(hidden);
    };
    const [, invalid] = this.#findInvalid(form).find(([element]) => isVisible(element)) ?? [];
    if (invalid) this.#toast.danger(markup`Please enter a valid amount${invalid.hint()}`);
    return !invalid;
  }

  /** Whether a form has an invalid amount, even on a tab that isn't open. */
  hasInvalid(form: Element | null): boolean {
    return this.#findInvalid(form).length > 0;
  }

  #findInvalid(form: Element | null): readonly [Element, AmountControl][] {
    return [...this.#fields].filter(
      ([element, field]) =>
        field.isInvalid() && form?.contains(element) && !element.closest('fieldset:disabled'),
    );
  }
}
