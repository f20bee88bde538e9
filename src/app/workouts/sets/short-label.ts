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

/** The head of a column, where there is little room. */
export const shortLabel = (name: string): string => SHORT.get(name) ?? name;
