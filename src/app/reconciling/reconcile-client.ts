import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { addMoney, roundMoney } from '@core/records/money';
import { isTrue, readDecimal } from '@core/records/numbers';
import { ClientMembershipModel } from '@app/packages/client-membership.model';
import { ClientPackageModel } from '@app/packages/client-package.model';
import { ATTENDED, type Payer, outcomeOf, proposedPayer } from './settlement';

/** The service sends lists as they are, or under their ids. */
type Rows<T = object> = readonly T[] | Readonly<Record<string, T>> | null;

/** What the service knows of one client's place in an event that is to be reconciled. */
interface Place {
  readonly id: string;
  readonly event_id: string;
  /** The one that undoing names. */
  readonly event_client_id: string;
  readonly client_id: string;
  readonly firstlast: string;
  /** Relative to the service's address. */
  readonly photo_filename?: string | null;
  readonly color?: string | null;
  readonly client_package_id?: string | null;
  readonly membership_owing_id?: string | null;
  /** Takes the place of the line of state. */
  readonly reconcile_header_text?: string | null;
  readonly attendance?: string | null;
  /** What was seen at the door. */
  readonly checkin_attendance?: string | null;
  /** What the client has stored to pay with. */
  readonly clientpay_type?: string | null;
  readonly clientpay_text?: string | null;
  readonly clientpay_text_type?: string | null;
  readonly client_payment_types?: Readonly<Record<string, string>> | null;
  readonly client_email?: string | null;
}

export interface SentPlace extends Place {
  readonly charged?: number | string;
  /** Below 0 the client owes. */
  readonly client_balance?: number | string;
  readonly in_credit?: number | string;
  /** By the client, who may have paid for it too. */
  readonly is_booked?: unknown;
  readonly booked_paid?: unknown;
  readonly is_reconciled?: unknown;
  readonly payment_added?: number | string;
  readonly packages?: Rows;
  readonly memberships?: Rows;
  readonly email_receipt?: unknown;
  readonly trainers_enable_reconcile_strict_credits?: unknown;
}

export interface SentReconciliation {
  readonly event_clients?: Rows<SentPlace>;
  readonly attendance?: readonly string[];
  readonly location_name?: string;
  readonly strict_balance_for_trainers?: unknown;
  readonly payment_categories?: Readonly<Record<string, string>> | null;
  readonly payment_category_id_from_teplate?: string | null;
  readonly disable_make_payment_on_reconcile_form?: unknown;
}

/** A client's place, and what is decided about it. */
export interface ReconcileClient extends Place {
  readonly client_balance: number;
  readonly in_credit: number;
  readonly booked_paid: boolean;
  readonly is_reconciled: boolean;
  /** What was paid as the client was reconciled. */
  readonly payment_added: number;
  readonly packages: readonly ClientPackageModel[];
  readonly memberships: readonly ClientMembershipModel[];
  readonly trainers_enable_reconcile_strict_credits: boolean;
  readonly email_receipt: boolean;

  readonly charged: number | null;
  /** What is charged when nothing is deducted. */
  readonly chargedCore: number;
  /** The balance doesn't cover the charge, and the business insists. */
  readonly not_enough_credits_strict: boolean;
  readonly use_package: boolean;
  readonly use_membership: boolean;
  /** The client has booked with it, so that it stands fast. */
  readonly booked_package: boolean;
  readonly booked_membership: boolean;

  /** Still charge who didn't come. */
  readonly noCharge: boolean;
  readonly newPayment: boolean;
  /** By what the client has stored. */
  readonly clientpay_enabled: boolean;
  readonly payment_amount: number | null;
  readonly payment_type: string;
  readonly paymentDate: string;
  readonly payment_category_id_from_teplate: string;
}

export interface Reconciliation {
  readonly location_name?: string;
  readonly payment_categories?: Readonly<Record<string, string>> | null;
  readonly disable_make_payment_on_reconcile_form: boolean;
  /** Absent when nobody is booked. */
  readonly clients?: readonly ReconcileClient[];
  readonly attendance: readonly string[];
  /** What all clients together are charged. */
  readonly cost: number;
}

/** The event as it is proposed to be reconciled; `price` is what a place in it costs. */
export function toReconciliation(
  sent: SentReconciliation,
  { price, isCancelled }: { readonly price: number; readonly isCancelled: boolean },
): Reconciliation {
  const isStrict = isTrue(sent.strict_balance_for_trainers);
  const clients = sent.event_clients && Object.values(sent.event_clients as readonly SentPlace[]);
  const category = sent.payment_category_id_from_teplate || Object.keys(sent.payment_categories ?? {})[0];
  const shown = clients?.map((place) => {
    const client = toClient(place, price, isStrict);
    const isFree = isCancelled && !client.is_reconciled && !client.booked_paid && !readDecimal(place.charged);
    const payment_category_id_from_teplate = category ?? '';
    // Nobody owes anything for a cancelled event, unless the trainer says so.
    const begun = isFree
      ? stillCharge({ ...client, chargedCore: price, payment_amount: price }, false)
      : client;
    return { ...begun, payment_category_id_from_teplate };
  });
  return {
    location_name: sent.location_name,
    payment_categories: sent.payment_categories,
    disable_make_payment_on_reconcile_form: isTrue(sent.disable_make_payment_on_reconcile_form),
    clients: shown,
    attendance: (sent.attendance ?? []).filter((value) => !isCancelled || value !== ATTENDED),
    cost: addMoney(...(shown ?? []).map(({ charged }) => charged ?? 0)),
  };
}

function toClient(sent: SentPlace, price: number, isStrict: boolean): ReconcileClient {
  const [sentCharge, client_balance] = [readDecimal(sent.charged), readDecimal(sent.client_balance)];
  const [isBooked, is_reconciled] = [isTrue(sent.is_booked), isTrue(sent.is_reconciled)];
  const booked_paid = isTrue(sent.booked_paid);
  const held = (services: Rows | undefined): readonly object[] =>
    booked_paid ? [] : Object.values(services ?? {});
  const packages = held(sent.packages).map((service) => new ClientPackageModel(service));
  const memberships = held(sent.memberships).map((service) => new ClientMembershipModel(service));
  const named = {
    client_package_id: (!booked_paid && sent.client_package_id) || null,
    client_membership_id: (!booked_paid && sent.membership_owing_id) || null,
  };
  const offers: readonly Payer[] = [
    ...memberships.map(({ id }) => ({ client_package_id: null, client_membership_id: id })),
    ...packages.map(({ id }) => ({ client_package_id: id, client_membership_id: null })),
  ];
  const payer = is_reconciled ? named : proposedPayer(named, offers);
  const use_package = Boolean(payer?.client_package_id);
  const use_membership = Boolean(payer?.client_membership_id);
  const isNamed = Boolean(named.client_package_id || named.client_membership_id);
  // What is deducted already costs nothing now; without the deduction it would.
  const chargedCore = sentCharge || (isNamed && !is_reconciled ? price : 0);
  const isShort = isStrict && !is_reconciled && client_balance < sentCharge;
  return {
    ...sent,
    client_balance: roundMoney(client_balance),
    in_credit: readDecimal(sent.in_credit),
    booked_paid,
    is_reconciled,
    payment_added: readDecimal(sent.payment_added),
    packages,
    memberships,
    trainers_enable_reconcile_strict_credits: isTrue(sent.trainers_enable_reconcile_strict_credits),
    email_receipt: isTrue(sent.email_receipt),

    charged: !is_reconciled && payer ? 0 : sentCharge,
    chargedCore,
    not_enough_credits_strict: isShort,
    client_package_id: payer?.client_package_id ?? null,
    membership_owing_id: payer?.client_membership_id ?? null,
    use_package,
    use_membership,
    booked_package: isBooked && Boolean(named.client_package_id),
    booked_membership: isBooked && Boolean(named.client_membership_id),

    noCharge: true,
    newPayment: false,
    clientpay_enabled: Boolean(sent.clientpay_type),
    payment_amount: isShort ? addMoney(sentCharge, -client_balance) : chargedCore,
    payment_type: sent.clientpay_type || 'cash',
    paymentDate: toDay(now()),
    payment_category_id_from_teplate: '',
  };
}

/** What a client's form begins with. */
export const withAttendance = (client: ReconcileClient, isCancelled: boolean): ReconcileClient => ({
  ...client,
  attendance: isCancelled ? 'missed' : client.checkin_attendance || ATTENDED,
});

export type ServiceKind = 'package' | 'membership';

const isDeducted = ({ use_package, use_membership }: ReconcileClient) => use_package || use_membership;

/** Charges the place: by what the client has booked with, unless something else is deducted, else in money. */
function charge(client: ReconcileClient): ReconcileClient {
  const { booked_package: use_package, booked_membership: use_membership } = client;
  const charged = isDeducted(client) ? client : { ...client, use_package, use_membership };
  return { ...charged, noCharge: true, charged: isDeducted(charged) ? 0 : client.chargedCore };
}

/** Deducts the place from a package or membership, the first one unless one was chosen before, or no longer does. */
export function deduct(client: ReconcileClient, kind: ServiceKind, isOn: boolean): ReconcileClient {
  const changed = {
    ...client,
    use_package: isOn && kind === 'package',
    use_membership: isOn && kind === 'membership',
    newPayment: false,
  };
  const { packages, memberships, client_package_id, membership_owing_id } = client;
  if (!isOn) return charge(changed);
  return charge(
    kind === 'package'
      ? { ...changed, client_package_id: client_package_id || (packages[0]?.id ?? null) }
      : { ...changed, membership_owing_id: membership_owing_id || (memberships[0]?.id ?? null) },
  );
}

export const attend = (client: ReconcileClient, attendance: string): ReconcileClient =>
  charge({ ...client, attendance });

/** Whoever didn't come is charged all the same, or let off. */
export const stillCharge = (client: ReconcileClient, isOn: boolean): ReconcileClient =>
  isOn
    ? charge(client)
    : { ...client, noCharge: false, charged: 0, use_package: false, use_membership: false };

/** Providers take the money today. */
export function payBy(client: ReconcileClient, payment_type: string): ReconcileClient {
  const clientpay_enabled = Boolean(payment_type) && payment_type === client.clientpay_type;
  const paymentDate = clientpay_enabled ? toDay(now()) : client.paymentDate;
  return { ...client, payment_type, clientpay_enabled, paymentDate };
}

export const payByStored = (client: ReconcileClient, isOn: boolean): ReconcileClient =>
  payBy(
    client,
    (isOn
      ? client.clientpay_type
      : paymentTypes(client).find(([type]) => type !== client.clientpay_type)?.[0]) ?? '',
  );

export const byKey = (texts: Readonly<Record<string, string>> | null | undefined): [string, string][] =>
  Object.entries(texts ?? {}).sort(([one], [other]) => (one < other ? -1 : 1));

export const paymentTypes = (client: ReconcileClient) => byKey(client.client_payment_types);

export const isLetOff = ({ attendance, noCharge }: ReconcileClient): boolean =>
  attendance !== ATTENDED && !noCharge;

/** What comes of all that the form says: that and nothing else is sent. */
export function outcomeFor(client: ReconcileClient) {
  const { client_package_id, membership_owing_id, use_package, use_membership } = client;
  const payer =
    use_package && client_package_id
      ? { client_package_id, client_membership_id: null }
      : use_membership && membership_owing_id
        ? { client_package_id: null, client_membership_id: membership_owing_id }
        : null;
  const { attendance, noCharge: isCharged, newPayment: isPaying, charged, booked_paid } = client;
  const amount = charged ?? 0;
  return outcomeOf(
    { attendance: attendance ?? ATTENDED, isCharged, payer, amount, isPaying },
    { booked_paid, charged: amount },
  );
}

export function toRequest(client: ReconcileClient, event_cost: number, reconcile_private_notes = '') {
  const { charged, client_package_id, client_membership_id, isPaid } = outcomeFor(client);
  return {
    cid: client.id,
    eid: client.event_id,
    reconcile_attendance: client.attendance,
    amount: charged,
    event_cost,
    email_receipt: client.email_receipt,
    ...(client_package_id && { client_package_id }),
    ...(client_membership_id && { membership_owing_id: client_membership_id }),
    ...(isLetOff(client) && { nocharge: 1 }),
    ...(isPaid && {
      payment_amount: client.payment_amount,
      payment_date_f: client.paymentDate,
      type: client.payment_type,
      category_id: client.payment_category_id_from_teplate,
      'new-payment': 1,
    }),
    ...(reconcile_private_notes && { reconcile_private_notes }),
  };
}

/** A staff member may not reconcile who has no credit, unless something is deducted or paid. */
export const lacksCredit = (client: ReconcileClient): boolean =>
  client.trainers_enable_reconcile_strict_credits &&
  client.client_balance <= 0 &&
  !isDeducted(client) &&
  !client.newPayment;

/** The line under the client's name; without `price` for whom prices are hidden. */
export function stateOf(
  client: ReconcileClient,
  eventPrice: string,
  price?: (amount: number) => string,
): string {
  if (client.is_reconciled) return 'Reconciled';
  if (client.reconcile_header_text) return client.reconcile_header_text;
  if (client.booked_package) return 'Package';
  if (client.booked_membership) return 'Membership';
  if (client.booked_paid) return price ? eventPrice : '';
  const kinds = [client.packages.length && 'Package', client.memberships.length && 'Membership'];
  return kinds.filter(Boolean).join(' + ') || (price?.(client.charged ?? 0) ?? '');
}

/** What undoing reverses: "Ben Carter (attended) charged $20.00 + payment added $20.00" */
export function settledText(client: ReconcileClient, price?: (amount: number) => string): string {
  const kinds = [client.use_package && 'Package', client.use_membership && 'Membership'].filter(Boolean);
  return [
    client.firstlast,
    `(${client.attendance || client.checkin_attendance || ATTENDED})`,
    price && `charged ${price(client.charged ?? 0)}`,
    price && client.payment_added > 0 && `+ payment added ${price(client.payment_added)}`,
    kinds.length > 0 && !client.booked_paid && `(${kinds.join(' + ')})`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** What a package or membership has left. A membership's own words count the credits that it carries over. */
export function creditOf(held: ClientPackageModel | ClientMembershipModel, isClass: boolean): string {
  const [isUnlimited, left, count] = isClass
    ? [held.classUnlimited, held.count_classes_leave, held.count_classes]
    : [held.sessionUnlimited, held.count_sessions_leave, held.count_sessions];
  if (isUnlimited) return 'unlimited';
  const told = held instanceof ClientMembershipModel && (isClass ? held.classes : held.sessions);
  return told || `${left} left from ${count}`;
}
