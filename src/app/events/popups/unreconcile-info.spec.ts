/*
 * Checks how reconciled clients are described, both as rows for the unreconcile popup and as one
 * short markup text. The same four clients run through both functions.
 */
import { reversedClients, settledClients } from './unreconcile-info';

const price = (amount: unknown) => `$${String(amount)}`;

it('lists clients who attended before the others, with what is reversed', () => {
  // Shared by all four, so the differences between their rows come from attendance, package and
  // membership.
  const paid = { charged: 20, payment_amount: 5, clientpay_type: 'card' };
  const reconcile_events_clients = {
    1: { firstlast: 'D', attendance: 'rescheduled', ...paid },
    2: { firstlast: 'A', attendance: 'attended', client_package_id: 3, ...paid },
    3: { firstlast: 'C', attendance: 'cancelled', client_membership_id: 4, ...paid },
    4: { firstlast: 'B', attendance: 'missed', ...paid },
  };
  // The input order D, A, C, B comes out sorted by attendance. A package or membership takes the
  // place of the amounts, and just the rescheduled client gets a refund.
  expect(reversedClients({ reconcile_events_clients }, price)).toEqual([
    { name: 'A', info: '(attended) (package)', refund: null },
    { name: 'B', info: '(missed) charged $20 + payment added $5', refund: null },
    { name: 'C', info: '(cancelled) (membership)', refund: null },
    { name: 'D', info: '(rescheduled) charged $20 + payment added $5', refund: 'card' },
  ]);
  // Three clients are spelled out and the fourth is counted.
  expect(settledClients({ reconcile_events_clients }, price)).toBe(
    'A: package<br/>B: $20, paid $5<br/>C: membership<br/>and 1 more',
  );
  expect(settledClients({})).toBe('');
  // Rescheduled like D, but with nothing paid, so there is nothing to refund.
  const unpaid = { ...reconcile_events_clients[1], payment_amount: 0, clientpay_type: '' };
  expect(reversedClients({ reconcile_events_clients: [unpaid] }, price)[0].refund).toBeNull();
  // Omitting the price function must remove the amounts but keep the attendance.
  const [missed] = reversedClients({ reconcile_events_clients: [reconcile_events_clients[4]] });
  expect(missed.info).toBe('(missed) ');
});
