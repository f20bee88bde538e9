/*
 * Checks how selected clients are sorted by email and phone, how the form's notification fields
 * follow from that, and which message a save gives. The three clients below cover email only,
 * phone only and neither, and the tables change one base form or request per case.
 */
import { ClientModel } from '@core/people/client.model';
import { setClock } from '@core/records/clock';
import { EMPTY_FORM, type EventForm } from '../event/event-form';
import { notifiableClients, notifiedText, withNotifiedClients } from './notified-clients';

const clients = [
  new ClientModel({ id: '1', first: 'Ann', email: 'ann@example.com' }),
  new ClientModel({ id: '2', first: 'Ben', phone2: '0400 000 000' }),
  new ClientModel({ id: '3', first: 'Cy' }),
];

it('lists the clients who can be reached by email and SMS', () => {
  expect(notifiableClients(['2', '1'], clients)).toMatchObject({ withoutMail: 'Ben', withoutPhone: 'Ann' });
  const nobody = 'There are selected clients without addresses & mobile phone numbers';
  expect(notifiableClients(['3'], clients).disableNotifyMessage).toBe(nobody);
  const others = ['4', '5'].map(
    (id) => new ClientModel({ id, disabled: true, has_email: Number(id === '4') }),
  );
  // Client 4 has no address here but has_email is 1, so it counts as reachable by email. Client 5
  // is reachable by neither, yet withoutMail stays empty because disabled clients are left out of
  // the names in the warnings.
  const told = notifiableClients(['1', '4', '5'], [...clients, ...others]);
  expect([told.byMail.map(({ id }) => id), told.withoutMail]).toEqual([['1', '4'], '']);
});

it.each<[string, Partial<EventForm>, Partial<EventForm>]>([
  ['a client added while SMS is on gets one', { notify_clients_sms: true }, { texted: { 2: true } }],
  [
    'a client who was unticked stays unticked',
    { notify_clients_sms: true, texted: { 2: false } },
    { texted: { 2: false } },
  ],
  ['nobody gets an SMS while SMS is off', {}, { texted: {} }],
  [
    'notifications are off if nobody can be reached',
    { clientSelected: ['3'], notify_clients: true, notify_clients_sms: true },
    { notify_clients: false, notify_clients_sms: false },
  ],
])('%s', (_, changes, expected) => {
  // The changes are spread last so that a case can replace the selection too. Of clients 1 and 2
  // only 2 has a phone, so only its id can be added to texted.
  const form = { ...EMPTY_FORM, clientSelected: ['1', '2'], ...changes };
  expect(withNotifiedClients(form, clients)).toMatchObject(expected);
});

// Each row gives the request fields to replace, the ids of removed clients, the expected text and
// whether there is a waiting list. In the first row the ids are 1, 2 and 2 again, which makes 2
// clients.
it.each<[string, object, readonly string[], string, hasWaitingList?: boolean]>([
  [
    'each client counts once',
    { notify_clients_ids: ['1', '2'], notify_sms_clients_ids: ['2'] },
    [],
    '2 clients notified.',
  ],
  ['removed clients count too', {}, ['3'], '1 client notified.'],
  ['a removed client was notified, but then added again', {}, ['1'], "Booked clients weren't notified."],
  ['nobody was notified', {}, [], 'Nobody was notified.'],
  [
    'the last client was removed without notice',
    { clients: [], clients_seen: ['1'] },
    [],
    'Nobody was notified.',
  ],
  ['only the waiting list was notified', {}, [], "Booked clients weren't notified.", true],
  ['no text for an event without clients', { clients: [] }, [], ''],
  ['no text for a past event', { date: '2026-07-06' }, [], ''],
])('the message after a save: %s', (_, fields, leaving, expected, hasWaitingList) => {
  // With the clock at noon, the default 18:00 on the same day is still to come, while 2026-07-06
  // is past.
  setClock('2026-07-07 12:00');
  const request = { clients: ['1'], date: '2026-07-07', time: '18:00', ...fields };
  expect(notifiedText(request, leaving, hasWaitingList)).toBe(expected);
  setClock();
});
