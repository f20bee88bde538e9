/*
 * Checks which menu entries an event gets, and in what order. The helper runs the isShown
 * condition of each entry against one set of facts and joins the texts that pass, so a missing,
 * extra or misplaced entry changes the string and fails the case.
 */
import { EventModel } from '../event.model';
import { EVENT_ACTIONS, type EventFacts } from './event-actions';

/**
 * The defaults describe a list seen by a user who may edit all events but neither reconcile nor
 * undo it. The facts of a case are spread last, so they replace just what they name.
 */
const offered = (event: object, facts: Partial<EventFacts> = {}) =>
  EVENT_ACTIONS.filter(({ isShown }) =>
    isShown({
      event: new EventModel(event),
      isCalendar: false,
      mayEditAll: true,
      mayReconcile: false,
      mayUnreconcile: false,
      ...facts,
    }),
  )
    .map(({ text }) => text)
    .join(', ');

const OPEN = 'Edit, Cancel, Remove';
/**
 * Being a class as well, this event also covers "Waiting list", which needs an unlocked class and
 * so is absent from the cases that use it.
 */
const locked = { disabled_edition: 1, is_class: 1 };

it.each<[string, object, Partial<EventFacts>, string]>([
  ['a session', {}, {}, `Check-in, Clients, ${OPEN}`],
  ["a session if the user can't edit all events", {}, { mayEditAll: false }, `Check-in, ${OPEN}`],
  ['a class', { is_class: 1, class_max_number: 0 }, {}, `Check-in, Waiting list, Clients, ${OPEN}`],
  ['a class without a limit', { is_class: 1, class_max_number: -1 }, {}, `Check-in, Clients, ${OPEN}`],
  ['a past session', {}, { mayReconcile: true }, `Check-in, Reconcile, Clients, ${OPEN}`],
  ['a cancelled one', { cancelled: 1 }, {}, 'Clients, Edit, Uncancel, Remove'],
  ['a reconciled one in a list', {}, { mayUnreconcile: true }, `Check-in, Clients, ${OPEN}`],
  [
    'a reconciled one in the calendar',
    {},
    { mayUnreconcile: true, isCalendar: true },
    `Check-in, Unreconcile, ${OPEN}`,
  ],
  ['a locked one', locked, { mayReconcile: true }, 'View, Check-in, Clients'],
  [
    'a locked one in the calendar',
    locked,
    { mayReconcile: true, isCalendar: true },
    'View, Check-in, Reconcile, Clients',
  ],
  [
    'one that can only be reconciled',
    { ...locked, reconcile_only_allowed: 1 },
    {},
    'View, Check-in, Reconcile, Clients',
  ],
  [
    'one that can only be reconciled, in the calendar',
    { reconcile_only_allowed: 1 },
    { isCalendar: true },
    `Check-in, Clients, ${OPEN}`,
  ],
])('offers for %s', (_, event, facts, texts) => {
  expect(offered(event, facts)).toBe(texts);
});
