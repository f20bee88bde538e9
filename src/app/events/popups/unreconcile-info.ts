import type { Question } from '@core/feedback/alert.service';
import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** What taking a reconciliation back would reverse for one client. */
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
}

interface ReversedClient {
  readonly name: string;
  readonly info: string;
  /** How the payment was made that goes back, if there was one; only for who was rescheduled. */
  readonly refund: string | null;
}

const ORDER = ['attended', 'missed', 'cancelled', 'rescheduled'];
const rank = ({ attendance = '' }: ReconciledClient) => ORDER.indexOf(attendance) + 1 || ORDER.length + 1;

/** The clients in the order of how they came; `price` is absent for whom prices are hidden. */
export function reversedClients(
  { reconcile_events_clients }: UnreconcileInfo,
  price?: (amount: number | string | undefined) => string,
): readonly ReversedClient[] {
  const paid = (client: ReconciledClient): string => {
    if (client.client_package_id) return '(package)';
    if (client.client_membership_id) return '(membership)';
    return price ? `charged ${price(client.charged)} + payment added ${price(client.payment_amount)}` : '';
  };
  return Object.values(reconcile_events_clients ?? {})
    .sort((one: ReconciledClient, other: ReconciledClient) => rank(one) - rank(other))
    .map((client: ReconciledClient) => ({
      name: client.firstlast ?? '',
      info: `(${client.attendance ?? ''}) ${paid(client)}`,
      refund: (client.attendance === 'rescheduled' && client.clientpay_type) || null,
    }));
}

/** So many clients are named. */
const NAMED = 8;

/** Asks before an event goes what becomes of all that was settled with it; nothing when nothing was. */
export function settledQuestion(
  info: UnreconcileInfo,
  price?: (amount: number | string | undefined) => string,
): Question | null {
  const clients = reversedClients(info, price);
  if (!clients.length) return null;
  const lines = clients.map(({ name, info: how }) => markup`<b>${name}</b> ${how}`);
  return {
    header: 'Already reconciled',
    message: [...firstOf(lines, NAMED), '', 'Give back what was charged, paid and deducted?'].join('<br/>'),
    yes: 'Give it back',
    no: 'Leave as it is',
  };
}
