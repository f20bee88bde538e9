import { Component, inject } from '@angular/core';
import { StateService } from '@core/state/state.service';

/** The layer over the whole screen while something long runs; opaque in the brand's colours while the brand loads. */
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
    }

    :host(.cover) {
      background: linear-gradient(var(--brand-color), var(--brand-second-color));
      color: #fff;
    }

    .spinner {
      width: 32px;
      height: 32px;
    }
  `,
  host: { '[class.cover]': 'state.globalState.isShowLoadingCover()' },
})
export class LoaderComponent {
  protected readonly state = inject(StateService);
}
