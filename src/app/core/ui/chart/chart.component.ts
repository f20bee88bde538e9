import { Component, type ElementRef, computed, effect, input, viewChild } from '@angular/core';
import type { ChartSeries } from './line-chart';

/** Values over time as lines. What draws them is loaded with the first chart. */
@Component({
  selector: 'app-chart-component',
  template: `<canvas #canvas width="400" height="200" role="img" [attr.aria-label]="title()"></canvas>`,
  styles: `
    :host {
      position: relative;
      display: block;
      min-width: 0;
    }

    canvas {
      max-width: 100%;
    }
  `,
})
export class ChartComponent {
  readonly lineChartData = input<readonly ChartSeries[]>([]);
  readonly lineChartLabels = input<readonly string[]>([]);

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  protected readonly title = computed(
    () =>
      this.lineChartData()
        .map(({ label }) => label)
        .filter(Boolean)
        .join(', ') || 'Chart',
  );

  constructor() {
    effect((onCleanup) => {
      const [canvas, series, labels] = [this.canvas(), this.lineChartData(), this.lineChartLabels()];
      let isWanted = true;
      let remove = () => {
        isWanted = false;
      };
      onCleanup(() => remove());
      void import('./line-chart').then(({ drawLines }) => {
        if (!isWanted) return;
        const chart = drawLines(canvas.nativeElement, series, labels);
        remove = () => chart.destroy();
      });
    });
  }
}
