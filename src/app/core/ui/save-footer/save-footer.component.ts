import { Component, ElementRef, afterRenderEffect, computed, inject, input, signal } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '../controls/typed-amounts.service';
import { scrollToFirstError } from '../field/field-errors';

/**
 * The main button at the foot of a form. From the tap until what it does has ended it takes no other; while something
 * loads or is being sent it shows a spinner. A form with an amount that can't be taken isn't saved. Then the first field that is marked as wrong comes into sight, whether the
 * page or the service found fault with it. Further actions stand beside it: signs (`foot-sign`) before it, quiet buttons
 * after it.
 */
@Component({
  selector: 'app-save-footer',
  template: `
    <ng-content select=".foot-sign" />
    <button
      type="button"
      class="main-button"
      [disabled]="disabled() || isBusy()"
      [attr.aria-disabled]="isAtWork() || null"
      (click)="tap()"
    >
      @if (isBusy()) {
        <span class="spinner" role="status" aria-label="Saving"></span>
      } @else {
        {{ text() }}
      }
    </button>
    <ng-content />
  `,
  styles: `
    :host {
      position: relative;
      z-index: 10;
      display: block;
      flex: none;
      padding: 12px calc(var(--side) + var(--gutter)) calc(12px + var(--ion-safe-area-bottom));
      border-top: var(--hairline) solid var(--line);
      background: var(--page);
      text-align: center;
    }

    .main-button {
      width: 100%;
    }

    .main-button:disabled:has(.spinner) {
      opacity: 1;
    }

    /* Most work soon shows by itself. */
    .main-button[aria-disabled]:not(:disabled) {
      opacity: 0.5;
      transition: opacity 0.2s 0.5s;
    }
  `,
})
export class SaveFooterComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #amounts = inject(TypedAmounts);
  readonly #state = inject(StateService);
  readonly #wasSubmitted = signal(false);

  readonly text = input('Save');
  /** What was never loaded can't be saved: pages keep the button disabled until then. */
  readonly disabled = input(false);
  /** Give back the promise of all that it does: the button waits for it. */
  readonly save = input.required<() => unknown>();
  /** It can be a question that is open, or a payment in another window. The button keeps the focus for the way back. */
  protected readonly isAtWork = signal(false);
  protected readonly isBusy = computed(() => {
    const { isLoading, isLoadingScreen } = this.#state.globalState;
    return isLoading() || isLoadingScreen();
  });

  constructor() {
    afterRenderEffect(() => {
      if (!this.#wasSubmitted() || this.isBusy()) return;
      this.#wasSubmitted.set(false);
      scrollToFirstError(this.#element.closest('.ion-page'));
    });
  }

  protected async tap(): Promise<void> {
    if (this.isBusy() || this.isAtWork()) return;
    this.isAtWork.set(true);
    try {
      if (this.#amounts.areTaken(this.#element.closest('.ion-page'))) await this.save()();
    } finally {
      this.isAtWork.set(false);
    }
    this.showErrors();
  }

  /** To be called where a form is saved without this button, such as on the way back. */
  showErrors(): void {
    this.#wasSubmitted.set(true);
  }
}
