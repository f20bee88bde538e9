import { Component, ElementRef, afterRenderEffect, computed, inject, input, signal } from '@angular/core';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '../controls/typed-amounts.service';
import { scrollToFirstError } from '../field/field-errors';

/**
 * The footer of a form, with its main button. The button ignores further taps until `save` has finished, and shows a
 * spinner while anything is loading or being sent. A form with an invalid amount isn't saved. After a save, it scrolls
 * to the first field that is marked as invalid.
 *
 * More actions can be added beside it: buttons with an icon and the class `foot-action` before the button, other buttons
 * after it.
 */
@Component({
  selector: 'app-save-footer',
  template: `
    <ng-content select=".foot-action" />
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

    /* Only after half a second, as most saves show a spinner or a question before that. */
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
  /** Pass true until the record has loaded. */
  readonly disabled = input(false);
  /** Return a promise for everything that this does: the button ignores taps until it settles. */
  readonly save = input.required<() => unknown>();
  /**
   * Whether `save` is still running. It may be waiting for an answer, or for a payment in another window. The button
   * keeps the focus, as it isn't really disabled.
   */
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
      if (this.#amounts.areValid(this.#element.closest('.ion-page'))) await this.save()();
    } finally {
      this.isAtWork.set(false);
    }
    this.showErrors();
  }

  /** Call this if the form is saved without this button, e.g. when leaving the page. */
  showErrors(): void {
    this.#wasSubmitted.set(true);
  }
}
