export interface Right {
  readonly key: string;
  readonly label: string;
  readonly help?: string;
  /** Whether it extends the right above it. Its label starts with "+". */
  readonly isStep?: boolean;
}

const LOGIN = 'LOGIN';
/** Allows managing other trainers, including their rights. */
export const MANAGE_TRAINERS = 'PERMISSIONS';
const ALL_BOOKINGS = 'CALENDAR_ALL';
const CLIENTS = 'CLIENTS';
const OWN_CLIENTS_ONLY = 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO';
const OWN_DATA_ONLY = 'ACCESS_ASSIGNED_CLIENTS_DATA';

const HIDE_PRICES = 'HIDE_BOOKING_PRICES';
const HIDE_PAYMENT_METHODS = 'HIDE_PAYMENT_INTEGRATION_TAB';
const KEEP_STATUS = 'PREVENT_CHANGING_CLIENT_STATUS';
/** Rights that restrict the trainer. */
export const LIMITS = [HIDE_PRICES, HIDE_PAYMENT_METHODS, KEEP_STATUS, OWN_CLIENTS_ONLY, OWN_DATA_ONLY];

const step = (key: string, label: string): Right => ({ key, label, isStep: true });

/** Grouped as on the page. The first group extends viewing one's own bookings, which all trainers can do. */
export const RIGHTS: readonly (readonly Right[])[] = [
  [
    step('CALENDAR_OWN_EDIT', '+ create/edit own booking'),
    step('CALENDAR_OWN_RECONCILE', '+ allow reconciling'),
  ],
  [
    { key: ALL_BOOKINGS, label: "View everyone's bookings" },
    step('CALENDAR_ALL_EDIT', '+ create/edit bookings'),
    step('CALENDAR_ALL_RECONCILE', '+ allow reconciling'),
  ],
  [
    {
      key: HIDE_PRICES,
      label: 'Hide booking prices',
      help: 'Session/Class prices will be hidden from the Calendar, Bookings & Reconcile screens, but still visible in Reporting/Invoicing/Services areas (if access is granted there).',
    },
  ],
  [
    { key: CLIENTS, label: 'Clients' },
    step('CLIENTS_FINANCE', '+ show financial info'),
    step(HIDE_PAYMENT_METHODS, '+ hide payment integration'),
    step('CLIENTS_PACKAGES_MEMBERSHIPS', '+ assign services'),
    step(OWN_CLIENTS_ONLY, "+ only show 'assigned' clients"),
    step(KEEP_STATUS, '+ prevent changing client status'),
  ],
  [
    { key: 'MAKE_PAYMENT_ON_RECONCILE_FORM', label: "Access to 'Make a payment'" },
    {
      key: OWN_DATA_ONLY,
      label: "Only show data that relates to clients 'assigned' to this trainer",
      help: "If enabled, the trainer will only be able to access information which belongs to clients who have been specifically 'Assigned' to the trainer. They will not be able to see any client related data for those clients who are not assigned to them.",
    },
  ],
  [
    { key: 'SERVICES', label: 'Services' },
    { key: 'FINANCES', label: 'Finances' },
    { key: 'REPORTING', label: 'Reporting' },
    { key: 'MESSAGING', label: 'Messaging' },
    { key: MANAGE_TRAINERS, label: 'Manage trainers' },
    { key: 'SETTINGS', label: 'Settings (Admin)' },
  ],
];

/** The rights of trainers without a login. */
export const DEFAULT_RIGHTS = ['CALENDAR_OWN_EDIT', 'CALENDAR_OWN_RECONCILE'];

const stepsOf = (key: string): readonly string[] => {
  const group = RIGHTS.find(([first]) => first.key === key) ?? [];
  return group.filter(({ isStep }) => isStep).map((right) => right.key);
};
const BOOKING_STEPS = stepsOf(ALL_BOOKINGS);
const CLIENT_STEPS = stepsOf(CLIENTS);

/** The keys of the active rights. */
type Rights = readonly string[];

const switchRights = (rights: Rights, keys: readonly string[], isOn: boolean): Rights => {
  const others = rights.filter((key) => !keys.includes(key));
  return isOn ? [...others, ...keys] : others;
};

/** Switches a right on or off, together with those that depend on it. */
export function setRight(rights: Rights, key: string, isOn: boolean): Rights {
  const changed = switchRights(rights, [key], isOn);
  if (key === ALL_BOOKINGS) return switchRights(changed, BOOKING_STEPS, isOn);
  if (key === CLIENTS && !isOn) {
    const others = switchRights(changed, CLIENT_STEPS, false);
    // Otherwise, a trainer limited to their own clients would now see everyone's messages and payments.
    return rights.includes(OWN_CLIENTS_ONLY) ? switchRights(others, [OWN_DATA_ONLY], true) : others;
  }
  if (key === OWN_DATA_ONLY && rights.includes(CLIENTS))
    return switchRights(changed, [OWN_CLIENTS_ONLY], isOn);
  return changed;
}

/**
 * Reduces `rights` to those that a trainer with `own` rights can give: only ones they have, and with the same
 * restrictions. `own` is null for the owner, who has all rights. Rights in `before`, which the other trainer
 * already has, are kept.
 */
export function withinOwn(rights: Rights, own: Rights | null, before: Rights | null = null): Rights {
  if (!own) return rights;
  const isKnown = (key: string) => key === LOGIN || LIMITS.includes(key) || Boolean(before?.includes(key));
  const given = rights.filter((key) => isKnown(key) || own.includes(key));
  const getsMore = !before || given.some((key) => !LIMITS.includes(key) && !before.includes(key));
  const limits = rights.includes(CLIENTS) ? [HIDE_PRICES, HIDE_PAYMENT_METHODS, KEEP_STATUS] : [HIDE_PRICES];
  const seesOwnOnly = (some: Rights) => some.includes(OWN_DATA_ONLY) || some.includes(OWN_CLIENTS_ONLY);
  const isKept = (has: (some: Rights) => boolean) => has(own) && (getsMore || has(before)) && !has(given);
  return [
    ...given,
    ...limits.filter((limit) => isKept((some) => some.includes(limit))),
    ...(isKept(seesOwnOnly) ? [OWN_DATA_ONLY] : []),
  ];
}

/** Whether `rights` include any that a trainer with `own` rights couldn't give. */
export const isMore = (rights: Rights, own: Rights | null): boolean =>
  !hasSame(rights, withinOwn(rights, own));

export const hasSame = (a: Rights, b: Rights): boolean =>
  a.length === b.length && a.every((key) => b.includes(key));

/** Without a login, only the default rights are left. */
export const setLogin = (rights: Rights, isOn: boolean): Rights =>
  isOn ? switchRights(rights, [LOGIN], true) : DEFAULT_RIGHTS;

/** Converts the stored rights for the form. */
export const readRights = (stored: Rights, hasLogin: boolean): Rights =>
  hasLogin ? stored : switchRights(stored, [LOGIN], false);

/** Removes rights that depend on one which another user has removed in the meantime. */
export const withoutOrphans = (rights: Readonly<Record<string, unknown>>) =>
  Object.fromEntries(
    Object.entries(rights).filter(
      ([key, isOn]) =>
        isOn &&
        (rights[ALL_BOOKINGS] || !BOOKING_STEPS.includes(key)) &&
        (rights[CLIENTS] || !CLIENT_STEPS.includes(key)),
    ),
  );

export function isLocked(rights: Rights, key: string): boolean {
  if (BOOKING_STEPS.includes(key)) return !rights.includes(ALL_BOOKINGS);
  if (!CLIENT_STEPS.includes(key)) return false;
  if (!rights.includes(CLIENTS)) return true;
  return key === OWN_CLIENTS_ONLY && rights.includes(key) && rights.includes(OWN_DATA_ONLY);
}
