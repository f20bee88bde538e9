import { Injectable, inject } from '@angular/core';
import { ToastService } from '@core/feedback/toast.service';

/** Holds off what would store a form while one of its fields for money shows something else than is known. */
@Injectable({ providedIn: 'root' })
export class TypedAmounts {
  readonly #toast = inject(ToastService);

  /** Whether every amount within a form was taken. If not, the user is told. What the form itself hides doesn't count. */
  areTaken(form: Element | null): boolean {
    const refused = [...(form?.querySelectorAll('app-number-control.refused') ?? [])];
    const isInSight = (field: Element) => {
      const hidden = field.closest('[hidden]');
      return !hidden || hidden === form || !form?.contains(hidden);
    };
    if (!refused.some(isInSight)) return true;
    this.#toast.danger('Please enter a valid amount');
    return false;
  }
}
