/*
 * Runs chooseAndSave from the opened selection to the saved clients. Popups, questions, toasts,
 * the client list and the event requests are mocked, while EventChanges and RemovedClients do
 * their real work. A test sets the event as it is when the choice is saved, which can differ from
 * the one the selection was opened with, and then looks at the resolved ids, the requests and the
 * toasts. The mocks are shared, so they are reset before each test.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { setClock } from '@core/records/clock';
import { EventClientsChoice } from './event-clients-choice.service';
import { EventModel } from './event.model';
import { EventService } from './event.service';

const clients = ['1', '2', '3', '4', '8'].map((id) => new ClientModel({ id, first: `Client ${id}` }));
const eventWith = (ids: readonly string[], fields: object = {}) =>
  new EventModel({
    id: '7',
    date: '2026-03-05 09:00:00',
    event_clients: ids.map((client_id) => ({ client_id })),
    ...fields,
  });

/** The inputs of the selection, or of the popup about removed clients. */
interface Inputs {
  /**
   * Only the selection gets this, which is how the mocked modal tells the two popups apart.
   */
  readonly store?: (chosen: readonly string[]) => Promise<readonly string[] | null>;
  readonly templates?: readonly object[];
}

describe('EventClientsChoice', () => {
  const toasts = { danger: vi.fn(), info: vi.fn() };
  const events = {
    find: vi.fn(),
    getBookedClients: vi.fn(),
    getDoubleEvent: vi.fn(),
    setBookedClients: vi.fn(),
    setClientsEvent: vi.fn(),
  };
  const clientList = { getAll: vi.fn(), refreshStorage: vi.fn() };
  const answerPopup = vi.fn();
  const ask = vi.fn();
  const reply = (result: object) => of({ result: { x: result }, message: 'x' });

  beforeEach(() => {
    // Also drops replies queued for one call that a test didn't use up. Defaults have to be set
    // after this, and a test that needs ask, answerPopup or getDoubleEvent sets their answers
    // itself.
    vi.resetAllMocks();
    // A day before the event made by eventWith. It is still to come, so the toast also says so if
    // nobody was notified.
    setClock('2026-03-04 09:00');
    clientList.getAll.mockResolvedValue(clients);
    events.getBookedClients.mockReturnValue(reply({ 2: { client_id: '2', message: 'Refund $20.00' } }));
    events.setBookedClients.mockReturnValue(reply({ success: true }));
    events.setClientsEvent.mockReturnValue(reply({}));
  });
  afterEach(() => setClock());

  /**
   * Selects these clients for an event whose clients were 1, 2 and 3 when the list was opened. If that isn't saved, selects
   * `again`.
   */
  async function choose(chosen: readonly string[], latest: EventModel, again?: readonly string[]) {
    // What the store reads just before saving. Clients who differ from 1, 2 and 3 have booked or
    // cancelled in the meantime.
    events.find.mockResolvedValue(latest);
    const openModal = async (_: unknown, { store, templates }: Inputs) => {
      if (!store) return answerPopup(templates);
      // The second attempt uses the same store function, as it remembers the clients changed and
      // notified at the first. Null means that an attempt wasn't saved.
      const selectedIds = (await store(chosen)) ?? (again && (await store(again)));
      return selectedIds && { selectedIds, isChanges: true };
    };
    const stand = (provide: unknown, useValue: object) => ({ provide, useValue });
    TestBed.configureTestingModule({
      providers: [
        stand(AlertService, { ask }),
        stand(ClientService, clientList),
        stand(EventService, events),
        stand(ModalService, { openModal }),
        stand(ToastService, toasts),
      ],
    });
    return TestBed.inject(EventClientsChoice).chooseAndSave(
      eventWith(['1', '2', '3']),
      ['1', '2', '3'],
      'Changed',
    );
  }

  it('keeps bookings and cancellations made since the list was opened', async () => {
    // Only client 4 was ticked, so the others follow the latest event: 3 has cancelled and stays
    // out, 8 has booked and stays in. Chosen clients come first, which gives 1, 2, 4, 8.
    expect(await choose(['1', '2', '3', '4'], eventWith(['1', '2', '8']))).toEqual(['1', '2', '4', '8']);
    expect(events.setClientsEvent.mock.calls).toEqual([[['1', '2', '4', '8'], '7', { clashes_seen: 0 }]]);
    expect(toasts.info.mock.calls).toEqual([['Changed<br/>Nobody was notified.']]);
  });

  it('saves nothing if the clients are the same as before', async () => {
    // Only the length is compared, because the ids come back in the order of the choice: 3, 2, 1.
    expect(await choose(['3', '2', '1'], eventWith(['1', '2', '3']))).toHaveLength(3);
    expect(events.setClientsEvent).not.toHaveBeenCalled();
    expect(clientList.refreshStorage).not.toHaveBeenCalled();
  });

  it('loads the clients again if one of those booked has just signed up', async () => {
    // Client 1 is missing from the first list only. The read after the refresh finds everybody.
    clientList.getAll.mockResolvedValueOnce(clients.slice(1));
    await choose(['1', '2', '3'], eventWith(['1', '2', '3']));
    expect(clientList.refreshStorage).toHaveBeenCalledOnce();
  });

  it('asks before adding a client who has another booking at that time', async () => {
    const clashes = { clients: ['2026-03-05 09:00:00'] };
    // Nobody is removed, so clashes aren't looked up beforehand, and the first save goes out with
    // 0. Its reply brings the question. "Yes" sends the save again with the clashes that were
    // seen, which this mock answers with clashes once more, and "no" then ends it.
    events.setClientsEvent.mockReturnValue(reply({ clashes }));
    ask.mockResolvedValueOnce('yes').mockResolvedValueOnce('no');
    expect(await choose(['1', '2', '3', '4'], eventWith(['1', '2', '3']))).toBeUndefined();
    expect(events.setClientsEvent.mock.calls.map(([, , answers]) => answers as object)).toEqual([
      { clashes_seen: 0 },
      { clashes_seen: clashes },
    ]);
  });

  it.each(['no', 'yes'])('asks about busy clients before others are cancelled: %s', async (answer) => {
    const clashes = { clients: ['2026-03-05 09:00:00'] };
    events.getDoubleEvent.mockReturnValue(reply(clashes));
    answerPopup.mockResolvedValue({ confirm: true, refundClientIds: ['2'] });
    ask.mockResolvedValue(answer);
    // Client 2 is removed and 4 is added. Bookings are cancelled before the save, so the question
    // has to come before both: after "no", neither request may be sent.
    await choose(['1', '3', '4'], eventWith(['1', '2', '3'], { duration: 3600, trainer_id: '5' }));
    // The event's date is split at the space, and its 3600 seconds are sent as 60 minutes.
    const event = { eid: '7', trainer_id: '5', date: '2026-03-05', time: '09:00:00', duration_mins: 60 };
    const change = { clients: ['1', '3', '4'], clients_seen: ['1', '2', '3'] };
    expect(events.getDoubleEvent.mock.calls).toEqual([[{ ...event, ...change }]]);
    const isYes = answer === 'yes';
    expect(events.setBookedClients).toHaveBeenCalledTimes(Number(isYes));
    expect(events.setClientsEvent.mock.calls).toEqual(
      isYes ? [[['1', '3', '4'], '7', { clashes_seen: clashes }]] : [],
    );
  });

  it.each<[string, object, isSaved: boolean]>([
    ['a session has no limit', { class_max_number: 1 }, true],
    ['a class can be full', { is_class: 1, class_max_number: 4 }, true],
    ['a class can be unlimited', { is_class: 1, class_max_number: -1 }, true],
    ["a class can't have more clients than spaces", { is_class: 1, class_max_number: 3 }, false],
  ])('%s', async (_, fields, isSaved) => {
    // Four clients are chosen each time. A limit of 4 still lets them in, as only a larger count
    // is refused, and a limit of 3 stops the save with a toast.
    await choose(['1', '2', '3', '4'], eventWith(['1', '2', '3'], fields));
    expect(events.setClientsEvent).toHaveBeenCalledTimes(Number(isSaved));
    const text = `Clients count (4) can't be greater than "Max number" field value (3)`;
    expect(toasts.danger.mock.calls).toEqual(isSaved ? [] : [[text]]);
  });

  it.each<[string, { confirm?: boolean; refundClientIds: string[] }, string | null]>([
    ['refunds and notifies removed clients', { confirm: true, refundClientIds: ['2'] }, '1 client notified.'],
    ['only removes them', { confirm: false, refundClientIds: [] }, 'Nobody was notified.'],
    ['changes nothing if the user goes back', { refundClientIds: [] }, null],
  ])('%s', async (_, answer, text) => {
    // The answer has three states: confirm is true to notify, false to remove without notifying,
    // and absent if the user goes back.
    answerPopup.mockResolvedValue(answer);
    expect(await choose(['1'], eventWith(['1', '2', '3']))).toEqual(text ? ['1'] : undefined);
    // Client 3 hasn't booked online, so there is nothing to ask.
    expect(answerPopup.mock.calls).toMatchObject([[[{ clientId: '2', message: 'Refund $20.00' }]]]);
    const { confirm, refundClientIds } = answer;
    // Only the online booking of client 2 is cancelled here. Client 3 goes with the save that
    // follows, which leaves just client 1.
    expect(events.setBookedClients.mock.calls).toEqual(
      text ? [[['2'], '7', confirm, refundClientIds, true]] : [],
    );
    // Nobody is added, so no clashes are looked up and 0 is sent.
    expect(events.setClientsEvent.mock.calls).toEqual(text ? [[['1'], '7', { clashes_seen: 0 }]] : []);
    expect(toasts.info.mock.lastCall).toEqual(text ? [`Changed<br/>${text}`] : undefined);
  });

  it('books a client again who was removed by an attempt whose reply was lost', async () => {
    answerPopup.mockResolvedValue({ confirm: false, refundClientIds: [] });
    events.setBookedClients.mockImplementationOnce(() => {
      // The cancellation took effect although its reply fails, so the next attempt finds client 2
      // gone.
      events.find.mockResolvedValue(eventWith(['1', '3', '8']));
      return throwError(() => new Error('Offline'));
    });
    const everybody = ['1', '2', '3', '8'];
    // The second choice equals the original selection, so by itself it changes nothing, and client
    // 2 would stay out like in the latest event. The store remembers that 2 was unticked before
    // and therefore follows the choice. Client 8 was never touched and stays.
    expect(await choose(['1', '3'], eventWith(everybody), ['1', '2', '3'])).toEqual(['1', '2', '3', '8']);
  });

  it("cancels nobody if one of the removed clients can't be removed", async () => {
    const latest = eventWith(['1', '2']);
    // Client 2 is reconciled and client 1 isn't. One client who can't be removed stops the whole
    // change, so the booking of client 1 stays too.
    const event_clients = latest.event_clients.map((one) => ({
      ...one,
      is_reconciled: one.client_id === '2',
    }));
    await choose([], new EventModel({ ...latest, event_clients }));
    expect(events.setBookedClients).not.toHaveBeenCalled();
    expect(toasts.danger).toHaveBeenCalledWith(expect.stringContaining('already been reconciled'));
  });

  it.each<[string, 'setClientsEvent' | 'setBookedClients', readonly string[], string]>([
    ['counts notified clients at a second attempt', 'setClientsEvent', ['1', '3'], '1 client notified.'],
    ['counts them even if the reply was lost', 'setBookedClients', ['1', '3'], '1 client notified.'],
    ['can add a client again', 'setClientsEvent', ['1', '2', '3'], "Booked clients weren't notified."],
  ])('%s', async (_, lost, again, text) => {
    answerPopup.mockResolvedValue({ confirm: true, refundClientIds: [] });
    // This failure is used up by the first call. If setBookedClients is the one that fails, the
    // implementation set below runs from its second call on, so client 2 is still booked at the
    // second attempt and is cancelled again, but counted once.
    events[lost].mockReturnValueOnce(throwError(() => new Error('Offline')));
    const latest = eventWith(['1', '2', '3']);
    events.setBookedClients.mockImplementation(() => {
      // After a successful cancellation the event has only clients 1 and 3. Choosing those again
      // matches the event but not the original selection, so the store still saves and can report
      // the notified client.
      events.find.mockResolvedValue(eventWith(['1', '3']));
      return reply({ success: true });
    });
    expect(await choose(['1', '3'], latest, again)).toEqual(again);
    expect(events.setClientsEvent.mock.lastCall?.[0]).toEqual(again);
    // If client 2 is added again, nobody who was notified is gone, so the toast speaks of the
    // booked clients instead.
    expect(toasts.info.mock.lastCall).toEqual([`Changed<br/>${text}`]);
  });
});
