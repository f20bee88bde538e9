/** In seconds since midnight. */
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

/** Merges spans that overlap or touch. They can be times or seconds. */
export function joined<T extends string | number>(
  spans: readonly { readonly from: T; readonly to: T }[],
): readonly { readonly from: T; readonly to: T }[] {
  const whole: { readonly from: T; readonly to: T }[] = [];
  for (const span of spans.toSorted((one, other) => (one.from < other.from ? -1 : 1))) {
    const last = whole.at(-1);
    if (!last || last.to < span.from) whole.push(span);
    else if (span.to > last.to) whole.splice(-1, 1, { from: last.from, to: span.to });
  }
  return whole;
}

/**
 * Start times at regular steps within the open hours, each with the time until the next booking. `mayShare`
 * says whether a session can run beside that number of others.
 */
export function slotsIn(
  open: readonly Span[],
  blocked: readonly Span[],
  busy: readonly Span[],
  step: number,
  mayShare: (others: number) => boolean = () => false,
): Slot[] {
  const othersAt = (time: number) => busy.filter((span) => contains(span, time)).length;
  const limits = [...blocked, ...busy.filter(({ from }) => !mayShare(othersAt(from)))];
  return joined(open).flatMap(({ from, to }) => {
    const starts = Array.from({ length: Math.ceil((to - from) / step) }, (_, place) => from + place * step);
    return starts.map((start) => {
      const others = othersAt(start);
      const next = Math.min(to, ...limits.map((limit) => limit.from).filter((limit) => limit > start));
      const isFree = !blocked.some((span) => contains(span, start)) && (!others || mayShare(others));
      return { start, longest: next - start, isFree };
    });
  });
}
