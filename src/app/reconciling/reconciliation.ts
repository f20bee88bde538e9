/*
 * Turns the service's reply about an event into typed clients with proposed charges, plus a total.
 * `toReconciliation` passes each spot through `toClient`, which normalises loosely typed values
 * and picks the package or membership to deduct. It then waives the charge where a cancelled event
 * leaves nothing to pay, and adds up what remains. Apart from the current day, used as the payment
 * date, the results are worked out from the arguments.
 */
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { addMoney, roundMoney } from '@core/records/money';
import { isTrue, readDecimal } from '@core/records/numbers';
import { ClientMembershipModel } from '@app/packages/client-membership.model';
import { ClientPackageModel } from '@app/packages/client-package.model';
import { CASH, setCharged } from './decision';
import type { ReconcileClient, Spot } from './reconcile-client';
import { ATTENDED } from './settlement';

/** The service sends lists as arrays or keyed by id. */
type Rows<T = object> = readonly T[] | Readonly<Record<string, T>> | null;

/**
 * Numbers may arrive as text and flags are untyped, so `toClient` reads them with `readDecimal`
 * and `isTrue` before anything is calculated or compared.
 */
export interface SentSpot extends Spot {
  readonly charged?: number | string;
  /** Negative if the client owes money. */
  readonly client_balance?: number | string;
  readonly in_credit?: number | string;
  /** Booked by the client, who may also have paid. */
  readonly is_booked?: unknown;
  readonly booked_paid?: unknown;
  readonly is_reconciled?: unknown;
  /** Whether the price is charged by default, even if the client has credits. */
  readonly pays_money?: unknown;
  readonly payment_added?: number | string;
  readonly packages?: Rows;
  readonly memberships?: Rows;
  readonly email_receipt?: unknown;
  readonly trainers_enable_reconcile_strict_credits?: unknown;
}

export interface SentReconciliation {
  readonly event_clients?: Rows<SentSpot>;
  readonly attendance?: readonly string[];
  readonly location_name?: string;
  readonly strict_balance_for_trainers?: unknown;
  readonly payment_categories?: Readonly<Record<string, string>> | null;
  readonly payment_category_id_from_teplate?: string | null;
  readonly disable_make_payment_on_reconcile_form?: unknown;
}

export interface Reconciliation {
  readonly location_name?: string;
  readonly payment_categories?: Readonly<Record<string, string>> | null;
  readonly disable_make_payment_on_reconcile_form: boolean;
  /** Absent if nobody is booked. */
  readonly clients?: readonly ReconcileClient[];
  readonly attendance: readonly string[];
  /** Total charge of all clients. */
  readonly cost: number;
}

/** Fills in the proposed charges and deductions. `price` is the price of one spot. */
export function toReconciliation(
  sent: SentReconciliation,
  { price, isCancelled }: { readonly price: number; readonly isCancelled: boolean },
): Reconciliation {
  const isStrict = isTrue(sent.strict_balance_for_trainers);
  // `Object.values` gives the spots for an array as well as for an object keyed by id; the cast
  // only satisfies the type checker. A null or absent list ends up as undefined `clients`.
  const clients = sent.event_clients && Object.values(sent.event_clients as readonly SentSpot[]);
  // The template's category wins, then the first one listed, then blank. JavaScript puts
  // integer-like keys in ascending order, so with keys 7 and 3 the first is 3.
  const category = sent.payment_category_id_from_teplate || Object.keys(sent.payment_categories ?? {})[0];
  const shown = clients?.map((spot) => {
    const client = toClient(spot, price, isStrict);
    // Spots already reconciled, paid at booking or sent with a charge keep their amounts. For an
    // open spot with a sent charge of 0 and a price of 20, `chargedCore` becomes 20 before the
    // charge is waived.
    const isFree = isCancelled && !client.is_reconciled && !client.booked_paid && !readDecimal(spot.charged);
    const payment_category_id_from_teplate = category ?? '';
    // Cancelled events are free unless the trainer charges for them.
    const initial = isFree ? setCharged({ ...client, chargedCore: price }, false) : client;
    // Added last so that both branches get it, replacing the blank value from `toClient`.
    return { ...initial, payment_category_id_from_teplate };
  });
  // The total adds the proposed charges, with null counted as 0: charges of 20, 0 and null give
  // 20. Attendance loses its attended choice if the event was cancelled.
  return {
    location_name: sent.location_name,
    payment_categories: sent.payment_categories,
    disable_make_payment_on_reconcile_form: isTrue(sent.disable_make_payment_on_reconcile_form),
    clients: shown,
    attendance: (sent.attendance ?? []).filter((value) => !isCancelled || value !== ATTENDED),
    cost: addMoney(...(shown ?? []).map(({ charged }) => charged ?? 0)),
  };
}

function toClient(sent: SentSpot, price: number, isStrict: boolean): ReconcileClient {
  const [sentCharge, client_balance] = [readDecimal(sent.charged), readDecimal(sent.client_balance)];
  const [isBooked, is_reconciled] = [isTrue(sent.is_booked), isTrue(sent.is_reconciled)];
  const [booked_paid, pays_money] = [isTrue(sent.booked_paid), isTrue(sent.pays_money)];
  // A spot paid at booking offers nothing to deduct, so it can't be paid for a second time with a
  // credit.
  const held = (services: Rows | undefined): readonly object[] =>
    booked_paid ? [] : Object.values(services ?? {});
  const packages = held(sent.packages).map((service) => new ClientPackageModel(service));
  const memberships = held(sent.memberships).map((service) => new ClientMembershipModel(service));
  // The deduction recorded on the spot itself, kept apart from a default chosen below. Only a
  // recorded one can set `booked_package` or `booked_membership`, so a default can still be
  // switched off.
  const named = {
    client_package_id: (!booked_paid && sent.client_package_id) || null,
    client_membership_id: (!booked_paid && sent.membership_owing_id) || null,
  };
  const isNamed = Boolean(named.client_package_id || named.client_membership_id);
  // The default credit comes first. With both kinds, the trainer chooses.
  const hasBothKinds = packages.length > 0 && memberships.length > 0;
  // Two packages and no membership propose the first package, with a charge of 0. One package and
  // one membership propose neither, and the sent charge stands.
  const usesDefault = !is_reconciled && !isNamed && !pays_money && !hasBothKinds;
  // A default applies only when both recorded ids are null, so it never replaces a recorded
  // deduction.
  const client_package_id = (usesDefault && packages[0]?.id) || named.client_package_id;
  const membership_owing_id = (usesDefault && memberships[0]?.id) || named.client_membership_id;
  const [use_package, use_membership] = [Boolean(client_package_id), Boolean(membership_owing_id)];
  // A deducted spot arrives with charge 0, but costs the full price once the deduction is switched off.
  const chargedCore = sentCharge || (isNamed && !is_reconciled ? price : 0);
  // The raw spot is spread first, so the converted values override it. An open spot with a
  // recorded package, a sent charge of 0 and a price of 20 gets `charged` 0 and `chargedCore` 20,
  // while a reconciled one keeps the charge as sent. Under the strict rule a balance of 15 against
  // a sent charge of 20 is flagged, and a balance of exactly 20 is not.
  return {
    ...sent,
    client_balance: roundMoney(client_balance),
    in_credit: readDecimal(sent.in_credit),
    booked_paid,
    is_reconciled,
    pays_money,
    payment_added: readDecimal(sent.payment_added),
    packages,
    memberships,
    trainers_enable_reconcile_strict_credits: isTrue(sent.trainers_enable_reconcile_strict_credits),
    email_receipt: isTrue(sent.email_receipt),

    charged: !is_reconciled && (use_package || use_membership) ? 0 : sentCharge,
    chargedCore,
    not_enough_credits_strict: isStrict && !is_reconciled && client_balance < sentCharge,
    client_package_id,
    membership_owing_id,
    use_package,
    use_membership,
    booked_package: isBooked && Boolean(named.client_package_id),
    booked_membership: isBooked && Boolean(named.client_membership_id),

    isCharged: true,
    waived: null,
    newPayment: false,
    clientpay_enabled: Boolean(sent.clientpay_type),
    payment_amount: null,
    payment_type: sent.clientpay_type || CASH,
    paymentDate: toDay(now()),
    payment_category_id_from_teplate: '',
  };
}

/** The initial state of a client's form. */
export const withDefaultAttendance = (client: ReconcileClient, isCancelled: boolean): ReconcileClient => ({
  ...client,
  attendance: isCancelled ? 'missed' : client.checkin_attendance || ATTENDED,
});
