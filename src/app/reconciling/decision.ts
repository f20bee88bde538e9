import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { addMoney } from '@core/records/money';
import type { ReconcileClient } from './reconcile-client';
import { ATTENDED, outcomeOf } from './settlement';

export type ServiceKind = 'package' | 'membership';

export const CASH = 'cash';

const isDeducted = ({ use_package, use_membership }: ReconcileClient) => use_package || use_membership;

/**
 * Deducts the chosen package or membership, even if the charge was waived since, else the one that the client has booked
 * with, or else charges money.
 */
function charge(client: ReconcileClient): ReconcileClient {
  const { booked_package: use_package, booked_membership: use_membership, waived } = client;
  const charged = isDeducted(client) ? client : { ...client, use_package, use_membership, ...waived };
  return { ...charged, waived: null, isCharged: true, charged: isDeducted(charged) ? 0 : client.chargedCore };
}

/**
 * Replaces the default price too, so that changing the attendance afterwards keeps the typed one. If it is 0, the client
 * doesn't pay either.
 */
export const setPrice = (client: ReconcileClient, price: number): ReconcileClient => ({
  ...client,
  charged: price,
  chargedCore: price,
  newPayment: client.newPayment && price > 0,
});

/** Switches the deduction on or off. Deducts the package or membership chosen earlier, or else the first one. */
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

export const setAttendance = (client: ReconcileClient, attendance: string): ReconcileClient =>
  charge({ ...client, attendance });

/** For clients who didn't attend: charges them anyway, or waives the charge. Then they don't pay either. */
export const setCharged = (client: ReconcileClient, isOn: boolean): ReconcileClient => {
  if (isOn) return charge(client);
  const { use_package, use_membership } = client;
  const free = { charged: 0, use_package: false, use_membership: false, newPayment: false };
  return { ...client, ...free, isCharged: false, waived: { use_package, use_membership } };
};

/** Payments through a provider are always dated today. */
export function payBy(client: ReconcileClient, payment_type: string): ReconcileClient {
  const clientpay_enabled = Boolean(payment_type) && payment_type === client.clientpay_type;
  const paymentDate = clientpay_enabled ? toDay(now()) : client.paymentDate;
  return { ...client, payment_type, clientpay_enabled, paymentDate };
}

/** If this is switched off, the client pays cash, like clients without a stored method. */
export function payWithStoredMethod(client: ReconcileClient, isOn: boolean): ReconcileClient {
  const { clientpay_type, client_payment_types } = client;
  return payBy(client, isOn ? (clientpay_type ?? '') : client_payment_types?.[CASH] ? CASH : '');
}

export const sortedEntries = (
  texts: Readonly<Record<string, string>> | null | undefined,
): [string, string][] => Object.entries(texts ?? {}).sort(([one], [other]) => (one < other ? -1 : 1));

export const paymentTypes = (client: ReconcileClient) => sortedEntries(client.client_payment_types);

export const isChargeWaived = ({ attendance, isCharged }: ReconcileClient): boolean =>
  attendance !== ATTENDED && !isCharged;

/** The charge, plus older debts if the business doesn't allow any, until the trainer enters another amount. */
export const amountPaid = (client: ReconcileClient): number => {
  const { payment_amount, charged, client_balance, not_enough_credits_strict } = client;
  const balance = not_enough_credits_strict ? client_balance : 0;
  return payment_amount ?? Math.max(0, addMoney(charged ?? 0, -balance));
};

/** Resolves the form's switches to what is actually charged, deducted and paid. */
function outcomeFor(client: ReconcileClient) {
  const { client_package_id, membership_owing_id, use_package, use_membership } = client;
  const credit =
    use_package && client_package_id
      ? { client_package_id, client_membership_id: null }
      : use_membership && membership_owing_id
        ? { client_package_id: null, client_membership_id: membership_owing_id }
        : null;
  const { attendance, isCharged, newPayment: isPaying, charged, booked_paid } = client;
  const amount = charged ?? 0;
  return outcomeOf(
    { attendance: attendance ?? ATTENDED, isCharged, credit, amount, isPaying },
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
    ...(isChargeWaived(client) && { nocharge: 1 }),
    ...(isPaid && {
      payment_amount: amountPaid(client),
      payment_date_f: client.paymentDate,
      type: client.payment_type,
      category_id: client.payment_category_id_from_teplate,
      'new-payment': 1,
    }),
    ...(reconcile_private_notes && { reconcile_private_notes }),
  };
}

/** Staff can't reconcile a client without credit unless something is deducted or paid. */
export const lacksCredit = (client: ReconcileClient): boolean =>
  client.trainers_enable_reconcile_strict_credits &&
  client.client_balance <= 0 &&
  !isDeducted(client) &&
  !client.newPayment;
