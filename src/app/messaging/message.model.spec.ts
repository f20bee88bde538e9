/*
 * Checks which label `MessageModel` derives from its flags, and how it shortens the markup of a
 * message.
 */
import { MessageModel } from './message.model';

it.each([
  [{ is_message: 1, request_id: '' }, 'Message', false],
  [{ is_message: 1, request_id: '7' }, 'Session request', false],
  [{ is_message: 0, message_type: 'sms' }, 'SMS', true],
  [{ is_message: 0, message_type: 'email' }, 'Email', false],
  [{ is_message: 1, message_type: 'sms' }, 'Message', false],
])('%o is called %s', (data, label, isSms) => {
  const message = new MessageModel(data);
  expect([message.label, message.is_sms]).toEqual([label, isSms]);
});

// Each tag turns into one space, hence the spaces around "Hi". The second text has no tags, so all
// 100 characters kept remain.
it('shows the beginning of a message without tags', () => {
  expect(new MessageModel({ body_message: '<p>Hi</p>' }).body).toBe(' Hi ');
  expect(new MessageModel({ body_message: 'W'.repeat(300) }).body).toHaveLength(100);
});
