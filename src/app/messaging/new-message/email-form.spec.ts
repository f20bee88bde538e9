/*
 * Checks the quarter-hour list, the validation of the form, the subject of a reply and the request
 * built from the form. The validation and request tests vary one complete form, so a failure
 * points to the changed field. Where the result depends on the current time, the clock is set
 * first.
 */
import { setClock } from '@core/records/clock';
import { MessageModel } from '../message.model';
import { type EmailForm, SUGGESTED_TIMES, replySubject, missingFields, toRequest } from './email-form';

const form: EmailForm = {
  clientIds: ['4'],
  subject: 'Hello',
  body: '<p>Hi</p>',
  request: 'approve',
  date: '2026-03-13',
  time: '',
};
const text = { mode: 'pts', subject: 'Hello', text: '<p>Hi</p>' };

it('offers every quarter of an hour', () => {
  expect(SUGGESTED_TIMES).toHaveLength(96);
  // The index times 15 gives the minutes since midnight: 48 is 720 minutes, so noon, and 95 is
  // 1425, so 11:45 pm.
  expect([0, 3, 4, 48, 95].map((at) => SUGGESTED_TIMES[at])).toEqual([
    '12:00 am',
    '12:45 am',
    '1:00 am',
    '12:00 pm',
    '11:45 pm',
  ]);
});

it('requires a decision about a request, and a time only when suggesting one', () => {
  setClock('2026-03-12T14:05:00');
  // Returns the names of the fields reported as missing, in the order `missingFields` lists them.
  const wrong = (changes: Partial<EmailForm>, isRequest = false) =>
    Object.entries(missingFields({ ...form, ...changes }, isRequest))
      .filter(([, isMissing]) => isMissing)
      .map(([name]) => name);
  expect(wrong({})).toEqual([]);
  expect(wrong({ clientIds: [], subject: ' ', body: '' })).toEqual([
    'sendEmailClientIds',
    'emailSubject',
    'emailBody',
  ]);
  expect([wrong({ request: null }, true), wrong({ request: null })]).toEqual([['decision'], []]);
  expect([wrong({ request: 'suggest' }, true), wrong({ request: 'suggest' })]).toEqual([
    ['suggestedTime'],
    [],
  ]);
  setClock();
});

it('rejects a suggested time in the past', () => {
  setClock('2026-03-13T14:05:00');
  const wrong = (time: string, date = form.date) => {
    const { suggestedDate, suggestedTime } = missingFields({ ...form, request: 'suggest', date, time }, true);
    return [suggestedDate, suggestedTime];
  };
  // At 2:05 pm these are over for today, so the time is wrong but the date isn't.
  for (const time of ['9:00 am', '2:00 pm', '12:00 am']) expect(wrong(time), time).toEqual([false, true]);
  expect(wrong('2:15 pm')).toEqual([false, false]);
  // A past date is reported alone. Otherwise both fields would be marked for one mistake.
  expect(wrong('2:15 pm', '2026-03-12')).toEqual([true, false]);
  setClock();
});

it('replies with the same subject', () => {
  expect(['Classes', 'RE: Classes', undefined].map(replySubject)).toEqual(['Re: Classes', 'RE: Classes', '']);
});

it('sends a new email to all, and a reply with the decision to its sender', () => {
  const answered = new MessageModel({ message_id: '9' });
  expect(toRequest(form)).toEqual({ ...text, clients: ['4'] });
  const answer = { ...text, clients: '4', message_answer_id: '9' };
  // A reply has a single ID for `clients`, where a new email has an array.
  expect(toRequest(form, answered)).toEqual({ ...answer, request: 'approve' });
  expect(toRequest({ ...form, request: 'suggest', time: '1:15 pm' }, answered)).toEqual({
    ...answer,
    request: 'suggest',
    date: '13/03/2026',
    time: '1:15 pm',
  });
});
