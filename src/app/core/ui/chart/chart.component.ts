import { Component, type ElementRef, computed, effect, input, viewChild } from '@angular/core';
import { trackDarkMode } from '../dark';
import type { ChartSeries } from './line-chart';

/**
 * A chart with one or more lines of values over time. The chart library is loaded with the first chart. For a single
 * line with its values written beside it, use `app-figures-chart`.
 */
@Component({
  selector: 'app-chart-component',
  template: `<canvas #canvas width="400" height="200" role="img" [attr.aria-label]="words()"></canvas>`,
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
  /** Formats the values, e.g. with a unit. */
  readonly format = input<(value: number) => string>();

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** The chart for screen readers: "Set 1: 3 Mar 20, 5 Mar 22.5". */
  protected readonly words = computed(() =>
    this.lineChartData()
      .map(({ label = 'Chart', data }) => {
        const points = data.flatMap((value, index) =>
          value === null ? [] : [`${this.lineChartLabels()[index]} ${this.format()?.(value) ?? value}`],
        );
        return `${label}: ${points.join(', ')}`;
      })
      .join('; '),
  );

  constructor() {
    const isDark = trackDarkMode();
    effect((onCleanup) => {
      const [canvas, series, labels] = [this.canvas(), this.lineChartData(), this.lineChartLabels()];
      const format = this.format();
      isDark();
      let isWanted = true;
      let remove = () => {
        isWanted = false;
      };
      onCleanup(() => remove());
      void import('./line-chart').then(({ drawLines }) => {
        if (!isWanted) return;
        const chart = drawLines(canvas.nativeElement, series, labels, format);
        remove = () => chart.destroy();
      });
    });
  }
}
