/** Seconds since midnight. */
export interface Span {
  readonly from: number;
  readonly to: number;
}

export interface Slot {
  readonly start: number;
  /** The longest session that can start here. */
  readonly longest: number;
  readonly isFree: boolean;
}

const contains = ({ from, to }: Span, time: number) => from <= time && time < to;

/**
 * A start at every step of the hours that are open. `mayShare` tells whether one more fits beside so many others at the
 * same time.
 */
export function slotsIn(
  open: readonly Span[],
  blocked: readonly Span[],
  busy: readonly Span[],
  step: number,
  mayShare: (others: number) => boolean = () => false,
): Slot[] {
  const limits = mayShare(1) ? blocked : [...blocked, ...busy];
  return open
    .toSorted((one, other) => one.from - other.from)
    .flatMap(({ from, to }) => {
      const starts = Array.from({ length: Math.ceil((to - from) / step) }, (_, place) => from + place * step);
      return starts.map((start) => {
        const others = busy.filter((span) => contains(span, start)).length;
        const next = Math.min(to, ...limits.map((limit) => limit.from).filter((limit) => limit > start));
        const isFree = !blocked.some((span) => contains(span, start)) && (!others || mayShare(others));
        return { start, longest: next - start, isFree };
      });
    });
}
