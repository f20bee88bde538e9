import {
  CategoryScale,
  Chart,
  LineController,
  LineElement,
  LinearScale,
  PointElement,
  type ScaleOptionsByType,
} from 'chart.js';
import { lineColor } from './line-color';

Chart.register(CategoryScale, LineController, LineElement, LinearScale, PointElement);

export interface ChartSeries {
  readonly label?: string;
  readonly data: readonly (number | null)[];
}

/** From so many points on they would lie over each other, and take most of the time. */
const DENSE = 60;
const NO_FILL = 'rgba(192, 192, 192, 0)';

/** Draws the lines into a canvas, in the colours of the page around it. */
export function drawLines(
  canvas: HTMLCanvasElement,
  series: readonly ChartSeries[],
  labels: readonly string[],
  format?: (value: number) => string,
): Chart {
  const style = getComputedStyle(canvas);
  const ticks = {
    color: style.getPropertyValue('--text-2'),
    font: { family: style.fontFamily, size: 12 },
  } as ScaleOptionsByType<'linear'>['ticks'];
  return new Chart(canvas, {
    type: 'line',
    data: {
      labels: [...labels],
      datasets: series.map(({ label, data }, at) => {
        const color = lineColor(at);
        const point = { pointBackgroundColor: color, pointRadius: labels.length > DENSE ? 0 : 3 };
        return {
          label,
          data: [...data],
          borderColor: color,
          borderWidth: 2,
          backgroundColor: NO_FILL,
          ...point,
        };
      }),
    },
    options: {
      responsive: true,
      animation: false,
      scales: {
        // Days are all about as wide: how many of them find room needn't be measured on each.
        x: { grid: { display: false }, border: { display: false }, ticks: { ...ticks, sampleSize: DENSE } },
        y: {
          grid: { color: style.getPropertyValue('--line'), tickLength: 0 },
          border: { display: false, dash: [3, 3] },
          ticks: {
            ...ticks,
            padding: 10,
            ...(format && { callback: (value) => format(Number(value)) }),
          },
        },
      },
    },
  });
}
