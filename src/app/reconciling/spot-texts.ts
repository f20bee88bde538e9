/*
 * Turns a client's spot, or the credit behind it, into short display texts. `statusText` picks one
 * label by priority, `unreconcileSummary` joins the parts that apply, and `creditsLeft` reads
 * either the class or the session counters. The functions share no state, and amounts appear only
 * if the caller passes a `price` formatter.
 */
import { ClientMembershipModel } from '@app/packages/client-membership.model';
import type { ClientPackageModel } from '@app/packages/client-package.model';
import type { ReconcileClient } from './reconcile-client';
import { ATTENDED } from './settlement';

/** The line below the client's name. Omit `price` for users who can't see prices. */
export function statusText(client: ReconcileClient, price?: (amount: number) => string): string {
  if (client.is_reconciled) return 'Reconciled';
  if (client.reconcile_header_text) return client.reconcile_header_text;
  if (client.booked_package) return 'Package';
  if (client.booked_membership) return 'Membership';
  // Comes before the `use_` checks, so a client who holds both kinds gets the combined label even
  // when just one of those flags is set.
  if (!client.pays_money && client.packages.length && client.memberships.length)
    return 'Package + Membership';
  if (client.use_package) return 'Package';
  if (client.use_membership) return 'Membership';
  return price?.(client.charged ?? 0) ?? '';
}

/** What unreconciling reverses: "Ben Carter (attended) charged $20.00 + payment added $20.00" */
export function unreconcileSummary(client: ReconcileClient, price?: (amount: number) => string): string {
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

/** Credits left in a package or membership. Memberships bring their own text, which includes carried-over credits. */
export function creditsLeft(held: ClientPackageModel | ClientMembershipModel, isClass: boolean): string {
  const [isUnlimited, left, count] = isClass
    ? [held.classUnlimited, held.count_classes_leave, held.count_classes]
    : [held.sessionUnlimited, held.count_sessions_leave, held.count_sessions];
  if (isUnlimited) return 'unlimited';
  // `false` for packages, and possibly empty for memberships. Both cases fall through to the
  // counts, such as "3 left from 10".
  const text = held instanceof ClientMembershipModel && (isClass ? held.classes : held.sessions);
  return text || `${left} left from ${count}`;
}
