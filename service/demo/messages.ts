/*
 * Builds a history of messages between clients and the business and stores it by date. Short rows
 * name a client by first name and a day by its distance from now; line and requestOf turn them
 * into full messages. Everything is gathered in one list before anything is stored, because the
 * rows of the different tables overlap in time.
 */
import { addDays, setHours, startOfDay, subDays, subMinutes } from 'date-fns';
import { SessionRequestStatus as Status } from '../../src/app/messaging/messaging.constants.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { messages } from '../messaging/message-record.ts';
import type { Message } from '../messaging/message-record.ts';
import { activeClients } from './people.ts';

type Channel = Message['type'];
type Line = readonly [daysAgo: number, from: string, channel: Channel, text: string, subject?: string];

/** Messages from clients. */
const RECEIVED: readonly Line[] = [
  [88, 'Noor', 'message', 'Is there parking behind the hall on Saturdays?'],
  [81, 'Kenji', 'message', 'The new warm-up works. No pain on the stairs this week.'],
  [74, 'Walter', 'email', "I'll be away for two weeks. Please keep my Thursday spot.", 'Two weeks away'],
  [66, 'Aaliyah', 'sms', 'Running five minutes late, sorry!'],
  [59, 'Hannah', 'message', "I've read the plan and have two questions for Monday."],
  [52, 'Margaret', 'message', "Could you send me the stretches again? I've lost the sheet."],
  [45, 'Daniel', 'email', 'Samuel has outgrown his shoes. Are flat trainers OK?', 'Shoes'],
  [38, 'Emma', 'message', 'Ten kilometres without a break on Sunday. Thank you!'],
  [31, 'Carlos', 'sms', 'Got it, see you at the park gate.'],
  [24, 'Priya', 'message', 'My shoulder is better. Shall we try the overhead press again?'],
  [17, 'Noor', 'email', 'I paid the invoice by bank transfer this morning.', 'Re: Your invoice'],
  [10, 'Kwame', 'message', 'Can I bring a friend to the class on Friday?'],
  [5, 'Aaliyah', 'sms', 'Thanks, see you at six!'],
];

/** Messages from the business. */
const SENT: readonly Line[] = [
  [
    87,
    'Noor',
    'message',
    '<p>Yes, there are ten spaces by the back door. Come in from the lane.</p>',
    'Parking',
  ],
  [73, 'Walter', 'email', "<p>Enjoy your time off. We'll keep your spot.</p>", 'Re: Two weeks away'],
  [
    51,
    'Margaret',
    'email',
    '<p>Here they are. <b>Hold each one for thirty seconds.</b></p>',
    'Your stretches',
  ],
  [32, 'Carlos', 'sms', 'The 6 PM class meets at the park gate tonight.'],
  [23, 'Priya', 'message', "<p>Let's start with the empty bar and see how it goes.</p>", 'Your shoulder'],
  [9, 'Kwame', 'message', '<p>Of course. The first class is free for friends.</p>', 'Bring a friend'],
  [6, 'Aaliyah', 'sms', 'Your session tomorrow is in Studio 2 this time.'],
  [2, 'Hannah', 'message', '<p>Here is the warm-up we talked about. See you on Monday!</p>', 'Your warm-up'],
];

/** Emails to all clients. */
const NEWS: readonly (readonly [daysAgo: number, subject: string, text: string])[] = [
  [70, 'Autumn timetable', "<p>From next week, there's a 6:15 AM class on Wednesdays.</p>"],
  [
    40,
    'No classes on the public holiday',
    '<p>The hall is closed on Monday. Everything else is as usual.</p>',
  ],
  [12, 'New kettlebells', '<p>From 4 to 32 kg, and <b>all of them</b> are yours to use.</p>'],
];

/**
 * Both day counts start from now but run in opposite directions. A row with 35 and -30 was sent 35
 * days ago and asks for a day 30 days ago, which was five days ahead when it was sent.
 */
type RequestLine = readonly [
  daysAgo: number,
  from: string,
  inDays: number,
  hour: number,
  text: string,
  is: string,
];

/** Session requests from clients. The last ones haven't been answered. */
const REQUESTS: readonly RequestLine[] = [
  [35, 'Rory', -30, 8, 'Sunday at eight?', Status.DECLINED],
  [28, 'Hannah', -24, 9, 'Is that morning free? The earlier the better.', Status.APPROVED],
  [14, 'Charlotte', -10, 12, 'Is noon possible?', Status.APPROVED_BY_CLIENT],
  [7, 'Mei', 3, 12, 'Would noon suit you? I have an hour.', Status.OTHER_TIME_SUGGESTED],
  [3, 'Priya', 2, 7, 'An hour before work, please.', Status.APPROVED],
  [1, 'Alexandrina', 4, 7, 'Seven would suit me, or later in the morning.', Status.SUGGESTED_BY_CLIENT],
];

/** Adds some months of messages, oldest first. */
export function addMessages(context: Context): void {
  const clients = activeClients(context);
  // Finds the first active client with exactly this first name, so renaming a demo client means
  // changing the rows too. An unknown name gives an empty id.
  const clientOf = (name: string) => clients.find(({ first }) => first === name)?.id ?? '';
  // Counts back from 18:00 in steps of 47 minutes, so that rows with different indices don't share
  // a time of day: index 0 is 18:00 and index 2 is 16:26.
  const at = (daysAgo: number, index: number) =>
    timeOf(subMinutes(setHours(startOfDay(subDays(context.now, daysAgo)), 18), index * 47));
  // The index only shifts the time. A row without a subject gets an empty one, and is_read is kept
  // as the literal 1 because a plain number would be too wide for the message type.
  const line = (from: Message['from'], index: number, [daysAgo, name, type, text, subject = '']: Line) => ({
    client_id: clientOf(name),
    from,
    type,
    subject,
    text,
    date: at(daysAgo, index),
    is_read: 1 as const,
  });
  // Skips the first field of the row, since the caller passes the finished date. That lets the
  // last request use a time counted back from now.
  const requestOf = ([, name, inDays, hour, text, status]: RequestLine, date: string): Message => {
    const client_id = clientOf(name);
    // Uses the client's own trainer, or the one of the context if the client has none.
    const trainer_id = context.clients.get(client_id).trainer_id ?? context.trainerId;
    const start = timeOf(setHours(startOfDay(addDays(context.now, inDays)), hour));
    // An empty status counts as waiting, like a time suggested by the client. Only these requests
    // stay unread.
    const isWaiting = !status || status === Status.SUGGESTED_BY_CLIENT;
    return {
      client_id,
      from: 'client',
      type: 'message',
      text,
      date,
      is_read: isWaiting ? 0 : 1,
      subject: 'Session request',
      request: { date: start, duration: 3600, trainer_id, status },
    };
  };
  // For messages of today. With at, they would be dated 18:00, which may still lie ahead when the
  // demo data is made.
  const ago = (minutes: number) => timeOf(subMinutes(context.now, minutes));
  // The remainder of 11 starts the times over at 18:00 with the twelfth row, so the earliest is
  // 10:10, at index 10. Each news email becomes one message per client, for at most the first
  // twelve with an email address, all at 18:00. The message from today is built with line too, but
  // its date and is_read are replaced afterwards.
  const all: Message[] = [
    ...RECEIVED.map((row, index) => line('client', index % 11, row)),
    ...SENT.map((row, index) => line('business', index % 11, row)),
    ...NEWS.flatMap(([daysAgo, subject, text]) =>
      clients
        .filter(({ email }) => email)
        .slice(0, 12)
        .map(({ first }) => line('business', 0, [daysAgo, first, 'email', text, subject])),
    ),
    ...REQUESTS.map((row, index) => requestOf(row, at(row[0], index))),
    {
      ...line('client', 0, [
        0,
        'Daniel',
        'message',
        "Grace would like to join Thursday's class. Is there a spot left?",
      ]),
      date: ago(300),
      is_read: 0,
    },
    requestOf(
      [0, 'Hannah', 2, 9, "Could we do nine o’clock? I'd like to start gently, with my knee first.", ''],
      ago(180),
    ),
  ];
  // Comparing the dates as text gives the order in time because they run from year down to the
  // smaller units. Storing one by one in that order puts the oldest first.
  for (const message of all.sort((a, b) => a.date.localeCompare(b.date))) messages(context).add(message);
}
