/*
 * Checks how an edited event combines the user's input with newer versions from the service, and
 * how clients and templates set a session's trainer and price. The draft tests open a saved class,
 * change the form as a user would, then pass in another version of the record and compare `form`
 * with `stored`: equal means nothing is unsaved. The other tests call functions that take a form
 * and return the adjusted one, so they need no component.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EditedForm } from '@core/page/edited-form';
import { ClientModel } from '@core/people/client.model';
import { TrainerModel } from '@core/people/trainer.model';
import { SessionTemplateModel } from '@app/catalogue/templates/session-template.model';
import { EventModel } from '@app/events/event.model';
import { chooseClients, withClientPrice } from './event-clients';
import { EventDraft, NO_EVENT } from './event-draft';
import { EMPTY_FORM, type EventForm } from './event-form';
import { useTemplate } from './event-template';

/**
 * EditedForm is created in a field of a component because Angular runs field initializers in an
 * injection context.
 */
@Component({ template: '' })
class Page {
  readonly edited = new EditedForm('booking', { opened: () => NO_EVENT });
}

/**
 * A class with three places, so `description` is its name and stays apart from `big_description`.
 * `changes` is spread last and can replace any of these values.
 */
const event = (clients: readonly string[], changes: object = {}) =>
  new EventModel({
    id: '7',
    date: '2026-06-10 09:00:00',
    is_class: 1,
    class_max_number: 3,
    event_clients: clients.map((client_id) => ({ client_id })),
    ...changes,
  });

/**
 * Each call creates its own component and draft, so the tests share no state. The draft starts as
 * a saved event, since the record has an id; without one, `bookedIds` would be empty.
 */
function opened(clients: readonly string[]) {
  const draft = new EventDraft(TestBed.createComponent(Page).componentInstance.edited);
  draft.open(event(clients));
  return draft;
}

describe('EventDraft', () => {
  it("keeps the user's input when the event loads, and counts only that as changed", () => {
    const draft = opened(['1']);
    expect(draft.form()).toEqual(draft.stored());
    draft.field.description.set('Mine');
    // The second version reaches `stored` in full, but the form takes only the fields that the
    // user hasn't touched: 'New' arrives, 'Mine' stays.
    draft.open(event(['1'], { description: 'Theirs', big_description: 'New' }));
    expect(draft.form()).toMatchObject({ description: 'Mine', big_description: 'New' });
    expect(draft.form()).not.toEqual(draft.stored());
    // Unsaved changes are found by comparing values, not by remembering edits. Typing what is
    // already stored therefore leaves nothing to save.
    draft.field.description.set('Theirs');
    expect(draft.form()).toEqual(draft.stored());
  });

  it("applies changes by others, but keeps the user's own", () => {
    const draft = opened(['1']);
    draft.field.description.set('Mine');
    // `adjust` changes `stored` and `form` alike, so this tick isn't an unsaved change.
    draft.adjust((form) => ({ ...form, texted: { 1: true } }));
    // `sync` passes on only what differs between the two records. `texted` is empty in both, so
    // the tick survives. The new client '2' is left out on purpose, as bookings go through
    // `syncBooked`.
    draft.sync(event(['1', '2'], { date: '2026-06-11 10:30:00', description: 'Theirs' }));
    expect(draft.form()).toMatchObject({
      date: '2026-06-11',
      time: '10:30',
      description: 'Mine',
      clientSelected: ['1'],
      texted: { 1: true },
    });
    expect(draft.bookedIds()).toEqual(['1']);
  });

  it('shows the latest version, and keeps the clients ticked who are to be notified', () => {
    const draft = opened(['1']);
    draft.adjust((form) => ({ ...form, texted: { 1: true } }));
    // Unlike `sync`, `renew` also takes over the clients, which is why '2' is now selected. The
    // form still equals `stored` afterwards.
    draft.renew(event(['1', '2'], { description: 'Theirs' }));
    const latest = { description: 'Theirs', clientSelected: ['1', '2'], texted: { 1: true } };
    expect(draft.form()).toMatchObject(latest);
    expect(draft.form()).toEqual(draft.stored());
  });

  it('names a schedule once, even if two people have changed it', () => {
    const draft = opened([]);
    const weekly = { repeat_type: 'weekly', repeat_on: '2' };
    draft.open(event([], weekly));
    // Sets the weekdays in both of their forms, the list and the text, as they belong to the same
    // schedule.
    draft.form.update((form) => ({ ...form, repeatDays: ['2', '4'], repeat_on: '2,4' }));
    const { conflicts, theirs } = draft.mergeWith(event([], { ...weekly, repeat_on: '2,5' }));
    // Both sides kept 'weekly' and differ only in the days. The schedule's fields are merged as
    // one value, so the conflict appears once, under the first name of the group, instead of
    // separately for `repeatDays` and `repeat_on`.
    expect(conflicts).toEqual([['repeat_type']]);
    expect(theirs).toMatchObject({ repeatDays: ['2', '5'], repeat_on: '2,5' });
  });

  // Clients '1' and '2' are booked at first in each case. `chosen` is the user's selection, `now`
  // the latest bookings and `spots` the latest class size; `clients` and `spaces` are the merged
  // result. In the last case '4' was added here and '5' elsewhere, which makes four clients for
  // three places, so the size grows to 4.
  it.each<[string, chosen: string[], now: string[], spots: number, clients: string[], spaces: number]>([
    ['a client was added elsewhere', ['1', '2'], ['1', '2', '3'], 3, ['1', '2', '3'], 3],
    ['a client was removed elsewhere', ['1', '2', '4'], ['1'], 3, ['1', '4'], 3],
    ['a client removed here stays removed', ['1'], ['1', '2'], 3, ['1'], 3],
    ['the same change was made here', ['1', '3'], ['1', '3'], 3, ['1', '3'], 3],
    ['the class size was increased elsewhere', ['1', '2', '4'], ['1', '2', '5'], 8, ['1', '2', '4', '5'], 8],
    ['the class is too small', ['1', '2', '4'], ['1', '2', '5'], 3, ['1', '2', '4', '5'], 4],
  ])('merges the clients: %s', (_, chosen, now, spots, clients, spaces) => {
    const draft = opened(['1', '2']);
    draft.field.clientSelected.set(chosen);
    draft.syncBooked(now, spots);
    expect(draft.form()).toMatchObject({ clientSelected: clients, class_max_number: spaces });
    // The stored form follows the bookings exactly, while the user's additions and removals exist
    // only in `form`.
    expect(draft.bookedIds()).toEqual(now);
    // Changes made here are still known, e.g. for the later events of a series.
    const changes = (before: readonly string[], after: readonly string[]) =>
      [...before, ...after].filter((id) => !before.includes(id) || !after.includes(id));
    // If both sides swapped '2' for '3', the bookings already equal the selection and a plain
    // comparison would find no change. `clientsSeen` still gives '1' and '2', so removing '2' and
    // adding '3' remain visible as the user's changes.
    expect(changes(draft.clientsSeen(), clients)).toEqual(changes(['1', '2'], chosen));
    // Applying the same bookings again changes nothing.
    draft.syncBooked(now, spots);
    expect(draft.form().clientSelected).toEqual(clients);
  });
});

it('a session with one client gets their default trainer and price', () => {
  const clients = [
    new ClientModel({ id: '1', trainer_id: '5', default_session_cost: 40 }),
    new ClientModel({ id: '2' }),
    new ClientModel({ id: '3', trainer_id: '6' }),
  ];
  const trainers = [new TrainerModel({ id: '5' }), new TrainerModel({ id: '6', is_deactivated: 1 })];
  const form = { ...EMPTY_FORM, trainer_id: '9', cost: 70 };
  // Returns the trainer and price after choosing clients in a form with trainer '9' and price 70.
  // The business's price is 80, so the result shows where a price came from: 40 is the client's,
  // 70 the form's and 80 the default.
  const choose = (
    ids: string[],
    canAssign: boolean,
    change: Partial<EventForm> = {},
    ownerId: string | null = '8',
  ) => {
    const defaults = { canAssign, trainers, ownerId, cost: 80 };
    const { trainer_id, cost } = chooseClients({ ...form, ...change }, ids, clients, defaults);
    return [trainer_id, cost];
  };
  expect(choose(['1'], true)).toEqual(['5', 40]);
  expect(choose(['2'], true)).toEqual(['8', 70]);
  // Trainer '6' is deactivated, so this client is treated like one without a trainer.
  expect(choose(['3'], true)).toEqual(['8', 70]);
  // A receptionist who has chosen a trainer keeps them for clients without one.
  expect(choose(['2'], true, {}, null)).toEqual(['9', 70]);
  // Without the right to assign trainers, the trainer stays, but the client's price still applies.
  expect(choose(['1'], false)).toEqual(['9', 40]);
  // Classes and sessions with several clients keep both values, as no single client decides them.
  expect(choose(['1'], true, { is_class: true })).toEqual(['9', 70]);
  expect(choose(['1', '2'], true)).toEqual(['9', 70]);
  // The previous client's own price doesn't apply to the next one.
  expect(choose(['2'], true, { clientSelected: ['1'], cost: 40 })).toEqual(['8', 80]);
});

it.each<[string, template: object, clientSelected: string[], expected: number]>([
  ["its client's default price if it has none", { id: '5', cost: 0 }, ['1'], 40],
  ['its own price', { id: '5', cost: 90 }, ['1'], 90],
  ['no price without one of its own or of the client', { id: '5', cost: 0 }, ['2'], 0],
  ['no price for several clients', { id: '5', cost: 0 }, ['1', '2'], 0],
  ["the business's price if it is removed", {}, ['2'], 80],
  ["the client's price if it is removed", {}, ['1'], 40],
])('a session template sets %s', (_, values, clientSelected, expected) => {
  const clients = [new ClientModel({ id: '1', default_session_cost: 40 }), new ClientModel({ id: '2' })];
  const template = new SessionTemplateModel(values);
  // The form's price of 70 is expected in none of the cases, so choosing or removing a template
  // must replace it.
  const used = useTemplate({ ...EMPTY_FORM, clientSelected, cost: 70 }, template, {
    clients,
    categories: [],
    locations: [],
    defaultCost: 80,
  });
  expect(used.cost).toBe(expected);
});

it.each<[string, Partial<EventForm>, cost: number]>([
  ["the client's default", {}, 40],
  ['the normal price if the client has no default', { clientSelected: ['2'] }, 70],
  ['the price entered before the clients loaded', { cost: 55 }, 55],
  ["the client's default after a look at the class form", { is_class: true }, 40],
])('a session opened for a client has %s', (_, changes, cost) => {
  const clients = [new ClientModel({ id: '1', default_session_cost: 40 }), new ClientModel({ id: '2' })];
  // The selection belongs to the opened form too, so only the price or the kind of event can
  // differ from it. A price of 55 differs from the opened 70 and is kept as the user's own.
  const opened = { ...EMPTY_FORM, cost: 70, clientSelected: changes.clientSelected ?? ['1'] };
  expect(withClientPrice({ ...opened, ...changes }, opened, clients).cost).toBe(cost);
});
