const SHORT = new Map<string, string>(
  Object.entries({
    'Time (min:sec)': 'Time (m:s)',
    'Rest (min:sec)': 'Rest (s)',
    'REST (SEC)': 'Rest (s)',
    kg: 'Kg',
    lbs: 'Lbs',
    kph: 'Kph',
    mph: 'Mph',
  }),
);

/** A short column heading for narrow tables. */
export const shortLabel = (name: string): string => SHORT.get(name) ?? name;
