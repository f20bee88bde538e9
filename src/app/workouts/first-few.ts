const NAMED = 5;

/** The first names of a list; the others are only counted. */
export const firstFew = (names: readonly string[]): string =>
  names.slice(0, NAMED).join(', ') + (names.length > NAMED ? ` and ${names.length - NAMED} more` : '');
