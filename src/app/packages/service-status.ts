const STYLES = new Map<string, string>(
  Object.entries({
    active: 'success',
    paused: 'danger',
    cancelled: 'danger',
  }),
);

/** The badge style for the status of a client's package or membership. */
export const badgeStyle = (type: string | null | undefined): string => STYLES.get(type ?? '') ?? 'energized';
