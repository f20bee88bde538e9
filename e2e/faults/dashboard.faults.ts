/*
 * Registers four writes to reminders, which share the request named reminder. Adding and changing
 * go through the reminder form, while highlighting and completing act on the list itself and so
 * need nothing filled in.
 */
import { inMenu, writes } from './writes.ts';

const LIST = ['Reminders'];

writes({
  'a new reminder': {
    sends: 'reminder',
    to: [...LIST, 'New reminder'],
    form: 'app-reminder',
    fill: { 'Reminder text': 'Order towels' },
    taps: ['Save'],
    adds: true,
  },
  'a changed reminder': {
    sends: 'reminder',
    to: [...LIST, 'Actions', inMenu('Edit')],
    form: 'app-reminder',
    fill: { 'Reminder text': 'Order towels' },
    elsewhere: { 'Reminder date': '2031-03-03' },
    taps: ['Save'],
  },
  'a highlighted reminder': {
    sends: 'reminder',
    to: LIST,
    form: 'app-dashboard-reminders',
    taps: ['Actions', inMenu('Highlight')],
  },
  'a completed reminder': {
    sends: 'reminder',
    to: LIST,
    form: 'app-dashboard-reminders',
    taps: ['Remove', 'Yes'],
  },
});
