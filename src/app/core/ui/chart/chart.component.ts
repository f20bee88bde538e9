import { Component, type ElementRef, computed, effect, input, viewChild } from '@angular/core';
import { trackDarkMode } from '../dark';
import type { ChartSeries } from './line-chart';

/** Values over time as lines. What draws them is loaded with the first chart. */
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
  /** Writes the values, where a number isn't enough. */
  readonly format = input<(value: number) => string>();

  protected readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  /** "Set 1: 3 Mar 20, 5 Mar 22.5" */
  protected readonly words = computed(() =>
    this.lineChartData()
      .map(({ label = 'Chart', data }) => {
        const points = data.flatMap((value, at) =>
          value === null ? [] : [`${this.lineChartLabels()[at]} ${this.format()?.(value) ?? value}`],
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
