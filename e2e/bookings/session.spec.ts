/*
 * Tests booking or requesting a personal session in the browser, from choosing a template, trainer
 * and time to the confirmation and its result. The page is driven as a client, while the owner
 * fixture changes the business on the server and intercepted requests change, delay or lose single
 * replies. Many tests depend on this order: the page loads something, it changes elsewhere, and
 * the next step has to notice. Helpers that hold or patch a request must therefore be set up
 * before the page sends it.
 */
import type { Page, Route } from '@playwright/test';
import { waitForHistory } from '../history.ts';
import { hold } from '../hold.ts';
import { openPage } from '../open-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

// The phone is in another time zone, but the times must stay the business's.
test.use({ timezoneId: 'America/Los_Angeles' });

const booking = (page: Page) => page.locator('app-bookings-session-booking');
const confirmation = (page: Page) => page.locator('app-bookings-session-confirm');
/**
 * The text has to be written as the slot shows it, such as 02:00PM, while the confirmation writes
 * the same time as 2:00 pm.
 */
const time = (page: Page, hour: string) => booking(page).locator('.slot').filter({ hasText: hour });

/** Opens this day next month, which is still free, and waits for it to load. */
async function open(page: Page): Promise<void> {
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  await booking(page).getByRole('button', { name: 'Next' }).click();
  await settle(page);
}

/** Changes what the business allows its clients. */
const withSettings = (page: Page, settings: object) =>
  page.route('**/data/get/client_check_settings/', async (route) => {
    // The real reply is fetched and patched, so settings that a test doesn't name keep their
    // values. The server itself doesn't change, unlike with the owner fixture, and replies the
    // page has already received aren't affected, so this is called before signing in.
    const reply = await route.fetch();
    const json = await reply.json();
    Object.assign(json.result.client_check_settings.mywebsite, settings);
    await route.fulfill({ json });
  });

test('a session at a free hour is booked and charged once', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await page.getByRole('tablist').getByText('Bookings').click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  await booking(page).getByRole('button', { name: 'Next' }).click();
  // Set before the time is chosen: 45 minutes from 2:00 pm end at 2:45 pm, and $60.00 for them
  // equals $80.00 an hour.
  await page.getByLabel('Duration').fill('45');
  await time(page, '02:00PM').click();
  await expect(booking(page)).toContainText('$60.00');
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  await expect(confirmation(page)).toContainText('2:00 pm - 2:45 pm');

  // All choices are kept after a visit to the store.
  await confirmation(page).getByText('Pay with credit card').click();
  await page.getByRole('button', { name: 'Buy from Store' }).click();
  await expect(page).toHaveURL(/stores-booking-menu/);
  await page.goBack();
  await expect(confirmation(page)).toContainText('2:00 pm - 2:45 pm');
  await expect(page.getByRole('radio', { name: 'Pay with credit card' })).toBeChecked();

  // After a purchase there may be more payment options.
  await page.getByRole('button', { name: 'Buy from Store' }).click();
  await expect(page).toHaveURL(/stores-booking-menu/);
  // Listening starts before the page is opened, since a request sent earlier than the wait would
  // be missed. It is awaited afterwards to prove that the payment options are read again.
  const request = page.waitForRequest('**/data/get/get_booking_permissions/');
  await openPage(page, '/booking-session', { bookingType: 'session_booking', isBought: true });
  await request;
  await expect(confirmation(page)).toContainText('2:00 pm - 2:45 pm');
  await expect(page.getByRole('radio', { name: 'Pay with credit card' })).toBeChecked();

  await page.getByRole('button', { name: 'Book session' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('purchase this session for $60.00?');
  // Registered before the click for the same reason: the click sends the request.
  const sent = page.waitForRequest('**/data/set/client_book_session/');
  await page.getByRole('button', { name: 'Yes' }).click();
  // The time is sent on a 24-hour clock and in the business's zone, so 2:00 pm must stay 14:00
  // although the browser runs in Los Angeles. The match is partial, so other fields of the request
  // are ignored.
  expect(JSON.parse((await sent).postData() ?? '')).toMatchObject({
    client_book_session: { session_data: { time: '14:00', duration_mins: 45, cost: null } },
  });
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await expect(time(page, '02:00PM')).toContainText(/Session\s*Booked in/);
  await booking(page).getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/my-booking/);
});

test('a second session at the same time is booked after a question', async ({ page, signIn, owner }) => {
  // Lets a client ask for a time that is already taken, which the second half of this test needs.
  await owner.set('client_area_settings', { client_allow_blocked_requests: 1 });
  await signIn('client@example.com');
  await open(page);
  // Package credits are used here, so no question about a card payment comes between the button
  // and the reply.
  const book = async () => {
    await confirmation(page).getByRole('radio', { name: 'Use Package' }).check();
    await confirmation(page).getByRole('button', { name: 'Book session' }).click();
  };
  await time(page, '02:00PM').click();
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  // The reply is lost, but the session is booked.
  await page.route(
    '**/data/set/client_book_session/',
    async (route) => {
      // Fetching passes the request on to the server, and aborting then hides the answer from the
      // page. As this happens once, the second attempt gets its reply.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await book();
  await expect(page.getByRole('alert')).toBeVisible();
  // The same booking is sent again. It must end in success without a question, although the server
  // already has the session from the first attempt.
  await book();
  await expect(page.getByText('Session has been booked')).toBeVisible();

  const more = time(page, '02:00PM').getByRole('button', { name: 'Book another session' });
  const question = page.getByRole('alertdialog', { name: 'Already booked' });
  // The refusal comes first because it must change nothing: one session is listed before it and
  // still one when the question returns. Accepting then adds the second.
  for (const answer of ['No', 'Yes']) {
    await more.click();
    await book();
    await expect(question).toContainText('2:00 PM');
    // The lost reply hasn't led to two sessions.
    await expect(question).not.toContainText(/2:00 PM.*2:00 PM/);
    await question.getByRole('button', { name: answer, exact: true }).click();
    // Refusing leaves the confirmation open, so the test goes back itself. Accepting closes it
    // without help.
    if (answer === 'No') await confirmation(page).getByRole('button', { name: 'Back' }).click();
    await expect(confirmation(page)).toHaveCount(0);
  }
  await more.click();
  await book();
  // Now the time has to appear twice, for the first session and the one that was accepted in the
  // loop.
  await expect(question).toContainText(/2:00 PM.*2:00 PM/);
});

const openConfirmation = async (page: Page, hour: string): Promise<void> => {
  await time(page, hour).click();
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  // The payment options are awaited so that callers change prices or templates only after this
  // step has loaded.
  await expect(confirmation(page).getByRole('radio', { name: 'Use Package' })).toBeVisible();
};

test('a session is only booked at the price shown to the client', async ({ page, signIn, owner }) => {
  await signIn('client@example.com');
  await open(page);
  const rate = (hourly_session_rate: number) => owner.set('client_area_settings', { hourly_session_rate });
  // Changed after the calendar has loaded but before the confirmation opens, which must show this
  // rate and not an earlier one.
  await rate(95);
  await openConfirmation(page, '02:00PM');
  // The price is checked in the heading and again in the question, so a payment can't be accepted
  // for an amount other than the one shown.
  const pay = async (price: string) => {
    await expect(confirmation(page).locator('.head')).toContainText(price);
    await confirmation(page)
      .getByRole('radio', { name: /credit card/ })
      .check();
    await page.getByRole('button', { name: 'Book session' }).click();
    await page
      .getByRole('alertdialog')
      .filter({ hasText: `purchase this session for ${price}?` })
      .getByRole('button', { name: 'Yes' })
      .click();
  };
  await expect(confirmation(page)).toContainText('$95.00');
  // The page still shows $95.00 when the server moves to $99.00. The first payment below must
  // therefore be turned down with the new price, and the second, at $99.00, goes through.
  await rate(99);
  await pay('$95.00');
  await expect(page.getByText('This session now costs $99.00.')).toBeVisible();
  await pay('$99.00');
  await expect(page.getByText('Session has been booked')).toBeVisible();
});

test('a session template is booked as shown to the client', async ({ page, signIn, owner }) => {
  await owner.set('client_area_settings', { allow_clients_book_only_my_session_templates: 1 });
  const [trainer] = await owner.get('trainers');
  const rooms: { id: string; name: string }[] = await owner.get('eventslocations');
  const offer = { name: 'First look', rate: 40, enable_booking: 1, assigned_trainers: [trainer.id] };
  // Without an id this creates a template, and with one it changes that template. Fields passed in
  // replace those of the offer.
  const save = (fields: object) => owner.set('service_session_template', { ...offer, ...fields });
  await save({ duration_m: 30, location_id: rooms[0]?.id });
  const offers: { id: string; name: string }[] = await owner.get('sessiontemplates');
  // The id is looked up by name so that the template can be changed and removed later, while the
  // client is looking at it.
  const id = offers.find(({ name }) => name === offer.name)?.id;
  const { id: dev } = await owner.set('trainer', { first_name: 'Dev', last_name: 'Rao' });
  // This template belongs to one trainer, who is deactivated next, so nobody is left to give the
  // session and it must not be offered.
  await save({ name: 'Massage', duration_m: 30, assigned_trainers: [dev] });
  await owner.set('deactivate_trainer', { id: dev, is_deactivated: 1 });

  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  const picker = page.locator('app-bookings-session-templates');
  // Waiting for the other template first shows that the list has loaded. Otherwise the count of
  // zero below would pass on an empty page.
  await expect(picker.getByRole('button', { name: offer.name })).toBeVisible();
  await expect(picker.getByRole('button', { name: 'Massage' })).toHaveCount(0);
  await picker.getByRole('button', { name: offer.name }).click();
  await booking(page).getByLabel('Trainer').selectOption({ index: 1 });
  await booking(page).getByRole('button', { name: 'Next' }).click();
  await openConfirmation(page, '10:00AM');
  await confirmation(page).getByRole('radio', { name: 'Use Package' }).check();
  // Length and room change while the confirmation is open. The next press must not book but show
  // the new details: from 10:00 am, 45 minutes end at 10:45 am instead of 10:30 am.
  await save({ id, duration_m: 45, location_id: rooms[1]?.id });
  await page.getByRole('button', { name: 'Book session' }).click();
  await expect(
    page.getByText(`This session now takes 45 minutes and is in ${rooms[1]?.name}.`),
  ).toBeVisible();
  await expect(confirmation(page)).toContainText('10:00 am - 10:45 am');
  await expect(confirmation(page).locator('.head')).toContainText(rooms[1]?.name ?? '');

  // The template disappears after its new details were shown, so the following press has to be
  // refused as well.
  await owner.remove('service_session_template', id ?? '');
  await page.getByRole('button', { name: 'Book session' }).click();
  await expect(confirmation(page)).toContainText('no longer offered');
  await confirmation(page).getByRole('button', { name: 'Back' }).click();
  // Going back leads to the list of templates, not to the times of one that is gone. Seeing
  // another template first makes the zero count meaningful.
  await expect(picker.getByRole('button', { name: 'Personal training, 45 minutes' })).toBeVisible();
  await expect(picker.getByRole('button', { name: offer.name })).toHaveCount(0);
});

test('only times of the chosen trainer can be booked', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await open(page);
  // The real times must have loaded before the replies are replaced, or the first load could use
  // up the held reply.
  await expect(time(page, '06:00AM')).toBeVisible();

  const address = '**/data/get/get_slots_for_booking/';
  // Builds a handler that answers with a single free slot of at most 3600 seconds, which is one
  // hour.
  const offer = (timeslot: string, to_between_label: string) => (route: Route) => {
    const slots = [{ timeslot, to_between_label, max_duration: 3600, is_show: 1 }];
    return route.fulfill({ json: { message: 'slots', result: { slots } } });
  };
  await page.route(address, offer('5:20 AM', '05:20AM'));
  // Playwright tries the newest route first, so the held reply has to be registered after the
  // plain one to catch the first trainer's request.
  const first = await hold(page, address, '', offer('5:10 AM', '05:10AM'));
  const trainer = booking(page).getByLabel('Trainer');
  await trainer.selectOption({ index: 1 });
  await first.isSent;
  // Times of the previous choice must go as soon as another trainer is chosen, even though the new
  // ones are still on their way.
  await expect(time(page, '06:00AM')).toHaveCount(0);
  await trainer.selectOption({ index: 2 });
  await expect(time(page, '05:20AM')).toBeVisible();
  // The first trainer's reply arrives last, after the second trainer's time is on screen. If the
  // page accepted it, 05:10AM would replace 05:20AM.
  await first.release();
  await time(page, '05:20AM').click();
  await expect(time(page, '05:10AM')).toHaveCount(0);

  // A longer session doesn't fit any more.
  await page.getByLabel('Duration').fill('61');
  await page.getByLabel('Duration').blur();
  await expect(time(page, '05:20AM').getByRole('radio')).toBeDisabled();
  // The slot was chosen while it still fitted. The choice must not survive the longer duration, so
  // the page asks for a time again.
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText('Please choose a time slot')).toBeVisible();
  await expect(confirmation(page)).toHaveCount(0);
});

test('a session is requested if the business requires approval', async ({ page, signIn }) => {
  // Replaces the setting in the page's reply before signing in, so the button offers a request
  // from the start.
  await withSettings(page, { allow_clients_book_without_approval: 0 });
  await signIn('client@example.com');
  await open(page);
  await time(page, '11:00AM').click();
  await booking(page).getByRole('button', { name: 'Request session' }).click();
  await page.getByLabel(/comments/).fill('My left knee is sore.');
  // Going back keeps the comment.
  await confirmation(page).getByRole('button', { name: 'Back' }).click();
  await time(page, '11:30AM').click();
  await booking(page).getByRole('button', { name: 'Request session' }).click();
  await expect(page.getByLabel(/comments/)).toHaveValue('My left knee is sore.');
  // Unlike a lost reply, this request never reaches the server, so trying again can't send it
  // twice. The limit of one lets the second attempt through.
  await page.route('**/data/set/client_session_request/', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Send request' }).click();
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(page.getByLabel(/comments/)).toHaveValue('My left knee is sore.');
  await page.getByRole('button', { name: 'Send request' }).click();
  await expect(page.getByText('Your session request has been sent')).toBeVisible();
});

test('a session is requested if the business has just required approval', async ({ page, signIn, owner }) => {
  await signIn('client@example.com');
  await open(page);
  await time(page, '11:00AM').click();
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  await confirmation(page).getByRole('radio', { name: 'Use Package' }).check();
  // Set on the server after the confirmation has loaded, so the page still offers to book. The
  // refusal has to turn that into a request without losing the chosen time.
  await owner.set('client_area_settings', { allow_clients_book_without_approval: 0 });
  await confirmation(page).getByRole('button', { name: 'Book session' }).click();
  await expect(page.getByText('Sessions need to be approved first.')).toBeVisible();
  await page.getByRole('button', { name: 'Send request' }).click();
  await expect(page.getByText('Your session request has been sent')).toBeVisible();
  // The calendar has to follow the new rule too, not just the confirmation.
  await expect(booking(page)).toContainText('This session request will be sent');
});

/** Chooses a template and a time, and opens the last step of the request. */
const requestSession = async (page: Page, name: string): Promise<void> => {
  await page.locator('app-bookings-session-templates').getByRole('button', { name }).click();
  // A trainer is chosen before moving on because the times depend on who gives the session.
  await booking(page).getByLabel('Trainer').selectOption('Sofia Marlowe');
  await booking(page).getByRole('button', { name: 'Next' }).click();
  await time(page, '10:00AM').click();
  await booking(page).getByRole('button', { name: 'Request session' }).click();
};

test('a session request only names the packages that its own service needs', async ({
  page,
  signIn,
  owner,
}) => {
  await owner.set('client_area_settings', {
    allow_clients_book_only_my_session_templates: 1,
    allow_clients_book_without_approval: 0,
  });
  const packages: { id: string; name: string }[] = await owner.get('services_packages');
  const intro = packages.find(({ name }) => name === 'Intro month');
  const restriction = {
    restrict_booking_opts: 'package_membership',
    restrict_booking_package_ids: [intro?.id],
  };
  const offer = { rate: 40, duration_m: 30, enable_booking: 1 };
  // The two templates differ only in their name and this restriction, so a package named for the
  // second one must come from the first.
  await owner.set('service_session_template', { ...offer, name: 'For beginners', ...restriction });
  await owner.set('service_session_template', { ...offer, name: 'For everybody' });
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  await requestSession(page, 'For beginners');
  await expect(confirmation(page)).toContainText('can only be booked with: Intro month');
  await confirmation(page).getByRole('button', { name: 'Back' }).click();
  // Two steps back are needed: from the confirmation to the times, and from there to the
  // templates.
  await booking(page).getByRole('button', { name: 'Back' }).click();
  // Held from here on, so the first session has loaded its restriction normally and the second has
  // to wait for its own.
  const options = await hold(page, '**/data/get/get_booking_permissions/');
  await requestSession(page, 'For everybody');
  await options.isSent;
  // The comment field proves that the confirmation is already open while its options are missing.
  // Only then does the absence of the package name show that nothing was kept from the session
  // before.
  await expect(page.getByLabel(/comments/)).toBeVisible();
  await expect(confirmation(page)).not.toContainText('Intro month');
  await options.release();
  await page.getByRole('button', { name: 'Send request' }).click();
  await expect(page.getByText('Your session request has been sent')).toBeVisible();
});

test('a client who chooses another session while one is loading reads its price', async ({
  page,
  signIn,
  owner,
}) => {
  await owner.set('client_area_settings', {
    allow_clients_book_only_my_session_templates: 1,
    allow_clients_book_without_approval: 0,
  });
  // The prices differ so that the confirmation reveals which session's details it used.
  for (const [name, rate] of Object.entries({ 'Quick check': 40, Massage: 85 }))
    await owner.set('service_session_template', { name, rate, duration_m: 30, enable_booking: 1 });
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  await expect(page.getByRole('button', { name: 'Massage' })).toBeVisible();
  // The hold starts after the templates are on screen, so it delays a request made for the chosen
  // session and not the loading of the list.
  const details = await hold(page, '**/data/get/sessiontemplates/');
  await requestSession(page, 'Quick check');
  await details.isSent;
  await confirmation(page).getByRole('button', { name: 'Back' }).click();
  await booking(page).getByRole('button', { name: 'Back' }).click();
  await requestSession(page, 'Massage');
  // The delayed reply is released after the second choice. The price must be $85.00, not the
  // $40.00 of the session that was left.
  await details.release();
  await expect(confirmation(page)).toContainText('$85.00');
});

test("hidden sessions can't be opened by their address", async ({ page, signIn }) => {
  await withSettings(page, { hide_sessions: 1 });
  // Signs in directly at the address of the sessions, without the tabs that would normally lead
  // there.
  await signIn('client@example.com', '/booking-session');
  await expect(page).toHaveURL(/my-booking/);
  await expect(page.locator('app-bookings-my-booking')).toBeVisible();
});

test('clients who can only book sessions can go back from them', async ({ page, signIn }) => {
  // With the calendar and classes hidden, the Bookings tab opens the sessions directly, so going
  // back has no list of bookings to return to.
  await withSettings(page, { hide_calendar: 1, hide_classes: 1 });
  await signIn('client@example.com', '/tabs/payments');
  await page.locator('app-client-payments').getByRole('link', { name: 'Settings' }).click();
  await page.locator('app-setting-menu').getByRole('button', { name: 'Back' }).click();
  const openSessions = () => page.getByRole('tab', { name: 'Bookings' }).click();
  // Two rounds are made because entries left in the browser's history would add up with repeated
  // visits.
  for (let visits = 0; visits < 2; visits++) {
    await openSessions();
    await booking(page).getByRole('button', { name: 'Back' }).click();
    await expect(page).toHaveURL(/tabs\/dashboard$/);
    // The next visit starts once the history has caught up, so the two navigations can't overlap.
    await waitForHistory(page);
  }
  await openSessions();
  await expect(booking(page)).toBeVisible();
  // After three visits, the browser's own way back must still be dashboard and then payments, with
  // no sessions page left over from the earlier rounds.
  for (const address of [/tabs\/dashboard$/, /tabs\/payments$/]) {
    await page.goBack();
    await expect(page).toHaveURL(address);
  }
});

test('times can be tapped once the calendar above them is shown', async ({ page, signIn }) => {
  await signIn('client@example.com');
  // Holding this reply keeps the calendar from being shown. Times that appeared before it would
  // move down when it arrives, and a tap could hit the wrong one.
  const week = await hold(page, '**/data/get/client_pt_settings/');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  await week.isSent;
  // Everything else gets time to load first, so the zero count isn't just taken too early.
  await settle(page);
  await expect(booking(page).getByRole('radio')).toHaveCount(0);
  await week.release();
  await expect(booking(page).getByRole('radio')).not.toHaveCount(0);
});

test('a session template is chosen first if there are no other sessions', async ({ page, signIn }) => {
  // This test needs the patched setting just for the page, so the server's own setting stays as it
  // was.
  await withSettings(page, { allow_clients_book_only_my_session_templates: 1 });
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  const picker = page.locator('app-bookings-session-templates');
  await picker.getByRole('button', { name: 'Personal training, 45 minutes' }).click();
  // No times are shown until a trainer has been chosen and the client has moved on.
  await expect(booking(page).locator('.slots')).toHaveCount(0);
  await booking(page).getByLabel('Trainer').selectOption('Sofia Marlowe');
  await booking(page).getByRole('button', { name: 'Next' }).click();
  await time(page, '10:00AM').click();
  await booking(page).getByRole('button', { name: 'Confirm' }).click();
  // The length comes from the template: 45 minutes from 10:00 am, without a duration being
  // entered.
  await expect(confirmation(page)).toContainText('10:00 am - 10:45 am');
  await confirmation(page).getByRole('radio', { name: 'Use Package' }).check();
  await page.getByRole('button', { name: 'Book session' }).click();
  await expect(time(page, '10:00AM')).toContainText('Personal training, 45 minutes');
  await booking(page).getByRole('button', { name: 'Back' }).click();
  // The way back passes the templates again before it reaches the bookings.
  await picker.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/my-booking/);
});

test.describe('A client without a card', () => {
  // Applies to the tests of this group and gives them a business that takes payments through
  // Stripe.
  test.use({ business: { payment_gateway: 'stripe' } });

  test('adds one while booking, and then confirms the payment', async ({ page, signIn }) => {
    await signIn('client@example.com');
    await open(page);
    await time(page, '11:00AM').click();
    await booking(page).getByRole('button', { name: 'Confirm' }).click();
    // Matches the start of the label, since there is no stored card yet that it could name.
    await confirmation(page)
      .getByText(/^Pay with/)
      .click();
    await page.getByRole('button', { name: 'Book session' }).click();
    const form = page.locator('app-payment-gateway-stripe-form-component');
    // Leaving the form must neither book the session nor block the next attempt, which opens the
    // form again.
    await form.getByRole('button', { name: 'Back' }).click();
    await expect(form).toHaveCount(0);
    await page.getByRole('button', { name: 'Book session' }).click();
    await form.getByLabel('Card number').fill('4242 4242 4242 4242');
    await form.getByLabel('Expiry date').fill('12 / 39');
    await form.getByLabel('Security code').fill('123');
    await form.getByRole('button', { name: 'Save' }).click();
    // Saving the card doesn't pay by itself. The client still has to accept the charge before the
    // session is booked.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
    await expect(time(page, '11:00AM')).toContainText('Booked in');
  });
});
