const STYLES = new Map<string, string>(
  Object.entries({
    active: 'success',
    paused: 'danger',
    cancelled: 'danger',
  }),
);

/** The look of the badge that says in which state a client's package or membership is. */
export const badgeStyle = (type: string | null | undefined): string => STYLES.get(type ?? '') ?? 'energized';
