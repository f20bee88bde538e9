import type { ChartSeries } from '@core/ui/chart/line-chart';

/** The recorded values of an exercise, by measurement. */
export interface GraphExercise {
  readonly name: string;
  readonly headers?: readonly string[];
  /** One line per set, with its values by day. */
  readonly sets?: readonly {
    readonly hash: string;
    readonly values?: Readonly<Record<string, Readonly<Record<string, number | string | null>>>>;
  }[];
}

export interface GraphLines {
  readonly labels: readonly string[];
  readonly lines: readonly ChartSeries[];
}

/**
 * The lines of one measurement, over all days on which any set was recorded. Missing values leave a gap.
 * Times are in minutes.
 */
export function graphLines({ sets = [] }: GraphExercise, header: string): GraphLines {
  const maps = sets.map(({ values }) => new Map(Object.entries(values?.[header] ?? {})));
  const labels = [...(maps.at(0)?.keys() ?? [])];
  for (const map of maps) {
    let before = -1;
    for (const label of map.keys()) {
      // Check the expected position first: lines mostly have the same days, and there may be years of them.
      const index = labels[before + 1] === label ? before + 1 : labels.indexOf(label);
      // If the earlier lines don't have this day, insert it right after this line's previous day.
      if (index < 0) labels.splice(before + 1, 0, label);
      before = index < 0 ? before + 1 : index;
    }
  }
  const unit = isTime(header) ? 60 : 1;
  const lines = maps.map((map, index) => ({
    label: sets[index].hash,
    data: labels.map((label) => {
      const value = toValue(map.get(label));
      return value === null ? null : value / unit;
    }),
  }));
  return { labels, lines };
}

/** Whether the values are times, recorded in seconds. */
const isTime = (header: string): boolean => /^(?:time\b|rest period$)/i.test(header);

/** The number format of a measurement, if special: times as "1:30". */
export const formatFor = (header: string): ((value: number) => string) | undefined =>
  isTime(header)
    ? (minutes) => {
        const seconds = Math.round(minutes * 60);
        return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
      }
    : undefined;

const toValue = (value: number | string | null | undefined): number | null =>
  value === null || value === undefined || value === '' || Number.isNaN(Number(value)) ? null : Number(value);
