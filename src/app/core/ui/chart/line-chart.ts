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

/** With more points than this, the dots would overlap and take most of the drawing time. */
const MANY_POINTS = 60;
const NO_FILL = 'rgba(192, 192, 192, 0)';

/** Draws a line chart in the colours of the surrounding page. */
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
      datasets: series.map(({ label, data }, index) => {
        const color = lineColor(index);
        const point = { pointBackgroundColor: color, pointRadius: labels.length > MANY_POINTS ? 0 : 3 };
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
        // All dates are about equally wide, so measuring some of them is enough to know how many fit.
        x: {
          grid: { display: false },
          border: { display: false },
          ticks: { ...ticks, sampleSize: MANY_POINTS },
        },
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
