import { DestroyRef, ElementRef, Injectable, inject } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';
import { markup } from '@core/records/markup';
import type { AmountControl } from './amount-control';

/** Holds off what would store a form while one of its fields for money shows something else than is known. */
@Injectable({ providedIn: 'root' })
export class TypedAmounts {
  readonly #toast = inject(ToastService);
  readonly #fields = new Map<Element, AmountControl>();

  /** For the constructor of a field: the tap that leaves it can save before its mark is drawn. */
  add(field: AmountControl): void {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    this.#fields.set(element, field);
    inject(DestroyRef).onDestroy(() => this.#fields.delete(element));
  }

  /** Whether every amount within a form was taken. If not, the user is told. What the form itself hides doesn't count. */
  areTaken(form: Element | null): boolean {
    const isInSight = (field: Element) => {
      const hidden = field.closest('[hidden]');
      return !hidden || hidden === form || !form?.contains(hidden);
    };
    const [, refused] =
      [...this.#fields].find(
        ([element, field]) => field.isRefused() && form?.contains(element) && isInSight(element),
      ) ?? [];
    if (refused) this.#toast.danger(markup`Please enter a valid amount${refused.hint()}`);
    return !refused;
  }
}
