/*
 * Turns the client's report and the business's settings into groups of tiles, without loading or
 * storing anything. `homeTiles` builds the bookings and training itself and leaves the payments to
 * `moneyTiles`, which it calls only once there is a report. Tiles that don't apply are first put
 * in as false or another empty value and then filtered out, and so are groups left without tiles.
 */
import type { ClientSettingsModel } from '@core/people/client-settings.model';
import { nextPaymentLabel } from '@app/finances/client-report';
import type { ClientReport } from '@app/finances/client-report';

export interface HomeTile {
  readonly label: string;
  readonly icon: string;
  readonly tint?: string;
  /** Undefined until loaded. */
  readonly value?: string;
  readonly note?: string;
  /**
   * 'none' goes with a count of zero or a balanced account, 'due' with an amount owed and 'in'
   * with a credit. Other values have no look.
   */
  readonly look?: 'none' | 'due' | 'in';
  readonly path: string;
}

type Hidden = Pick<
  ClientSettingsModel,
  'hide_calendar' | 'hide_assessments' | 'hide_workout' | 'hide_nutrition' | 'hide_payments'
>;

export interface HomeView {
  /** Null until loaded. */
  readonly report: ClientReport | null;
  readonly hidden: Hidden;
  /** Family members don't see payments: they belong to the master account. */
  readonly isSubAccount: boolean;
}

const MY_BOOKINGS = '/tabs/bookings/my-booking';
const MY_MONEY = '/tabs/payments';
const MY_WORKOUTS = '/client-workout-planner';

/** Returns the tiles of the client's home page in groups: bookings, training and payments. */
export function homeTiles(view: HomeView): readonly (readonly HomeTile[])[] {
  const { report, hidden } = view;
  // Returns the fields to spread into a tile. Without a report there are none, so the tile has no
  // value yet. Undefined and 0 both become '0' with the look 'none', while 3 becomes '3' without a
  // look.
  const count = (value: string | number | undefined) =>
    report ? { value: String(value || 0), look: Number(value) ? undefined : ('none' as const) } : {};
  const note = 'Upcoming';
  // The upcoming workouts include the unscheduled ones. With 3 upcoming and 1 unscheduled, the
  // tile shows 2 and notes 'Upcoming + 1 unscheduled'. With 1 and 1 no dated workout is left, so
  // it counts the unscheduled one and links to that tab.
  const workoutCount = () => {
    // Before loading, both numbers come out as 0 and `count` adds nothing.
    const undated = Number(report?.unscheduled_workout) || 0;
    const dated = Number(report?.upcoming_workout ?? 0) - undated;
    if (!undated) return count(dated);
    return dated > 0
      ? { ...count(dated), note: `Upcoming + ${undated} unscheduled` }
      : { ...count(undated), note: 'Unscheduled', path: `${MY_WORKOUTS}?tab=unscheduled` };
  };
  const sessions = { label: 'Sessions', icon: 'barbell-outline', tint: 'purple', path: MY_BOOKINGS, note };
  const classes = { label: 'Classes', icon: 'book-outline', tint: 'orange', path: MY_BOOKINGS, note };
  // The note and path are defaults. `workoutCount` may replace them, so its result must be spread
  // after these.
  const workouts = {
    label: 'Workout Plans',
    icon: 'clipboard-outline',
    path: MY_WORKOUTS,
    note,
  };
  const nutrition = {
    label: 'Nutrition Plans',
    icon: 'nutrition-outline',
    path: '/client-nutrition-planner',
    note,
  };
  const assessments = { label: 'Assessments', icon: 'body-outline', path: '/my-assessments' };
  // Payments are left out until loaded, unlike the other groups, whose tiles appear without
  // numbers.
  const groups: readonly (readonly (HomeTile | false)[])[] = [
    [
      !hidden.hide_calendar && { ...sessions, ...count(report?.upcoming_sessions) },
      !hidden.hide_calendar && { ...classes, ...count(report?.upcoming_clases) },
    ],
    [
      !hidden.hide_assessments && { ...assessments, ...count(report?.assessments_count) },
      !hidden.hide_workout && { ...workouts, ...workoutCount() },
      !hidden.hide_nutrition && { ...nutrition, ...count(report?.upcoming_nutrition) },
    ],
    hidden.hide_payments || view.isSubAccount || !report ? [] : moneyTiles(report),
  ];
  return groups
    .map((group) => group.filter((tile): tile is HomeTile => Boolean(tile)))
    .filter((group) => group.length);
}

function moneyTiles(report: ClientReport): readonly HomeTile[] {
  // Needs both an amount and a date, or there is no tile. For 'last' it reads
  // `last_payment_amount` and `last_payment_date`.
  const payment = (kind: 'last' | 'next'): HomeTile | null => {
    const [value, note] = [report[`${kind}_payment_amount`], report[`${kind}_payment_date`]];
    if (!value || !note) return null;
    return kind === 'last'
      ? { label: 'Last payment', icon: 'receipt-outline', value, note, path: MY_MONEY }
      : {
          label: nextPaymentLabel(report),
          icon: 'repeat-outline',
          value,
          note,
          path: '/client-finances-recurring-payments',
        };
  };
  const { amountdue, amountcredit, isBalanced, on_its_way } = report;
  const balance = { icon: 'wallet-outline', path: MY_MONEY };
  // The text '$0.00' is truthy, so a balanced account still gets a tile. Only an empty `amountdue`
  // leaves it out.
  const due = amountdue && {
    ...balance,
    label: isBalanced ? 'Balanced' : 'Amount due',
    value: amountdue,
    look: isBalanced ? ('none' as const) : ('due' as const),
  };
  const credit = amountcredit && {
    ...balance,
    label: 'In credit',
    value: amountcredit,
    look: 'in' as const,
  };
  const pending = on_its_way && { ...balance, label: 'On its way', value: on_its_way };
  // The order here is the order of the tiles. An amount due and a credit can both appear.
  return [payment('last'), payment('next'), due, credit, pending].filter((tile): tile is HomeTile =>
    Boolean(tile),
  );
}
