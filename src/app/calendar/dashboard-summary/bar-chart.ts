/*
 * Draws the monthly payments as bars with rounded tops. It registers a chart type of its own, in
 * which a controller names the element type and the element draws the shape, and drawBars then
 * builds a chart of that type. Colours and fonts come from the computed style of the canvas. Those
 * of the axes are read once, when the chart is built, so a theme change needs a new chart.
 */
import {
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  LinearScale,
  type ScriptableContext,
  Tooltip,
} from 'chart.js';
import { contrast, hexToOklab, mixOklab, oklabToHex } from '@core/theme/color-math';
import type { PaymentMonths } from './business-report';

/** Radius of the top corners. From 1, the top is a full semicircle. */
const ROUNDNESS = 1.3;
const NARROW = 320;
const VISIBLE = 3;

/** Mixes the brand colour with the text colour until it is visible on the page. */
function onPage(brand: string, page: string, text: string): string {
  const [from, to] = [hexToOklab(brand), hexToOklab(text)];
  let color = brand;
  // Each round starts again from the brand colour and raises the share of the text colour by a
  // tenth: 0.1, 0.2 and so on up to 1. The first mix that reaches the contrast is kept, and a
  // brand colour that already has it is returned unchanged.
  for (let share = 1; contrast(color, page) < VISIBLE && share <= 10; share++)
    color = oklabToHex(mixOklab(from, to, share / 10));
  return color;
}

class RoundBarElement extends BarElement {
  static override id = 'roundBar';

  override draw(context: CanvasRenderingContext2D): void {
    const { x, y, base, width } = this.getProps(['x', 'y', 'base', 'width']) as Readonly<
      Record<'x' | 'y' | 'base' | 'width', number>
    >;
    const [left, right, top] = [x - width / 2, x + width / 2, y + 1];
    // The bar's height limits the radius, so the curves of a low bar don't start below its base.
    // For a width of 10 the radius is up to 10 * 1.3 * 0.5 = 6.5. That is more than half the
    // width, so the min and max below end both curves at the centre.
    const radius = Math.min(width * ROUNDNESS * 0.5, base - top);
    context.save();
    context.beginPath();
    context.fillStyle = this.options.backgroundColor as CanvasGradient;
    context.moveTo(left, base);
    context.lineTo(left, top + radius);
    context.quadraticCurveTo(left, top, Math.min(left + radius, x), top);
    context.lineTo(Math.max(right - radius, x), top);
    context.quadraticCurveTo(right, top, right, top + radius);
    context.lineTo(right, base);
    context.closePath();
    context.fill();
    context.restore();
  }
}

class RoundBarController extends BarController {
  static override id = 'roundBar';
  /**
   * Refers to the id of the element class above, so this controller creates round bars. The other
   * defaults are those of a normal bar chart.
   */
  static override defaults = { ...BarController.defaults, dataElementType: 'roundBar' };
}

// Has to run before a chart is created, as Chart.js looks up controllers, elements and scales by
// their id in this registry.
Chart.register(RoundBarController, RoundBarElement, CategoryScale, LinearScale, Tooltip);

/** Draws a bar for each month. */
export function drawBars(
  canvas: HTMLCanvasElement,
  { values, labels }: PaymentMonths,
  currencySign: string,
): Chart {
  const style = getComputedStyle(canvas);
  const color = (name: string) => style.getPropertyValue(name).trim();
  const bar = (name: string) => onPage(color(name), color('--page'), color('--text'));
  // The narrower font fits twelve months on the smallest phones.
  const family = canvas.clientWidth < NARROW ? color('--figures') : style.fontFamily;
  const font = { family, size: 11 };
  const ticks = { color: color('--text-2'), font };
  // Chart.js calls this when it resolves the bar's options, as the chart area isn't known earlier.
  // The gradient spans the whole area and not the single bar, so a low bar shows just the lower
  // part of it.
  const fill = ({ chart: { ctx, chartArea } }: ScriptableContext<'bar'>) => {
    // Undefined before the first layout.
    if (!chartArea as boolean) return bar('--brand-fill');
    const gradient = ctx.createLinearGradient(0, chartArea.top, 0, chartArea.bottom);
    gradient.addColorStop(0, bar('--brand-second-fill'));
    gradient.addColorStop(1, bar('--brand-fill'));
    return gradient;
  };
  return new Chart(canvas, {
    type: 'roundBar' as 'bar',
    data: {
      // Show the year only where it changes. Otherwise the labels are too long and the chart rotates them.
      labels: labels.map((label, index) => {
        // "Jan 2026" after "Dec 2025" becomes the two lines "Jan" and "2026", while "Feb 2026"
        // after it gets an empty second line. The first label has no predecessor and shows its
        // year.
        const [month, year] = label.split(' ');
        return [month, labels[index - 1]?.endsWith(year) ? '' : year];
      }),
      datasets: [{ data: [...values], barThickness: 10, backgroundColor: fill }],
    },
    options: {
      responsive: true,
      maintainAspectRatio: false,
      animation: false,
      layout: { padding: { top: 6 } },
      plugins: {
        tooltip: {
          displayColors: false,
          callbacks: { title: () => '', label: ({ raw }) => `${currencySign}${String(raw)}` },
        },
      },
      scales: {
        x: {
          grid: { display: false },
          border: { color: color('--line') },
          ticks: { ...ticks, maxRotation: 0, autoSkip: false, padding: 2 },
        },
        y: {
          beginAtZero: true,
          grid: { color: color('--line'), tickLength: 0 },
          border: { display: false, dash: [3, 3] },
          ticks: { ...ticks, maxTicksLimit: 6, callback: (value) => `${currencySign}${value}   ` },
        },
      },
    },
  });
}
