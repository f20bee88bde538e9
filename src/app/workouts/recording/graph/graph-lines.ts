import type { ChartSeries } from '@core/ui/chart/line-chart';

/** The recorded values of an exercise, by what was measured. */
export interface GraphExercise {
  readonly name: string;
  readonly headers?: readonly string[];
  /** A line for each set, with its values by their days. */
  readonly sets?: readonly {
    readonly hash: string;
    readonly values?: Readonly<Record<string, Readonly<Record<string, number | string | null>>>>;
  }[];
}

export interface GraphLines {
  readonly labels: readonly string[];
  readonly lines: readonly ChartSeries[];
}

/** The lines of one measurement over the days of all of them, times in minutes. Where a line has no value, it has a gap. */
export function graphLines({ sets = [] }: GraphExercise, header: string): GraphLines {
  const maps = sets.map(({ values }) => new Map(Object.entries(values?.[header] ?? {})));
  const labels = [...(maps.at(0)?.keys() ?? [])];
  for (const map of maps) {
    let before = -1;
    for (const label of map.keys()) {
      // Mostly the days are the same, and there may be years of them.
      const at = labels[before + 1] === label ? before + 1 : labels.indexOf(label);
      // A day that only a later line has comes after the one that precedes it there.
      if (at < 0) labels.splice(before + 1, 0, label);
      before = at < 0 ? before + 1 : at;
    }
  }
  const unit = isTime(header) ? 60 : 1;
  const lines = maps.map((map, at) => ({
    label: sets[at].hash,
    data: labels.map((label) => {
      const value = toValue(map.get(label));
      return value === null ? null : value / unit;
    }),
  }));
  return { labels, lines };
}

/** Times are recorded in seconds. */
const isTime = (header: string): boolean => /^(?:time\b|rest period$)/i.test(header);

/** How the values of a measurement are written: times by minutes, "1:30". */
export const writtenAs = (header: string): ((value: number) => string) | undefined =>
  isTime(header)
    ? (minutes) => {
        const seconds = Math.round(minutes * 60);
        return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
      }
    : undefined;

const toValue = (value: number | string | null | undefined): number | null =>
  value === null || value === undefined || value === '' || Number.isNaN(Number(value)) ? null : Number(value);
