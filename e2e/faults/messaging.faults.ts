/*
 * Covers messages sent, answered and removed by the business and by clients, along with a client's
 * preferences and notification settings. Most routes start at the Messages link in INBOX, and the
 * ones about a single client go through CLIENT. The helpers body and choose fill in what the fill
 * table doesn't, and cases use them alone or in sequence.
 */
import type { Locator, Page } from '@playwright/test';
import { withoutSignature } from '../accounts/questions.ts';
import { writes } from './writes.ts';

/**
 * Matches by the start of the name, so text after "Messages" in the link doesn't matter. It is an
 * array so that it can be spread like the other routes.
 */
const INBOX = [(page: Page) => page.getByRole('link', { name: /^Messages/ })];
/**
 * The message is found by part of its text, so these cases depend on messages with such wording
 * being there already. A click fails if the first button can't be found.
 */
const message = (text: string) => (page: Page) =>
  page.locator('app-message-item', { hasText: text }).getByRole('button').first();
/**
 * Also passed directly as a case's also step, where the page argument it is given is ignored.
 */
const body = (form: Locator) => form.getByRole('textbox', { name: 'Write message' }).fill('Hello');
const CLIENT = ['Clients', 'Client Management', /^Ben Carter/, 'Messaging'];

/**
 * Picks Ben Carter as the recipient. The opening button is matched for email and SMS alike, so
 * both cases can share this.
 */
const choose = async (form: Locator, page: Page) => {
  await form.getByRole('button', { name: /^Send (email|SMS) to/ }).click();
  // The picker is looked up on the page and not inside the form, and later lookups are scoped to
  // it.
  const picker = page.locator('app-messaging-clients-selection');
  await picker.getByRole('checkbox', { name: 'Ben Carter' }).check();
  await picker.getByRole('button', { name: 'Done' }).click();
};

writes({
  'an email to clients': {
    sends: 'send_email',
    to: [...INBOX, 'New message'],
    form: 'app-new-message',
    // Two steps are needed here, so they are wrapped in one function. Choosing comes first, and
    // the picker is dismissed with Done before the text is written.
    also: async (form, page) => {
      await choose(form, page);
      await body(form);
    },
    adds: true,
    taps: ['Send'],
  },
  'an SMS to clients': {
    sends: 'send_sms',
    to: [...INBOX, 'New message', 'Send SMS text'],
    form: 'app-new-message',
    fill: { 'SMS text message': 'Hello' },
    also: choose,
    adds: true,
    taps: ['Send'],
  },
  'an approved request': {
    sends: 'send_email',
    to: [...INBOX, message('Could we do nine'), 'Reply'],
    form: 'app-new-message',
    // The reply becomes an approval through the tab, which is chosen before the message is
    // written.
    also: async (form) => {
      await form.getByRole('tab', { name: 'Approve' }).click();
      await body(form);
    },
    adds: true,
    taps: ['Send'],
  },
  'a message to the business': {
    who: 'client@example.com',
    sends: 'send_email',
    to: [...INBOX, 'New message'],
    form: 'app-new-message-to-trainer',
    fill: { 'Enter your message below…': 'Hello' },
    adds: true,
    taps: ['Send'],
  },
  'a removed message': {
    sends: 'pts_message',
    to: [...INBOX, message('Could we do nine')],
    form: 'app-message-details',
    taps: ['Remove', 'Yes'],
  },
  'a message removed by a client': {
    who: 'client@example.com',
    sends: 'clients_message',
    to: [...INBOX, message('Here is the warm-up')],
    form: 'app-message-details',
    taps: ['Remove', 'Yes'],
  },
  'an email to one client': {
    sends: 'send_message_to_client',
    to: CLIENT,
    form: 'app-clients-messaging',
    fill: { 'Email message': 'Hello' },
    adds: true,
    taps: ['Send', 'Yes'],
  },
  'a reply to the business': {
    who: 'client@example.com',
    sends: 'send_email',
    to: [...INBOX, message('Here is the warm-up'), 'Reply'],
    form: 'app-message-reply-to-trainer',
    fill: { Subject: 'Thanks' },
    also: body,
    adds: true,
    taps: ['Send'],
  },
  "a client's message preferences": {
    sends: 'save_communication_preferences',
    open: withoutSignature,
    to: [...CLIENT, 'Preferences'],
    form: 'app-clients-messaging',
    taps: ['Save'],
  },
  "a client's notification settings": {
    sends: 'client_notification',
    to: [...CLIENT, 'Notifications'],
    form: 'app-clients-messaging',
    fill: { 'Use a different email interval for this client': true },
    taps: ['Save'],
  },
});
