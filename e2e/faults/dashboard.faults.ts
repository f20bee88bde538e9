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
  'a highlighted reminder': {
    sends: 'reminder',
    to: LIST,
    form: 'app-dashboard-reminders',
    taps: ['Actions', inMenu('Highlight')],
  },
  'a reminder done with': {
    sends: 'reminder',
    to: LIST,
    form: 'app-dashboard-reminders',
    taps: ['Remove', 'Yes'],
  },
});
