import { markup } from '@core/records/markup';
import { readDecimal } from '@core/records/numbers';
import { firstOf } from '@core/records/texts';

/** What undoing would reverse for one client. */
interface ReconciledClient {
  readonly firstlast?: string;
  readonly attendance?: string;
  readonly client_package_id?: string | number | null;
  readonly client_membership_id?: string | number | null;
  readonly charged?: number | string;
  readonly payment_amount?: number | string;
  readonly clientpay_type?: string;
}

export interface UnreconcileInfo {
  /** The service's word for the event. */
  readonly event_type?: string;
  readonly reconcile_events_clients?:
    readonly ReconciledClient[] | Readonly<Record<string, ReconciledClient>> | null;
  readonly package_note?: string | null;
  readonly membership_note?: string | null;
  /** Says that prepaid bookings stay paid, unless the event is cancelled or removed as well. */
  readonly kept_note?: string;
  /** Other consequences, as markup: what stays, and what is refunded. */
  readonly notes?: readonly string[];
}

interface ReversedClient {
  readonly name: string;
  readonly info: string;
  /** How the refunded payment was made, if there was one. Only for clients who were rescheduled. */
  readonly refund: string | null;
}

const ORDER = ['attended', 'missed', 'cancelled', 'rescheduled'];
const rank = ({ attendance = '' }: ReconciledClient) => ORDER.indexOf(attendance) + 1 || ORDER.length + 1;

type Price = (amount: number | string | undefined) => string;

/** Sorted by attendance. */
const inOrder = ({ reconcile_events_clients }: UnreconcileInfo): readonly ReconciledClient[] =>
  Object.values(reconcile_events_clients ?? {}).sort(
    (one: ReconciledClient, other: ReconciledClient) => rank(one) - rank(other),
  );

/** `price` is absent if prices are hidden from the user. */
export function reversedClients(info: UnreconcileInfo, price?: Price): readonly ReversedClient[] {
  const paid = (client: ReconciledClient): string => {
    if (client.client_package_id) return '(package)';
    if (client.client_membership_id) return '(membership)';
    return price ? `charged ${price(client.charged)} + payment added ${price(client.payment_amount)}` : '';
  };
  return inOrder(info).map((client) => ({
    name: client.firstlast ?? '',
    info: `(${client.attendance ?? ''}) ${paid(client)}`,
    refund: (client.attendance === 'rescheduled' && client.clientpay_type) || null,
  }));
}

/** Further clients are only counted. */
const MAX_NAMED = 3;

/** The reconciled clients and how they were settled, as markup, or "" if there are none. */
export function settledClients(info: UnreconcileInfo, price?: Price): string {
  const how = (client: ReconciledClient): string => {
    if (client.client_package_id) return ': package';
    if (client.client_membership_id) return ': membership';
    const paid = price && readDecimal(client.payment_amount) ? `, paid ${price(client.payment_amount)}` : '';
    return price ? `: ${price(client.charged)}${paid}` : '';
  };
  const lines = inOrder(info).map((client) => markup`${client.firstlast ?? ''}${how(client)}`);
  return [...firstOf(lines, MAX_NAMED), ...(info.notes ?? [])].join('<br/>');
}
