import { format } from '@core/records/days';
import { parseTypedNumber } from '@core/records/numbers';
import { compare } from '@core/records/objects';
import type { ChartPoint } from '@core/ui/chart/figures-chart.component';
import type { Value } from '../measures';

/** An assessment in a list. For trainers, `weight` includes the unit; for clients, the unit is in `mea_weight`. */
export interface HistoryRow {
  readonly id?: string;
  readonly date?: string | null;
  readonly weight?: Value;
  readonly mea_weight?: string;
  readonly fat?: Value;
}

export type ChartType = 'weight' | 'fat';

export const weightText = ({ weight, mea_weight }: HistoryRow): string =>
  typeof weight === 'number' ? [weight, mea_weight].filter(Boolean).join(' ') : (weight ?? '');

/** The points of the chart, oldest first. Assessments without the value are left out. */
export const chartPoints = (rows: readonly HistoryRow[], type: ChartType): readonly ChartPoint[] =>
  rows
    .toSorted((a, b) => compare(a.date ?? '', b.date ?? ''))
    .map((row) => ({ label: format('dd MMM', row.date), value: parseTypedNumber(row[type]) ?? 0 }))
    .filter(({ value }) => value > 0);

/** Returns a formatter that gives all values the same number of decimals, two at most. */
export function decimalFormat(points: readonly ChartPoint[]): (value: number) => string {
  const decimals = points.map(({ value }) => String(value).split('.')[1]?.length ?? 0);
  const most = Math.min(2, Math.max(0, ...decimals));
  return (value) => value.toFixed(most);
}
