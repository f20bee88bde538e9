import { compare } from '@core/records/objects';

type Texts<K extends string> = Readonly<Partial<Record<K, string | null>>>;

/** Sorts by a text field. Records without it come last, and equal ones keep their order. */
export const byField =
  <K extends string>(field: K) =>
  (a: Texts<K>, b: Texts<K>): number => {
    const [first, second] = [a[field], b[field]];
    return first && second ? compare(first, second) : Number(!first) - Number(!second);
  };
