/*
 * Lays a fixed overlay with a spinner over the page. During the 0.25 s delay, the fill mode `both`
 * already applies the transparent first keyframe, so the overlay is there but invisible. The
 * `cover` class follows a value in the global state and swaps the faint tint for an opaque
 * gradient, without delay.
 */
import { Component, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/** Covers the whole screen during long tasks. Opaque in the colours of the brand while the brand loads. */
@Component({
  selector: 'app-loader-component',
  template: `<span class="spinner" role="status" aria-label="Loading"></span>`,
  styles: `
    :host {
      position: fixed;
      z-index: 70000;
      inset: 0;
      display: grid;
      place-items: center;
      background: rgb(0 0 0 / 10%);
      color: var(--brand-ink);
      animation: appear 0.2s 0.25s both;
    }

    /* Short tasks show no spinner, but taps are blocked from the start. */
    @keyframes appear {
      from {
        opacity: 0;
      }
    }

    :host(.cover) {
      background: linear-gradient(var(--brand-color), var(--brand-second-color));
      color: #fff;
      animation: none;
    }

    /* A list already shows placeholders while it loads. */
    :host-context(body:has(app-skeleton:not(.ion-page-hidden *))):not(.cover) {
      background: none;
      color: transparent;
    }

    .spinner {
      width: 32px;
      height: 32px;
    }
  `,
  host: { '[class.cover]': 'state.globalState.isShowLoadingCover()' },
})
export class LoaderComponent {
  /**
   * The `host` binding reads this from outside the class body, so it can't be a `#` field.
   */
  protected readonly state = inject(StateService);
}
