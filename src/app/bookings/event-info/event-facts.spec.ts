/*
 * Checks the texts that clients see about an event: its time span, and the groups of facts whose
 * content depends on settings.
 */
import { EventModel } from '@app/events/event.model';
import { eventFacts, timeSpan } from './event-facts';

/**
 * A class of one hour on a Thursday morning. The duration is in seconds, and a case overrides what
 * it tests.
 */
const event = (fields: object = {}) =>
  new EventModel({ id: '1', date: '2026-03-12 09:00:00', duration: 3600, is_class: 1, ...fields });
const display = { locationName: 'Studio 2', bookedInfo: '', price: '$18.00' };
const ALL = { hidesClassPrices: false, showsSpacesLeft: true };

// An hour from 23:30 ends at 0:30 the next day, so each time needs its own day. An event without
// an id gives no text.
it('shows start and end, with both days if it ends after midnight', () => {
  expect(timeSpan(event())).toBe('9:00 AM - 10:00 AM | 12 March, Thursday');
  expect(timeSpan(event({ date: '2026-03-12 23:30:00' }))).toBe(
    '11:30 PM | 12 March, Thursday - 12:30 AM | 13 March, Friday',
  );
  expect(timeSpan(event({ id: undefined }))).toBe('');
});

// Ninety seconds show as 2 minutes, and exactly one minute uses the singular.
it('shows the start and the duration', () => {
  const [, when] = eventFacts(event({ duration: 90 }), display, ALL);
  expect(when.map(([, value]) => value)).toEqual(['12 Mar, Thu', '9:00 AM', '2 minutes']);
  expect(eventFacts(event({ duration: 60 }), display, ALL)[1][2][1]).toBe('1 minute');
});

// The last row isn't a class, so the hidden class prices don't affect it, and the booked text
// takes the place of the price.
it.each<[object, object, object, string]>([
  [{}, {}, ALL, 'Studio 2, $18.00'],
  [{ event_settings: { class_left_spaces: 3 } }, {}, ALL, 'Studio 2, $18.00, 3'],
  [{ event_settings: { class_left_spaces: 0 } }, {}, ALL, 'Studio 2, $18.00'],
  [{ event_settings: { class_left_spaces: 3 } }, {}, { hidesClassPrices: true }, 'Studio 2'],
  [{}, { locationName: '' }, ALL, '$18.00'],
  [{ is_class: 0 }, { bookedInfo: 'Package' }, { hidesClassPrices: true }, 'Studio 2, Package'],
])('shows the location and price that the settings allow: %j, %j, %j: %s', (fields, shown, rules, facts) => {
  const all = { hidesClassPrices: false, showsSpacesLeft: false, ...rules };
  const [where] = eventFacts(event(fields), { ...display, ...shown }, all);
  expect(where.map(([, value]) => value).join(', ')).toBe(facts);
});
