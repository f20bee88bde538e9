import { compare } from '@core/records/objects';

type Texts<K extends string> = Readonly<Partial<Record<K, string | null>>>;

/** The earlier text first. Records without the field stand last, and equal ones keep their order. */
export const byField =
  <K extends string>(field: K) =>
  (a: Texts<K>, b: Texts<K>): number => {
    const [first, second] = [a[field], b[field]];
    return first && second ? compare(first, second) : Number(!first) - Number(!second);
  };
