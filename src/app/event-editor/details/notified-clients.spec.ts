import { ClientModel } from '@core/people/client.model';
import { setClock } from '@core/records/clock';
import { EMPTY_FORM, type EventForm } from '../event/event-form';
import { notifiableClients, toldText, withNotifiedClients } from './notified-clients';

const clients = [
  new ClientModel({ id: '1', first: 'Ann', email: 'ann@example.com' }),
  new ClientModel({ id: '2', first: 'Ben', phone2: '0400 000 000' }),
  new ClientModel({ id: '3', first: 'Cy' }),
];

it('tells who can be reached, and how', () => {
  expect(notifiableClients(['2', '1'], clients)).toMatchObject({ withoutMail: 'Ben', withoutPhone: 'Ann' });
  const nobody = 'There are selected clients without addresses & mobile phone numbers';
  expect(notifiableClients(['3'], clients).disableNotifyMessage).toBe(nobody);
  const others = ['4', '5'].map(
    (id) => new ClientModel({ id, disabled: true, has_email: Number(id === '4') }),
  );
  const told = notifiableClients(['1', '4', '5'], [...clients, ...others]);
  expect([told.byMail.map(({ id }) => id), told.withoutMail]).toEqual([['1', '4'], '']);
});

it.each<[string, Partial<EventForm>, Partial<EventForm>]>([
  ['gets an SMS who joins while they are on', { notify_clients_sms: true }, { texted: { 2: true } }],
  [
    'stays out who was left out',
    { notify_clients_sms: true, texted: { 2: false } },
    { texted: { 2: false } },
  ],
  ['gets none while they are off', {}, { texted: {} }],
  [
    'is told nothing who cannot be reached',
    { clientSelected: ['3'], notify_clients: true, notify_clients_sms: true },
    { notify_clients: false, notify_clients_sms: false },
  ],
])('%s', (_, changes, expected) => {
  const form = { ...EMPTY_FORM, clientSelected: ['1', '2'], ...changes };
  expect(withNotifiedClients(form, clients)).toMatchObject(expected);
});

it.each<[string, object, readonly string[], string]>([
  [
    'each client once',
    { notify_clients_ids: ['1', '2'], notify_sms_clients_ids: ['2'] },
    [],
    '2 clients notified.',
  ],
  ['who was taken off', {}, ['3'], '1 client notified.'],
  ['nobody', {}, [], 'Nobody was notified.'],
  [
    'nobody when its last client has lost their place',
    { clients: [], clients_seen: ['1'] },
    [],
    'Nobody was notified.',
  ],
  ['nothing of an event without clients', { clients: [] }, [], ''],
  ['nothing of a past one', { date: '2026-07-06' }, [], ''],
])('says of a save that it has told %s', (_, fields, leaving, expected) => {
  setClock('2026-07-07 12:00');
  expect(toldText({ clients: ['1'], date: '2026-07-07', time: '18:00', ...fields }, leaving)).toBe(expected);
  setClock();
});
