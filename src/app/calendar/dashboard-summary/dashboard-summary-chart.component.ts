/*
 * Shows the payments as a chart and describes them in words for screen readers. An effect loads
 * the drawing code on demand and draws a new chart when the canvas, months, currency sign, dark
 * mode or brand changes.
 */
import { Component, type ElementRef, computed, effect, inject, input, viewChild } from '@angular/core';
import { formatMoney } from '@core/records/money';
import { StateService } from '@core/state/state.service';
import { trackDarkMode } from '@core/ui/dark';
import type { PaymentMonths } from './business-report';

/** Payments by month. This component is loaded separately because of the chart library. */
@Component({
  selector: 'app-dashboard-summary-chart-component',
  template: `<canvas #canvas role="img" [attr.aria-label]="words()"></canvas>`,
  styles: `
    :host {
      position: relative;
      display: block;
      margin: 0 var(--side) 24px;
      aspect-ratio: 4 / 3;
    }
  `,
})
export class DashboardSummaryChartComponent {
  readonly #state = inject(StateService);
  readonly months = input.required<PaymentMonths>();
  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  readonly #sign = computed(() => this.#state.globalState.currencySign() ?? '');
  protected readonly words = computed(() => {
    const { values, labels } = this.months();
    return labels.map((label, index) => `${label} ${formatMoney(this.#sign(), values[index])}`).join(', ');
  });

  constructor() {
    const isDark = trackDarkMode();
    effect((onCleanup) => {
      const [canvas, months, sign] = [this.canvas(), this.months(), this.#sign()];
      // Called just to make the effect depend on the dark mode, and below on the brand. This must
      // happen before the import, as signals read in its callback aren't tracked.
      isDark();
      this.#state.brand();
      let isWanted = true;
      let remove = () => {
        isWanted = false;
      };
      // Calls whatever remove holds by then: before the import has finished it cancels the
      // drawing, and afterwards it destroys the chart, which frees the canvas for the next one.
      onCleanup(() => remove());
      void import('./bar-chart').then(({ drawBars }) => {
        if (!isWanted) return;
        const chart = drawBars(canvas.nativeElement, months, sign);
        remove = () => chart.destroy();
      });
    });
  }
}
