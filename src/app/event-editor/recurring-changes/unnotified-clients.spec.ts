/*
 * Runs one fixed set of affected clients through unnotifiedClients with different requests, and
 * checks both the grouped names in the text and the ids in the mail list. The cases vary whether
 * the event moves, who is already notified and who is still in the form. A separate test covers a
 * removed client whose name carries a refund.
 */
import { unnotifiedClients } from './unnotified-clients';

// In the text message case Dan is named but not mailed, because clients who keep their days only
// get a text if the others do.
it.each([
  {
    name: 'everybody once if the events move and nobody is notified',
    isMoved: true,
    lines: [
      'Losing a spot: Cleo',
      'Booked for new days: Ben',
      'Booked for this class: Ann, Eve',
      'Booked for future classes only: Dan',
    ],
    mailed: ['1', '2', '3', '4', '5'],
  },
  {
    name: 'only clients with other days if the events stay where they are',
    lines: ['Losing a spot: Cleo', 'Booked for new days: Ben'],
    mailed: ['2', '3'],
  },
  {
    name: 'nobody in the form if the user has chosen whom to notify',
    isMoved: true,
    ticked: ['1', '2'],
    lines: ['Losing a spot: Cleo', 'Booked for future classes only: Dan'],
    mailed: ['1', '2', '3', '4'],
  },
  {
    name: 'nobody who keeps their bookings if only a new client is notified',
    ticked: ['6'],
    lines: ['Losing a spot: Cleo', 'Booked for new days: Ben'],
    mailed: ['6', '2', '3'],
  },
  {
    name: 'a client who is removed from a moved event as losing a spot',
    isMoved: true,
    clients: ['1'],
    lines: [
      'Losing a spot: Cleo, Eve',
      'Booked for new days: Ben',
      'Booked for this class: Ann',
      'Booked for future classes only: Dan',
    ],
    mailed: ['1', '2', '3', '4', '5'],
  },
  {
    name: 'nobody who is sent a text message',
    isMoved: true,
    texted: ['1', '2', '5'],
    lines: ['Losing a spot: Cleo', 'Booked for future classes only: Dan'],
    mailed: ['3'],
  },
])(
  'names $name',
  ({ isMoved = false, ticked = [], texted = [], clients = ['1', '5', '6'], lines, mailed }) => {
    // Ben is in three groups at once, which shows that new days win over losing a spot. Client 6
    // isn't booked, so ticking them doesn't count as notifying the others.
    const names = {
      booked: ['1', '2', '3', '5'],
      here: { 1: 'Ann', 2: 'Ben', 5: 'Eve' },
      losing: { 2: 'Ben', 3: 'Cleo' },
      onNewDays: { 2: 'Ben' },
      later: { 4: 'Dan' },
    };
    const words = { mode: 'class', plural: 'classes' };
    const request = { clients, notify_clients_ids: ticked, notify_sms_clients_ids: texted };
    const found = unnotifiedClients(request, names, { isMoved, ...words });
    // Each line ends with the separator, so the split leaves an empty last item.
    expect(found?.text.replace(/<\/?b>/g, '').split('.<br/>')).toEqual([...lines, '']);
    expect(found?.fields['notify_clients_ids']).toEqual(mailed);
  },
);

it('says what a client gets back who is removed from a moved event', () => {
  const names = { booked: ['1'], here: { 1: 'Ann' }, onNewDays: {}, later: {} };
  // Ann is in two groups under different texts, and the one with the refund has to win.
  const losing = { 1: 'Ann (gets back $20.00)' };
  const event = { isMoved: true, mode: 'class', plural: 'classes' };
  const found = unnotifiedClients({ clients: [] }, { ...names, losing }, event);
  expect(found?.text).toBe('Losing a spot: <b>Ann (gets back $20.00)</b>.<br/>');
});
