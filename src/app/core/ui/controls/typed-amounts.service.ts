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

  /** Whether all amounts in a form are valid. If not, the user is told. */
  areValid(form: Element | null): boolean {
    const invalid = this.findInvalid(form);
    if (invalid) this.#toast.danger(markup`Please enter a valid amount${invalid.hint()}`);
    return !invalid;
  }

  /** Returns the first invalid amount in a form. Fields that the form hides are ignored. */
  findInvalid(form: Element | null): AmountControl | undefined {
    const isVisible = (field: Element) => {
      const hidden = field.closest('[hidden]');
      return !hidden || hidden === form || !form?.contains(hidden);
    };
    const [, invalid] =
      [...this.#fields].find(
        ([element, field]) => field.isInvalid() && form?.contains(element) && isVisible(element),
      ) ?? [];
    return invalid;
  }
}
