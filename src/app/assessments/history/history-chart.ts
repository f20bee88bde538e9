import { format } from '@core/records/days';
import { parseTypedNumber } from '@core/records/numbers';
import { compare } from '@core/records/objects';
import type { ChartPoint } from '@core/ui/chart/figures-chart.component';
import type { Value } from '../measures';

/** An assessment in a list: the business gets its weight with the unit, clients get both apart. */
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

/** By day, the oldest first. What wasn't measured has no point. */
export const chartPoints = (rows: readonly HistoryRow[], type: ChartType): readonly ChartPoint[] =>
  rows
    .toSorted((one, other) => compare(one.date ?? '', other.date ?? ''))
    .map((row) => ({ label: format('dd MMM', row.date), value: parseTypedNumber(row[type]) ?? 0 }))
    .filter(({ value }) => value > 0);

/** Writes all values with as many decimals as the longest of them has, two at most. */
export function evenly(points: readonly ChartPoint[]): (value: number) => string {
  const decimals = points.map(({ value }) => String(value).split('.')[1]?.length ?? 0);
  const most = Math.min(2, Math.max(0, ...decimals));
  return (value) => value.toFixed(most);
}
