/*
 * Playwright specs for messages between a business and its clients: session requests, emails, SMS,
 * unsent drafts, reminder settings, the sent list, the unread count and the search. The page plays
 * one person at a time, while service sessions such as `owner` or a `Visitor` act as the client or
 * a colleague in the meantime. Where timing matters, `hold` delays a request until it is released,
 * and `page.route` replaces or drops an answer. These must be set up before the step that triggers
 * the request. Messages are found in the lists by their text, so a text sent in one step often
 * identifies the row in a later one.
 */
import type { Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { pullDown } from '../app/pull-down.ts';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const inbox = (page: Page) => page.locator('app-messaging');
/**
 * A row is matched by any part of its text, so the texts used within a test have to differ enough
 * to tell messages apart.
 */
const row = (page: Page, text: string) => inbox(page).locator('app-message-item', { hasText: text });
const details = (page: Page) => page.locator('app-message-details');
const newMessage = (page: Page) => page.locator('app-new-message');
/**
 * The form's selector is passed in because the trainer's form and the client's reply form both
 * have a box with this label.
 */
const write = (page: Page, form: string, text: string) =>
  page.locator(form).getByRole('textbox', { name: 'Write message' }).fill(text);
/**
 * Only the beginning of the name is matched, as the link's name may go on with a count, as in
 * "Messages, 3 unread".
 */
const openMessages = (page: Page) => page.getByRole('link', { name: /^Messages/ }).click();

test('a session request moved to another time and approved is in both calendars', async ({
  page,
  signIn,
  owner,
}) => {
  // The clashing classes below are given to the account owner's own trainer, as the clash check
  // for the requested session must find them in that calendar.
  const trainer_id = (await owner.get('user_logined')).account_owner_trainer_id;
  await save(owner, newClass({ date: dayAhead(1), time: '04:00', trainer_id }));
  await signIn('owner@example.com');
  await openMessages(page);
  await row(page, 'Could we do nine').getByRole('button').first().click();
  await expect(details(page)).toContainText('This is a session request message.');
  // A late warning about the requested time doesn't appear once another time is suggested.
  const clashWarning = newMessage(page).getByText('There is already another event booked');
  // The hold has to be in place before "Approve" is chosen, so that the answer about the requested
  // time arrives only after the switch to another time.
  const asked = await hold(page, '**/data/get/check_double/');
  await details(page).getByRole('button', { name: 'Reply' }).click();
  await newMessage(page).getByRole('tab', { name: 'Approve' }).click();
  await write(page, 'app-new-message', 'The hall is taken then.');
  await newMessage(page).getByRole('tab', { name: 'Suggest another time' }).click();
  await asked.release();
  await expect(clashWarning).toHaveCount(0);
  // The date is already filled in, and not with today. When sending is refused next, the time is
  // the only field marked as wrong.
  await expect(newMessage(page).getByLabel('Date')).not.toHaveValue(dayAhead(0));
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(newMessage(page).locator('app-field.wrong')).toContainText('Time');
  // 4:15 am falls into the class that was saved for 4:00. The warning can appear only once the
  // date is tomorrow, too, so yesterday is tried first.
  await newMessage(page).getByLabel('Time').selectOption('4:15 am');
  await newMessage(page).getByLabel('Date').fill(dayAhead(-1));
  await expect(newMessage(page).getByText('This time has passed.')).toBeVisible();
  await newMessage(page).getByLabel('Date').fill(dayAhead(1));
  await expect(clashWarning).toBeVisible();
  // The listener is registered before the time changes. Awaiting this answer means that the
  // missing warning reflects the check of 1:00 pm.
  const isFree = page.waitForResponse('**/data/get/check_double/');
  await newMessage(page).getByLabel('Time').selectOption('1:00 pm');
  await isFree;
  await expect(clashWarning).toHaveCount(0);
  // Somebody books that time before the answer is sent.
  await save(owner, newClass({ date: dayAhead(1), time: '13:00', trainer_id }));
  // The last check said that 1:00 pm was free, so sending has to check again. The warning appears
  // instead of the message being sent.
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(clashWarning).toBeVisible();
  // The next time is taken, too, but the trainer doesn't know yet.
  const late = await hold(page, '**/data/get/check_double/');
  await newMessage(page).getByLabel('Time').selectOption('1:15 pm');
  // "Send" is clicked while the answer about 1:15 pm is held back, so the form must not send on
  // the strength of a check that hasn't finished.
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await settle(page);
  await expect(clashWarning).toBeVisible();
  await late.release();
  // 2:15 pm is the time finally agreed on. It is looked for in the client's message, the event
  // form and both calendars below.
  await newMessage(page).getByLabel('Time').selectOption('2:15 pm');
  // On some days there is a warning about this time. Nothing is sent before the trainer has seen it.
  await settle(page);
  await expect(clashWarning).toHaveCount(0);
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(page.getByText('Message sent successfully!')).toBeVisible();
  await expect(row(page, 'Could we do nine').getByLabel('Other time suggested')).toBeVisible();

  // Loading a blank page ends the running app and its state before somebody else signs in in the
  // same browser page.
  await page.goto('about:blank');
  await signIn('client@example.com');
  await openMessages(page);
  await row(page, 'The hall is taken then.').getByRole('button').first().click();
  await expect(details(page)).toContainText('2:15 PM');
  await details(page).getByRole('button', { name: 'Reply' }).click();
  const answer = page.locator('app-message-reply-to-trainer');
  await answer.getByLabel('Subject').fill('Fine');
  // This text identifies the conversation in the trainer's inbox from here on, where the first
  // request was found by "Could we do nine".
  await write(page, 'app-message-reply-to-trainer', 'Quarter past two it is.');
  await answer.getByRole('button', { name: 'Send', exact: true }).click();
  await expect(page.getByText('Message sent successfully!')).toBeVisible();

  await page.goto('about:blank');
  await signIn('owner@example.com');
  await openMessages(page);
  await row(page, 'Quarter past two it is.').getByRole('button').first().click();
  await details(page).getByRole('button', { name: 'Reply' }).click();
  await write(page, 'app-new-message', 'See you then.');
  // "Approve" isn't preselected, as the client may have written that they can't come.
  await expect(newMessage(page).getByRole('tab', { name: 'Approve', selected: false })).toBeVisible();
  // Writing a text isn't enough: without a chosen answer, sending is refused with a message that
  // names the options.
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(newMessage(page).getByText('Please approve, decline or suggest another time')).toBeVisible();
  await newMessage(page).getByRole('tab', { name: 'Approve' }).click();
  await settle(page);
  // Holding the notification shows that the event form opens without waiting for it, while booking
  // stays disabled for as long as it is pending.
  const loading = await hold(page, '**/data/set/notify_clients/');
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  const event = page.locator('app-event');
  // The session starts at the suggested time rather than the requested one and lasts an hour, so
  // 2:15 pm leads to 3:15 pm.
  await expect(event).toContainText('2:15pm - 3:15pm');
  await expect(event).toContainText('1 client selected');

  // The client has been notified, so leaving without booking asks first, and the session can be booked later.
  await expect(event.getByRole('button', { name: 'Book session' })).toBeDisabled();
  await event.getByRole('button', { name: 'Close' }).click();
  await expect(page.getByText('You have approved this session, but it is not booked yet.')).toBeVisible();
  // The notification finishes while the question is still open. Answering "No" afterwards must
  // still leave the session approved and waiting to be booked.
  await loading.release();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  // The locator is kept because it is used for both states: visible now, and gone once the session
  // has been booked.
  const isToBook = row(page, 'Quarter past two it is.').getByText('Not booked yet');
  await expect(isToBook).toBeVisible();
  await row(page, 'Quarter past two it is.').getByRole('button').first().click();
  // The second way to book starts from the message and must open the event form with the agreed
  // time again.
  await details(page).getByRole('button', { name: 'Book session' }).click();
  await expect(event).toContainText('2:15pm - 3:15pm');
  await event.getByRole('button', { name: 'Book session' }).click();
  await expect(row(page, 'Quarter past two it is.').getByLabel('Request was approved')).toBeVisible();
  await expect(isToBook).toHaveCount(0);
  await row(page, 'Quarter past two it is.').getByRole('button').first().click();
  await expect(details(page)).toContainText('Request was approved.');
  // After booking, the message no longer offers it, so the same request can't be booked from here
  // a second time.
  await expect(details(page).getByRole('button', { name: 'Book session' })).toHaveCount(0);
  await details(page).getByRole('button', { name: 'Back' }).click();
  await inbox(page).getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/tabs\/dashboard/);
  // The anchor keeps "12:15" from matching.
  await expect(page.locator('app-dashboard').getByText(/^2:15/).first()).toBeVisible();

  await page.goto('about:blank');
  await signIn('client@example.com');
  await page.getByRole('tablist').getByText('Bookings').click();
  await expect(page.locator('app-bookings').getByText(/^2:15/).first()).toBeVisible();
});

test('an approved session can be declined until booked, and is only booked once', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  // The client works through the service here, so that the page can stay with the owner for most
  // of the test.
  const client = await new Visitor(service.url).signIn('client@example.com');
  const [{ client_id }, trainers] = [await client.get('user_logined'), await owner.get('trainers')];
  // With a price of their own, the client shows which price applies: the free service must stay at
  // 0.00, while the request without a service costs $42.50.
  await owner.set('client', { cid: client_id, default_session_cost: 42.5 });
  // The first service without a price is used, whether its cost is zero or not set.
  const free = (await client.get('sessiontemplates')).find(({ cost }: { cost: number }) => !cost);
  const asked = { date: dayAhead(2), duration: 60, trainer_id: trainers[0].id };
  // Sends a request as the client and approves it as the owner, without booking it, and returns
  // the message's id. The first entry of the inbox is taken to be the request just made, so calls
  // must run one after the other. Without a service id, no service is chosen.
  const ask = async (time: string, description: string, session_type_id = ''): Promise<string> => {
    await client.set('client_session_request', { request: { ...asked, time, description, session_type_id } });
    const [{ message_id }] = await owner.get('messages_list', { type: 'inbox' });
    const newMessage = { mode: 'pts', subject: 'Yes', text: 'Yes', clients: client_id, request: 'approve' };
    await owner.set('send_email', { ...newMessage, message_answer_id: message_id });
    return message_id;
  };
  // Only the first id is kept, as the owner later books this request from elsewhere. The second
  // request stays unbooked so that it can be declined.
  const session_request_id = await ask('06:00', 'At dawn?', free.id);
  await ask('20:00', 'After dinner?');
  await signIn('owner@example.com');
  await openMessages(page);
  await row(page, 'At dawn?').getByRole('button').first().click();
  await details(page).getByRole('button', { name: 'Book session' }).click();
  const event = page.locator('app-event');
  // An approval made earlier can be booked at once, as no notification is pending here.
  await expect(event.getByRole('button', { name: 'Book session' })).toBeEnabled();
  // The service that the client has chosen is free, although the client has a price of their own.
  await expect(event.getByLabel('Price')).toHaveValue('0.00');
  // A look at the class form doesn't change the requested service or its length.
  for (const name of ['Book Class', 'Book Session']) await event.getByRole('tab', { name }).click();
  await expect(event.getByLabel('Service')).toHaveValue(free.id);
  // The request asked for 60 minutes, but the chosen service sets the length, so the session ends
  // at 6:30.
  await expect(event).toContainText('6:00am - 6:30am');
  // The same request is booked through the service while the form is open. `session_request_id`
  // ties this event to the request, although its cost and length differ from those in the form.
  await owner.set('event', {
    date: dayAhead(2),
    time: '06:00',
    duration_mins: 60,
    cost: 80,
    clients: [client_id],
    trainer_id: asked.trainer_id,
    session_request_id,
  });
  await event.getByRole('button', { name: 'Book session' }).click();
  // The locator matches whichever dialog is open, so it serves the later questions as well.
  const question = page.getByRole('alertdialog');
  await question.getByRole('button', { name: 'Yes' }).click();
  // The form still offered the booking because it was opened before the other one was made. The
  // refusal therefore comes only after the attempt.
  await expect(page.getByText('This session has already been booked.')).toBeVisible();
  // Once the request is known to be booked, closing the form no longer asks about an unbooked
  // session.
  await event.getByRole('button', { name: 'Close' }).click();
  await expect(event).toHaveCount(0);

  await row(page, 'After dinner?').getByRole('button').first().click();
  // No service was chosen for this request, so the client's own price of 42.5 applies.
  await expect(details(page)).toContainText('$42.50');
  await details(page).getByRole('button', { name: 'Remove' }).click();
  await expect(question).toContainText('The session is not booked yet.');
  // "No" keeps the message, which is needed for the next step.
  await question.getByRole('button', { name: 'No', exact: true }).click();
  await details(page).getByRole('button', { name: 'Decline' }).click();
  // The request has already been approved, so the form opened by "Decline" doesn't offer "Approve"
  // again.
  await expect(newMessage(page).getByRole('tab', { name: 'Approve' })).toHaveCount(0);
  await write(page, 'app-new-message', 'I have to leave early that day.');
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(row(page, 'After dinner?').getByLabel('Request was declined')).toBeVisible();

  // Removing the message doesn't withdraw a request that is still open.
  await client.set('client_session_request', { request: { ...asked, time: '07:00', description: 'Early?' } });
  await page.goto('about:blank');
  await signIn('client@example.com');
  await openMessages(page);
  // For the client, their own request is a sent message, so it is removed from that tab. The owner
  // hasn't answered this one.
  await inbox(page).getByRole('tab', { name: 'Sent' }).click();
  await row(page, 'Early?').getByRole('button').first().click();
  await details(page).getByRole('button', { name: 'Remove' }).click();
  await expect(question).toContainText('Your session request will stay open and can still be approved.');
  await question.getByRole('button', { name: 'No', exact: true }).click();
});

test('writing to many clients shows first who has no mobile number', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  await openMessages(page);
  // The same name appears in the request's path and as the key of its result, so both are built
  // from one constant.
  const code = 'get_client_messaging_data';
  const json = { message: code, result: { [code]: { empty_sms_balance: 1 } } };
  // Only the first request gets the made-up answer without credits. The next one reaches the
  // service, which makes the later refresh show a real balance. The route has to be set before the
  // form is opened.
  await page.route(`**/data/get/${code}/`, (route) => route.fulfill({ json }), { times: 1 });
  await inbox(page).getByRole('button', { name: 'New message' }).click();
  const picker = page.locator('app-messaging-clients-selection');
  const all = picker.getByRole('checkbox', { name: 'All active clients' });
  await newMessage(page).getByRole('tab', { name: 'Send SMS text' }).click();
  await expect(newMessage(page).getByText('You have no SMS Text credits available')).toBeVisible();
  // Somebody has bought credits since.
  await pullDown(page);
  // The field for the text replaces the notice about missing credits without the form being opened
  // again.
  await expect(newMessage(page).getByLabel('SMS text message')).toBeVisible();
  await newMessage(page).getByRole('button', { name: 'Send SMS to' }).click();
  await all.check();
  await picker.getByRole('button', { name: 'Done' }).click();
  // Who can't be reached by SMS is shown as soon as the selection is done, before anything is
  // sent.
  await expect(newMessage(page).getByText('No mobile number: Ines Duarte')).toBeVisible();

  await newMessage(page).getByRole('tab', { name: 'Send email' }).click();
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  // The SMS tab's recipients don't stand in for an email: the empty text is reported, and the
  // recipients for email are chosen separately below.
  await expect(newMessage(page).getByText('Please enter Email message')).toBeVisible();
  await newMessage(page).getByRole('button', { name: 'Send email to' }).click();
  // "All" includes a client who has signed up since the list was loaded.
  await owner.set('client', { first: 'Uma', last: 'Later', email: 'uma@example.com', status: 'active' });
  // The box is checked after the new client was added, so the app has to include somebody who
  // wasn't in its loaded list.
  await all.check();
  await settle(page);
  // The search only narrows what is shown. The client has to appear as already checked, without
  // being selected one by one.
  await picker.getByRole('searchbox').fill('Uma');
  await expect(picker.getByLabel('Uma Later')).toBeChecked();
  // Her husband gets her messages.
  await picker.getByRole('searchbox').fill('Grace');
  await expect(picker.getByLabel('Daniel Okafor')).toBeChecked();
  await picker.getByRole('button', { name: 'Done' }).click();
  // Two digits only show that at least ten clients are selected. The exact count is left open.
  await expect(newMessage(page).getByText(/\d\d selected/)).toBeVisible();
  // The subject contains markup on purpose. The heading at the end of the test must show it as
  // plain text, character by character.
  await newMessage(page).getByLabel('Subject').fill('No classes on <img src=x> Friday');
  await write(page, 'app-new-message', 'The hall is closed.');
  await newMessage(page).getByRole('button', { name: 'Send', exact: true }).click();
  await expect(page.getByText('Message sent successfully!')).toBeVisible();
  await inbox(page).getByRole('tab', { name: 'Sent' }).click();
  // More than one row may carry this text, so the first is opened.
  await row(page, 'The hall is closed.').first().getByRole('button').first().click();
  await expect(
    details(page).getByRole('heading', { name: 'No classes on <img src=x> Friday' }),
  ).toBeVisible();
});

test('a client just added by a colleague can be selected', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  await openMessages(page);
  await inbox(page).getByRole('button', { name: 'New message' }).click();
  await newMessage(page).getByText('Select clients...').click();
  await owner.set('client', { first: 'Uma', last: 'Later', email: 'uma@example.com', status: 'active' });
  const selection = page.locator('app-messaging-clients-selection');
  // The next request for the clients fails, and only that one. The search therefore shows "Try
  // again", and the retry reaches the service and finds the new client.
  await page.route('**/data/get/clients/', (route) => route.abort(), { times: 1 });
  await selection.getByRole('searchbox').fill('uma');
  await selection.getByRole('button', { name: 'Try again' }).click();
  await selection.getByLabel('Uma Later').check();
  await selection.getByRole('button', { name: 'Done' }).click();
  // The button now shows the count, and opening the picker again must show the same selection.
  await newMessage(page).getByText('1 selected').click();
  await expect(selection.getByLabel('Uma Later')).toBeChecked();

  // Once she has no email address, she isn't listed, and nobody could deselect her.
  const clients: readonly { readonly id: string; readonly first: string }[] = await owner.get('clients');
  // The client is looked up for her id, and her email address is emptied while she is still
  // selected.
  await owner.set('client', { cid: clients.find(({ first }) => first === 'Uma')?.id, email: '' });
  const all = selection.getByRole('checkbox', { name: 'All active clients' });
  await all.check();
  // Checking and unchecking everybody must also drop the client who is no longer listed. If it
  // didn't, she would stay selected and the button would still show a count.
  await all.uncheck();
  await selection.getByRole('button', { name: 'Done' }).click();
  await expect(newMessage(page).getByText('Select clients...')).toBeVisible();
});

test('an unsent message is restored after the login has expired, but only once', async ({ page, signIn }) => {
  // Here the login's end is reported in the body, while the HTTP status remains 200. The SMS case
  // below uses a plain 401 instead, so both ways of learning about it are covered.
  const ended = { message: 'x', error: 'ended', error_code: 403, result: {} };
  // The next send request is answered in place of the service, so the message never arrives there.
  // The form must be complete when this is called, or no request would be made and the app would
  // not move to the login.
  const sendAfterExpiry = async (form: string, answer: object = { json: ended }) => {
    await page.route('**/data/set/send_*/', (route) => route.fulfill(answer), { times: 1 });
    await page.locator(form).getByRole('button', { name: 'Send', exact: true }).click();
    await expect(page).toHaveURL(/authentication-login/);
  };
  await signIn('owner@example.com');
  const openReply = async () => {
    await openMessages(page);
    await row(page, 'Could we do nine').getByRole('button').first().click();
    await details(page).getByRole('button', { name: 'Reply' }).click();
  };
  const text = newMessage(page).getByRole('textbox', { name: 'Write message' });
  await openReply();
  await text.fill('The hall is taken then.');
  // An answer to the request has to be chosen, as sending would otherwise be refused before
  // reaching the service.
  await newMessage(page).getByRole('tab', { name: 'Decline' }).click();
  await sendAfterExpiry('app-new-message');
  // The login is done in the form that the app has just opened, as a person would do it.
  await signInByForm(page, 'owner@example.com');
  await openReply();
  // This box is checked by its text content, the SMS field further down by its input value, as
  // they are different kinds of elements.
  await expect(text).toHaveText('The hall is taken then.');
  await newMessage(page).getByRole('button', { name: 'Back' }).click();
  // Leaving gives up the restored text. Opening the reply again must then start empty, which is
  // the "only once" of the title.
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await details(page).getByRole('button', { name: 'Reply' }).click();
  await expect(text).toHaveText('');

  await signIn('owner@example.com');
  const openNew = async () => {
    await openMessages(page);
    await inbox(page).getByRole('button', { name: 'New message' }).click();
  };
  await openNew();
  await newMessage(page).getByRole('tab', { name: 'Send SMS text' }).click();
  await newMessage(page).getByRole('button', { name: 'Send SMS to' }).click();
  const picker = page.locator('app-messaging-clients-selection');
  await picker.getByRole('checkbox', { name: 'Ben Carter' }).check();
  await picker.getByRole('button', { name: 'Done' }).click();
  await newMessage(page).getByLabel('SMS text message').fill('Bring your shoes.');
  await sendAfterExpiry('app-new-message', { status: 401 });
  await signInByForm(page, 'owner@example.com');
  await openNew();
  await expect(newMessage(page).getByLabel('SMS text message')).toHaveValue('Bring your shoes.');
  // The recipients are restored along with the text, so the message could be sent without
  // selecting them again.
  await expect(newMessage(page).getByRole('button', { name: 'Send SMS to' })).toContainText('1 selected');

  await signIn('client@example.com');
  // Clients write in a different form with a plain input field, so its draft has to be kept as
  // well.
  const question = page.locator('app-new-message-to-trainer').getByRole('textbox');
  await openNew();
  await question.fill('Is the pool open?');
  await sendAfterExpiry('app-new-message-to-trainer');
  await signInByForm(page, 'client@example.com');
  await openNew();
  await expect(question).toHaveValue('Is the pool open?');

  // The login may also expire while something else loads.
  await signIn('owner@example.com');
  const messaging = page.locator('app-clients-messaging');
  const openClient = async () => {
    await page.getByRole('tablist').getByText('Clients').click();
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.locator('app-clients-list').getByRole('button', { name: 'Ben Carter' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Messaging' }).click();
  };
  await openClient();
  await messaging.getByLabel('Email message').fill('Bring your shoes.');
  // Any one request for data will report the end of the login. Changing the tab triggers it,
  // without an attempt to send the email that has just been written.
  await page.route('**/data/get/**', (route) => route.fulfill({ json: ended }), { times: 1 });
  await messaging.getByRole('tab', { name: 'SMS text' }).click();
  await expect(page).toHaveURL(/authentication-login/);
  await signInByForm(page, 'owner@example.com');
  await openClient();
  // The draft was never sent, yet it is restored for the same client after the new login.
  await expect(messaging.getByLabel('Email message')).toHaveValue('Bring your shoes.');
});

test('leaving after sending an email asks about an SMS that is still unsent', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openMessages(page);
  await row(page, 'Can I bring a friend').getByRole('button').first().click();
  await details(page).getByRole('button', { name: 'Reply' }).click();
  const sms = newMessage(page).getByLabel('SMS text message');
  const send = newMessage(page).getByRole('button', { name: 'Send', exact: true });
  await write(page, 'app-new-message', 'By email');
  await newMessage(page).getByRole('tab', { name: 'Send SMS text' }).click();
  await sms.fill('By SMS');
  // Both texts are now filled in, and the email tab is active, so "Send" sends the email alone.
  await newMessage(page).getByRole('tab', { name: 'Send email' }).click();
  await send.click();
  await expect(page.getByText('Message sent successfully!')).toBeVisible();
  // The form stays open after sending and shows the SMS, because that text would otherwise be lost
  // unnoticed.
  await expect(sms).toHaveValue('By SMS');
  await newMessage(page).getByRole('button', { name: 'Back' }).click();
  // Choosing "Send" in the dialog sends the SMS and completes the leaving, which closes both the
  // form and the message behind it.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Send' }).click();
  await expect(newMessage(page)).toHaveCount(0);
  await expect(details(page)).toHaveCount(0);
});

test('a client can get messages and their own reminder intervals', async ({ page, signIn, service }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('searchbox').fill('Ben Carter');
  await page.locator('app-clients-list').getByRole('button', { name: 'Ben Carter' }).click();
  // Kept as a function because the page is opened a second time after the settings have been
  // saved.
  const openMessaging = () =>
    page.locator('app-clients-setting').getByRole('button', { name: 'Messaging' }).click();
  await openMessaging();
  const messaging = page.locator('app-clients-messaging');
  // Selecting lines with the mouse doesn't pull the page down.
  const email = messaging.getByLabel('Email message');
  await email.fill('One\nTwo\nSix\nTen');
  // `boundingBox` returns null for an element that isn't visible, so the fallback only satisfies
  // the types.
  const { x, y } = (await email.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x, y + 5);
  await page.mouse.down();
  // The drag starts in the first line and ends at the left edge of the fourth. It moves in ten
  // steps, so the page gets a series of moves like those of a real gesture. Deleting the selection
  // removes three lines and leaves "Ten".
  await page.mouse.move(x, y + 80, { steps: 10 });
  await page.mouse.up();
  await page.keyboard.press('Delete');
  await expect(email).toHaveValue('Ten');
  await email.fill('');
  await messaging.getByRole('tab', { name: 'SMS text' }).click();
  // The field cuts the 700 characters down to its limit of 612, which the counter shows as full.
  await messaging.getByLabel('SMS text message').fill('W'.repeat(700));
  await expect(messaging.getByText('612/612')).toBeVisible();
  await messaging.getByRole('tab', { name: 'Notifications' }).click();
  const booking = messaging.getByRole('radiogroup', { name: 'Upcoming booking email reminder' });
  await booking.getByLabel('Use a different email interval').check();
  await booking.getByLabel('Before session/class starts').selectOption('3 hours');
  await pullDown(page);
  // Refreshing loads the settings again but must not overwrite a choice that hasn't been saved.
  // The option labelled "3 hours" has the value "3".
  await expect(booking.getByLabel('Before session/class starts')).toHaveValue('3');
  // A colleague changes another reminder.
  const manager = await new Visitor(service.url).signIn('manager@example.com');
  const ben = (await manager.get('clients')).find(({ first }: { first: string }) => first === 'Ben');
  // This change is made after the page has loaded the settings and before it saves them, so the
  // page still holds the older SMS value.
  await manager.set('client_notification', { cid: ben.id, sms_client_reminder_before_hours: '24' });
  await messaging.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Client reminder settings have been saved successfully')).toBeVisible();
  // Both changes must survive: the page's 3 hours for email and the colleague's 24 for SMS. If
  // saving sent the whole form back, the older SMS value would undo the colleague's change.
  expect(await manager.get('client_notification', { cid: ben.id })).toMatchObject({
    email_client_reminder_before_hours: '3',
    sms_client_reminder_before_hours: '24',
  });
  // The message is still there, unsent.
  await messaging.getByRole('tab', { name: 'SMS text' }).click();
  await expect(messaging.getByText('612/612')).toBeVisible();
  // With nothing left unsent, the next save closes the page, so it is opened again below. After
  // the first save, the unsent SMS kept it open.
  await messaging.getByLabel('SMS text message').fill('');
  await messaging.getByRole('tab', { name: 'Notifications' }).click();
  await messaging.getByRole('button', { name: 'Save' }).click();
  await openMessaging();
  await expect(booking.getByLabel('Before session/class starts')).toHaveValue('3');

  // Leaving asks about each tab separately, and shows it.
  await booking.getByLabel('Before session/class starts').selectOption('6 hours');
  await messaging.getByRole('tab', { name: 'Email' }).click();
  await messaging.getByLabel('Email message').fill('Hello');
  // Two tabs now have something unsaved: the reminder interval and the email text. Going back has
  // to ask about both in turn.
  await messaging.getByRole('button', { name: 'Back' }).click();
  // This gives up the email only. The question about the reminder follows, and its tab is brought
  // to the front so that one can see what it refers to.
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await expect(page.getByText('Would you like to save the changes?')).toBeVisible();
  await expect(messaging.locator('[aria-selected=true]')).toHaveText('Notifications');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(messaging).toHaveCount(0);
  // "Yes" has saved the new interval before closing, which the manager's session confirms from the
  // service.
  expect(await manager.get('client_notification', { cid: ben.id })).toMatchObject({
    email_client_reminder_before_hours: '6',
  });
});

test('a message sent without a reply from the service appears in the sent messages', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openMessages(page);
  await inbox(page).getByRole('tab', { name: 'Sent' }).click();
  // The sent messages are loaded once before the new one exists. The final check therefore needs a
  // fresh list, not the one remembered from here.
  await expect(row(page, 'Here is the warm-up')).toBeVisible();
  const back = (from: string) => page.locator(from).getByRole('button', { name: 'Back' }).click();
  await back('app-messaging');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('button', { name: 'Ben Carter' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Messaging' }).click();
  // `fetch` passes the request on to the service and waits for its answer, and `abort` then hides
  // that answer from the page. The message is sent, but the app sees a failed connection. Aborting
  // alone would mean that nothing was sent.
  await page.route('**/set/send_message_to_client/', async (route) => {
    await route.fetch();
    await route.abort();
  });
  const messaging = page.locator('app-clients-messaging');
  await messaging.getByLabel('Email message').fill('Bring your shoes.');
  await messaging.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await back('app-clients-messaging');
  // The app can't know that the message was sent, so it still holds the text and asks before
  // leaving.
  await page.getByRole('button', { name: 'Discard it' }).click();
  // The pages are closed from the innermost outwards, each one before the next.
  for (const from of ['app-clients-setting', 'app-clients-list']) await back(from);
  await openMessages(page);
  // The "Sent" tab isn't chosen again here, so the app has to return to it and show the message
  // despite the reported failure.
  await expect(row(page, 'Bring your shoes.')).toBeVisible();
});

test('the inbox shows all messages that the unread badge counts', async ({ page, signIn, service }) => {
  // The fake clock must be installed before the app loads, so that the app's timers run on it and
  // can be moved forward without waiting.
  await page.clock.install();
  await signIn('owner@example.com');
  const sign = page.getByRole('link', { name: 'Messages, 3 unread' });
  await expect(sign).toBeVisible();
  // The clock jumps ahead by three minutes, as the value is read as minutes and seconds. The list
  // is opened with the count from before the jump.
  await page.clock.fastForward('03:00');
  await sign.click();
  await expect(row(page, 'Could we do nine')).toBeVisible();
  await inbox(page).getByRole('button', { name: 'Back' }).click();
  const client = await new Visitor(service.url).signIn('client@example.com');
  // The message arrives through the service, so the page learns of it only by asking again.
  await client.set('send_email', { mode: 'clients', text: 'I will be late.' });
  await page.clock.fastForward('03:00');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('link', { name: 'Messages, 4 unread' }).click();
  // The count has risen from 3 to 4, and the list, which had been opened before, must include the
  // message behind the new count.
  await expect(row(page, 'I will be late.')).toBeVisible();
});

test.describe('with thousands of messages', () => {
  test.use({ furtherMessages: 5000 });

  test('the newest appear at once, and a late result never replaces a newer search', async ({
    page,
    signIn,
  }) => {
    await signIn('owner@example.com');
    await openMessages(page);
    // The highest number belongs to the newest message, which must be listed without scrolling or
    // searching.
    await expect(row(page, 'Message 5000')).toBeVisible();
    const search = inbox(page).getByRole('searchbox');
    // The extra text limits the hold to the request with this query, so the later search for
    // another message passes freely.
    const older = await hold(page, '**/data/get/messages_list/', '"query":"message 12"');
    await search.fill('message 12');
    await expect(inbox(page).getByText('Searching message...')).toBeVisible();
    // The first search must really be under way before the text changes. Otherwise it might never
    // be sent, and there would be no late result to test.
    await older.isSent;
    await search.fill('message 4711');
    await expect(row(page, 'Message 4711')).toBeVisible();
    await older.release();
    // The older answer arrives after the newer one has been shown. A single remaining row shows
    // that the list still belongs to the search for 4711.
    await expect(inbox(page).locator('app-message-item')).toHaveCount(1);
  });
});
