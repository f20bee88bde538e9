import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { StateService } from '@core/state/state.service';

/**
 * The main button at the foot of a form. While the form is being submitted it shows a spinner and takes no tap. Then the
 * first field that is marked as wrong comes into sight, whether the page or the service found fault with it.
 */
@Component({
  selector: 'app-save-footer',
  template: `
    <button type="button" class="main-button" [disabled]="disabled() || showsSpinner()" (click)="tap()">
      @if (showsSpinner()) {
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
  `,
})
export class SaveFooterComponent {
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #state = inject(StateService);
  readonly #isTried = signal(false);

  readonly text = input('Save');
  /** What was never loaded can't be saved: pages keep the button disabled until then. */
  readonly disabled = input(false);
  readonly save = output<void>();
  /** The form is being submitted; the app's own mark for it when not given. */
  readonly isBusy = input(false);
  protected readonly showsSpinner = computed(() => this.isBusy() || this.#state.globalState.isLoading());

  constructor() {
    afterRenderEffect(() => {
      if (!this.#isTried() || this.showsSpinner()) return;
      this.#isTried.set(false);
      const fault = this.#element.closest('.ion-page')?.querySelector('.wrong');
      fault?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    });
  }

  /** A second tap can come before a slow phone shows the first one's effect. */
  protected tap(): void {
    const { isLoading, isLoadingScreen } = this.#state.globalState;
    if (isLoading() || isLoadingScreen()) return;
    this.#isTried.set(true);
    this.save.emit();
  }
}
