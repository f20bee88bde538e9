/*
 * Tests in a browser how a client finds, books, pays for and cancels classes, and how waiting
 * lists, filters and calendar views behave. Typically a test saves a class called Dawn Circuit as
 * the owner, opens it as the client and works through the page. Many tests then change the same
 * class through another session, so the page has to cope with details that are out of date.
 * Results are checked on the page and also in the ids that the service lists for the event. Order
 * matters: settings and credits are prepared before the page loads them, while changes meant to
 * surprise it come after it has rendered.
 */
import type { Page, Route } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead as day } from '../days.ts';
import { openPage } from '../open-page.ts';
import { expect, test } from '../test.ts';

/**
 * The given fields come last and can replace the defaults. Tests that keep the description can
 * find the class with rowOf and pick its dates out of a range of events.
 */
const tomorrow = (fields: object = {}) =>
  newClass({ date: day(1), time: '05:00', description: 'Dawn Circuit', ...fields });

/**
 * The name is matched against the whole text of a row, so a status such as 'Booked in' works as
 * well. If several rows match, the first one is used.
 */
const rowOf = (page: Page, list: string, name = 'Dawn Circuit') =>
  page.locator(`${list} app-event-item-component`).filter({ hasText: name }).first();
const booking = (page: Page) => page.locator('app-event-class-booking');
const info = (page: Page) => page.locator('app-event-info');

async function openClass(page: Page, name?: string): Promise<void> {
  // Names match by substring unless exact is set, and the page for bookings also has a tab called
  // My Bookings.
  await page.getByRole('tab', { name: 'Bookings', exact: true }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  await rowOf(page, 'app-bookings-classes', name).getByRole('button').first().click();
}

interface Held {
  readonly id: string;
  readonly name: string;
  readonly count_classes: number;
  readonly count_classes_leave: number;
}

/** Limits the credits of the client's package for classes, which is unlimited. */
async function packageWith(count_classes: number, owner: Visitor, client: Visitor) {
  const left = async () => {
    const { packages } = await client.get('client_get_store_summary');
    // The summary is read again on each call, and packages with a count of 0 are skipped. Once the
    // credits have been changed to 0, that package is no longer found here.
    return (Object.values(packages) as Held[]).find((held) => held.count_classes !== 0);
  };
  // The id and name are kept from the first reading, so change still reaches the same package
  // after its count was set to 0.
  const { id, name: package_name } = (await left()) ?? {};
  const change = (count: number) =>
    owner.set('update_client_package', { id, package_name, count_classes: count, count_sessions: 0 });
  await change(count_classes);
  // The returned left gives only the number of credits that remain, or undefined if no package is
  // found, while the inner one gives the whole package.
  return { change, left: async () => (await left())?.count_classes_leave };
}

test('cancelling a class in time returns the credit', async ({ page, signIn, service }) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  // Cancelling is allowed until 1 hour before the start. The class is tomorrow at 05:00, so the
  // deadline is still ahead.
  const policy = { class_cancellation_policy: 1, class_cancellation_policy_type: 'hours' };
  const { id } = await save(owner, tomorrow({ ...policy, big_description: 'Bring:\na mat' }));
  const credits = await packageWith(5, owner, await visitor.signIn('client@example.com'));
  expect(await credits.left()).toBe(5);

  await signIn('client@example.com', '/tabs/bookings');
  // The new booking is visible, whichever tab was open before.
  await page.getByRole('tab', { name: 'Past' }).click();
  await openClass(page);
  // The cancellation deadline is visible before paying, even on a small phone.
  await page.setViewportSize({ width: 360, height: 640 });
  // A ratio of 1 means that the whole line has to be in view, not just its upper edge.
  await expect(booking(page).getByText('You can cancel until')).toBeInViewport({ ratio: 1 });
  const usePackage = booking(page).getByRole('radio', { name: 'Use Package' });
  // The lower window pushes the payment options out of view. Confirming without a choice must then
  // scroll to them instead of booking.
  await page.setViewportSize({ width: 360, height: 440 });
  await expect(usePackage).not.toBeInViewport();
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(usePackage).toBeInViewport();
  await usePackage.check();
  // The second click arrives while the first booking may still be under way. The single id and the
  // drop from 5 credits to 4 below show that only one booking was made.
  await page.getByRole('button', { name: 'Confirm booking' }).dblclick();
  await expect(page.getByText('Class booked')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-my-booking')).toContainText('Booked in');
  // The range can contain other events, so the class is picked by its id. If it is missing, seen
  // is undefined and the length check fails.
  const [seen] = (await between(owner, day(1), day(2))).filter((event) => event.id === id);
  expect(seen && idsIn(seen)).toHaveLength(1);
  expect(await credits.left()).toBe(4);

  await rowOf(page, 'app-bookings-my-booking').getByRole('button').first().click();
  await expect(info(page)).toContainText('Booked using package credits');
  // The inner text contains line breaks only where they are displayed, so this fails if the page
  // runs both lines of the description together.
  await expect(info(page)).toContainText(/Bring:\na mat/, { useInnerText: true });
  await expect(info(page)).toContainText('You can cancel until');
  await info(page).getByRole('button', { name: 'Cancel this booking' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Class booking has been cancelled')).toBeVisible();
  // Another booking has to be visible first. Without it, the next check would also pass on a list
  // that is still empty while loading.
  await expect(rowOf(page, 'app-bookings-my-booking', 'Booked in')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-my-booking')).toHaveCount(0);
  expect(await credits.left()).toBe(5);
});

test('a credit that has just been used is no longer offered', async ({ page, signIn, service }) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const { id } = await save(owner, tomorrow());
  const credits = await packageWith(1, owner, await visitor.signIn('client@example.com'));
  await signIn('client@example.com');
  await openClass(page);
  const way = booking(page).getByRole('radio', { name: 'Use Package' });
  await way.check();
  // The credit disappears after the page has offered it and the client has chosen it, so only the
  // service can notice on confirmation.
  await credits.change(0);
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page.getByText('The last credit has just been used.')).toBeVisible();
  await expect(way).toHaveCount(0);
  // The client isn't booked in some other way, such as by card, without being asked.
  expect(idsIn(await read(owner, id))).toEqual([]);
});

test('a booking that can no longer be cancelled says why', async ({ page, signIn, service }) => {
  const visitor = new Visitor(service.url);
  // The class is tomorrow, so a deadline of 2 days before the start has already passed when the
  // booking is made.
  const policy = { class_cancellation_policy: 2, class_cancellation_policy_type: 'days' };
  const { id } = await save(await visitor.signIn('owner@example.com'), tomorrow(policy));
  // Booking through the service skips the steps on the page, as only the finished booking is
  // tested here.
  await (
    await visitor.signIn('client@example.com')
  ).set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await rowOf(page, 'app-bookings-my-booking').getByRole('button').first().click();
  await expect(info(page).getByRole('button', { name: 'Cancel this booking' })).toBeDisabled();
  await expect(info(page)).toContainText(
    "Sorry, you can't cancel this class due to the 2 day(s) cancellation policy",
  );
});

test('a booking shows changes made on another phone when it is opened', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  // This is the same client on a second device. Its changes aren't announced to the open page,
  // which has to find them when a booking is opened.
  const other = await new Visitor(service.url).signIn('client@example.com');
  const event = await save(owner, tomorrow());
  await other.set('client_do_class_booking', { event_id: event.id, mode: 'pay_with_card' });
  await signIn('client@example.com', '/tabs/bookings');
  const row = rowOf(page, 'app-bookings-my-booking');
  const open = () => row.getByRole('button').first().click();
  const back = () => info(page).getByRole('button', { name: 'Back' }).click();
  await expect(row).toBeVisible();
  // The event is read again because the client was booked after it was saved. The first copy
  // doesn't include that booking.
  await save(owner, unchangedEvent(await read(owner, event.id), { time: '06:15' }));
  await open();
  // The class keeps its length of 45 minutes, so the end moves along with the start: 5:00 to 5:45
  // becomes 6:15 to 7:00.
  await expect(info(page)).toContainText('6:15 AM - 7:00 AM');
  await back();
  // Opening the booking must also correct its row in the list, not just the details.
  await expect(row).toContainText('6:15');
  await owner.set('event_cancel', { event_id: event.id });
  await open();
  await expect(info(page)).toContainText('Canceled');
  await expect(info(page)).not.toContainText('Booked in');
  await back();
  // The class is restored while the list is showing, so its row may still say that it is canceled.
  // Opening it has to bring the booking back.
  await owner.set('event_cancel', { event_id: event.id, uncancel: 1 });

  await open();
  await expect(info(page)).toContainText('Booked in');
  // The details are open when the booking ends elsewhere. The button must then explain this, close
  // the details and remove the row.
  await other.set('client_cancel_class_booking', { event_id: event.id });
  await info(page).getByRole('button', { name: 'Cancel this booking' }).click();
  await expect(page.getByText('You no longer have this booking')).toBeVisible();
  await expect(info(page)).toHaveCount(0);
  await expect(row).toHaveCount(0);
});

test('cancelling a session that was already cancelled returns to the list', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const other = await new Visitor(service.url).signIn('client@example.com');
  // A session is given its clients when it is saved, so the client's id is needed in advance.
  const { client_id } = await other.get('user_logined');
  // Late enough that it can still be cancelled.
  const event = await save(owner, tomorrow({ date: day(7), is_class: false, clients: [client_id] }));
  await signIn('client@example.com', '/tabs/bookings');
  // The pattern is tied to the start of the row, so that a time such as 15:00 doesn't match.
  const row = page
    .locator('app-bookings-my-booking app-event-item-component')
    .filter({ hasText: /^\s*5:00/ });
  await row.getByRole('button').first().click();
  await info(page).getByRole('button', { name: 'Cancel this booking' }).click();
  const popup = page.locator('app-event-session-booked-cancel-component');
  await expect(popup).toContainText('Cancel Booking');
  // The popup is already open at this point, so its button asks for something that has been done.
  // Both the popup and the details behind it have to close.
  await other.set('client_cancel_booked_session', { event_id: event.id });
  await popup.getByRole('button', { name: 'Cancel Session' }).click();
  await expect(page.getByText('This session has already been cancelled')).toBeVisible();
  await expect(popup).toHaveCount(0);
  await expect(info(page)).toHaveCount(0);
});

test('a class shows the spots left when it is opened', async ({ page, signIn, owner }) => {
  const [other]: { id: string }[] = await owner.get('clients');
  const { id } = await save(owner, tomorrow({ class_max_number: 3 }));
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  const row = rowOf(page, 'app-bookings-classes');
  await expect(row).toContainText('3 spaces left');
  // One of the 3 spots is taken after the list was loaded. The row was read with 3, and the opened
  // page has to show 2.
  await owner.set('clients_event', { event_id: id, client_ids: [other?.id] });
  await row.getByRole('button').first().click();
  await expect(booking(page)).toContainText(/Spaces left\s*2/);
});

test('a class that has just filled up offers its waiting list', async ({ page, signIn, owner }) => {
  const clients: { id: string; last: string; status: string }[] = await owner.get('clients');
  // Only an active client is picked to fill the class.
  const [other] = clients.filter(({ status }) => status === 'active');
  const { id } = await save(owner, tomorrow({ class_max_number: 1 }));
  await signIn('client@example.com');
  await openClass(page);
  await booking(page)
    .getByRole('radio', { name: /credit card/ })
    .check();
  // The only spot goes after the client has chosen the card. The booking must be refused by the
  // service, as the page still believes there is room.
  await owner.set('clients_event', { event_id: id, client_ids: [other?.id] });
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Sorry, this class is already booked out')).toBeVisible();
  // The list holds just the other client, so the refused booking left no trace in the class.
  expect(idsIn(await read(owner, id))).toEqual([other?.id]);

  await page.getByRole('button', { name: 'Join waiting list' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('You have been added to the waiting list')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-classes')).toContainText('Leave Waiting');

  // Clients can leave even if the class can no longer be booked.
  await owner.set('client_area_settings', { restrict_booking_before_hours: 999 });
  // The new setting is loaded with the page. It closes bookings 999 hours ahead, about 41 days,
  // and the class is tomorrow.
  await page.reload();
  // For a client on the waiting list, the button in the row asks about leaving directly, without
  // opening the class first.
  await rowOf(page, 'app-bookings-classes').getByRole('button').first().click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('You have been removed from the waiting list')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-classes')).not.toContainText('Leave Waiting');
  // Other clients aren't named.
  await expect(page.locator('body')).not.toContainText(other?.last ?? '');
});

test("a client who has moved up can't leave the waiting list any more", async ({ page, signIn, owner }) => {
  const clients: { id: string; email: string }[] = await owner.get('clients');
  const booked = clients.filter(({ email }) => email === 'client@example.com').map(({ id }) => id);
  // The client already has a spot according to the service, which contradicts the details passed
  // to the page below.
  const event = await save(owner, tomorrow({ clients: booked }));
  await signIn('client@example.com');
  // These are details from before the client moved up: still on the waiting list. The other parts
  // are left empty because this test doesn't pay for anything.
  const bookingInfo = {
    class_details: { waiting_list_joined: 1 },
    way_payment: {},
    payment: {},
    memberships: {},
  };
  // The page is opened with the outdated details directly, since going through the list would load
  // the current ones.
  await openPage(page, '/event-class-booking', { event, eventDisplay: {}, bookingInfo });
  const leave = page.getByRole('button', { name: 'Leave waiting list' });
  await leave.click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('You now have a spot in this class.')).toBeVisible();
  await expect(leave).toHaveCount(0);
});

test('clients can leave a waiting list even if classes are hidden', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const clients: { id: string; status: string }[] = await owner.get('clients');
  const others = clients.filter(({ status }) => status === 'active').slice(0, 1);
  // One other client fills the only spot from the start, so there is a waiting list to join.
  const { id } = await save(owner, tomorrow({ class_max_number: 1, clients: others.map((one) => one.id) }));
  const client = await new Visitor(service.url).signIn('client@example.com');
  // The client has to join before the next line, which hides the classes and turns off booking.
  await client.set('client_join_waiting_list', { event_id: id });
  await owner.set('client_area_settings', { hide_classes: 1, enable_class_booking: 0 });

  await signIn('client@example.com', '/tabs/bookings');
  // With the classes hidden, the list of the client's own bookings is where the entry can still be
  // found and left.
  const row = rowOf(page, 'app-bookings-my-booking');
  await expect(row).toContainText('Leave Waiting');
  await row.getByRole('button').first().click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('You have been removed from the waiting list')).toBeVisible();
  await expect(row).toHaveCount(0);
  // The row could vanish from the page alone, so the number waiting is checked at the service too.
  expect((await read(owner, id)).in_waiting_list_count).toBe(0);
});

test('a class that was moved can be booked after seeing the new time', async ({ page, signIn, owner }) => {
  const event = await save(owner, tomorrow());
  await signIn('client@example.com');
  await openClass(page);
  // The payment option is chosen before the class is moved, so the new time is the only thing that
  // can stop the confirmation.
  await booking(page).getByRole('radio', { name: 'Use Membership' }).check();
  await expect(booking(page)).toContainText('5:00 AM - 5:45 AM');
  await save(owner, unchangedEvent(event, { time: '06:15' }));
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  // Only the time was changed, so the message has to end after it and must not mention a room.
  await expect(page.getByText(/^This class has been moved to .*, 6:15 AM\.$/)).toBeVisible();
  await expect(booking(page)).toContainText('6:15 AM - 7:00 AM');
  // The first confirmation was for the old time, so it must not have booked anything.
  expect(idsIn(await read(owner, event.id))).toEqual([]);

  // The page opens with the latest details, even if the list is outdated.
  await booking(page).getByRole('button', { name: 'Back' }).click();
  const rooms: { id: string; name: string }[] = await owner.get('eventslocations');
  const room = rooms.find(({ name }) => name === 'Studio 1');
  // The class moves again, in time and in room, while the list still has earlier details. The
  // saved copy can be used as a base because nobody has booked since.
  await save(owner, unchangedEvent(event, { time: '04:30', location_id: room?.id }));
  await rowOf(page, 'app-bookings-classes').getByRole('button').first().click();
  await expect(booking(page)).toContainText('4:30 AM - 5:15 AM');
  await expect(booking(page)).toContainText('Studio 1');
  // The page was opened anew, so the payment option has to be chosen again before confirming.
  await booking(page).getByRole('radio', { name: 'Use Membership' }).check();
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page.getByText('Class booked')).toBeVisible();
  expect(idsIn(await read(owner, event.id))).toHaveLength(1);
});

test('a class shows a location that was added after the app was opened', async ({ page, signIn, owner }) => {
  const [known]: { id: string; name: string }[] = await owner.get('eventslocations');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  const client = clients.find(({ email }) => email === 'client@example.com');
  const event = await save(owner, tomorrow({ location_id: known?.id }));
  const moveTo = async (name: string, changes = {}) => {
    // The service returns the id of the new location in success, and the class is moved there at
    // once.
    const { success: location_id } = await owner.set('event_location', { name });
    await save(owner, unchangedEvent(event, { location_id, ...changes }));
  };
  await signIn('client@example.com', '/tabs/bookings/classes');
  const row = rowOf(page, 'app-bookings-classes');
  await expect(row).toContainText(known?.name ?? '');
  // The app has loaded its locations by now and doesn't know this one. It has to fetch the name
  // instead of showing the old one or none.
  await moveTo('Riverside');
  await row.getByRole('button').first().click();
  await expect(booking(page)).toContainText('Riverside');
  // The row in the list must take over the new name as well, without a reload.
  await page.goBack();
  await expect(row).toContainText('Riverside');

  // The saved copy has no clients, so the client is added here for the class to appear among the
  // bookings. The next move has to repeat this for the same reason.
  await moveTo('Harbour', { clients: [client?.id] });
  await page.goto('/tabs/bookings');
  const booked = rowOf(page, 'app-bookings-my-booking');
  await expect(booked).toContainText('Harbour');
  await moveTo('Lighthouse', { clients: [client?.id] });
  await booked.getByRole('button').first().click();
  await expect(info(page)).toContainText('Lighthouse');
});

test('the payment option and the list are kept after visiting the store', async ({
  page,
  signIn,
  service,
}) => {
  await save(await new Visitor(service.url).signIn('owner@example.com'), tomorrow());
  await signIn('client@example.com');
  await openClass(page);
  await booking(page)
    .getByRole('radio', { name: /credit card/ })
    .check();
  await booking(page).getByRole('button', { name: 'Buy from Store' }).click();
  // The store has to be open before going back, or the step back would leave the booking page
  // instead.
  await expect(page).toHaveURL(/stores-booking-menu/);
  await page.goBack();
  await expect(booking(page).getByRole('radio', { name: /credit card/ })).toBeChecked();
  await booking(page).getByRole('button', { name: 'Back' }).click();
  // The visit to the store must not remain in the way: Back leads to the list of classes.
  await expect(page).toHaveURL(/tabs\/bookings\/classes/);
});

test.describe('at a business without a payment provider', () => {
  test.use({ business: { payment_gateway: null } });

  test('a class is paid with PayPal', async ({ page, signIn, owner }) => {
    // PayPal is set up before the client signs in, so the page can offer it. With no provider for
    // cards and a class that takes payments only, it is selected by default.
    await setPaypal(owner);
    const { id } = await save(owner, tomorrow({ restrict_booking_opts: 'payment_only' }));
    await signIn('client@example.com');
    await openClass(page);
    await expect(booking(page).getByRole('radio', { name: 'Pay with Paypal' })).toBeChecked();
    const confirm = async (answer: string) => {
      // The wait is set up before the click, so a popup that opens at once isn't missed.
      const opened = page.waitForEvent('popup');
      await page.getByRole('button', { name: 'Confirm booking' }).click();
      const checkout = await opened;
      await checkout.getByText(answer, { exact: true }).click();
      // Both answers close the popup. Its state is polled, because isClosed returns at once and
      // doesn't wait.
      await expect.poll(() => checkout.isClosed()).toBe(true);
    };
    await confirm('Cancel and return');
    // After a cancelled payment the same page has to allow another attempt, which the second call
    // of confirm relies on.
    await expect(page.getByRole('button', { name: 'Confirm booking' })).toBeEnabled();
    expect(idsIn(await read(owner, id))).toEqual([]);
    await confirm('Pay');
    await expect(page.getByText('Class booked')).toBeVisible();
    await expect(rowOf(page, 'app-bookings-my-booking')).toContainText('Booked in');
  });
});

test('several dates are paid for together, or none', async ({ page, signIn, service }) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  // A weekly series from day(1) until day(16) has three dates: day(1), day(8) and day(15). Each
  // has a single spot.
  const series = { repeat_type: 'weekly', repeat_end: day(16) };
  const { id } = await save(owner, tomorrow({ ...series, class_max_number: 1 }));
  const events = async () =>
    (await between(owner, day(1), day(17))).filter(({ description }) => description === 'Dawn Circuit');
  const [other] = (await owner.get('clients')) as { id: string }[];

  await signIn('client@example.com');
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  const dates = page.locator('app-event-classes-booking');
  const card = dates.getByRole('radio', { name: /credit card/ });
  await card.check();
  await dates.locator('app-event-item-component').nth(1).click();
  // Adding a date clears the choice, because the new date needs a payment option of its own.
  await expect(card).not.toBeChecked();
  await card.check();
  const yes = page.getByRole('button', { name: 'Yes' });
  // Two of the three dates are chosen at $20.00 each.
  await dates.getByRole('button', { name: 'Make a payment $40.00' }).click();
  // The question must be on the screen before the spot is taken, so that the client agrees to a
  // purchase that has just become impossible.
  await expect(yes).toBeVisible();
  await owner.set('clients_event', { event_id: id, client_ids: [other?.id] });
  await yes.click();
  await expect(page.getByText('Sorry, this class is already booked out')).toBeVisible();
  // The 1 is the other client on the first date. The second date was still free, but it wasn't
  // booked or the purchase would have been split.
  expect((await events()).map((event) => idsIn(event).length)).toEqual([1, 0, 0]);

  // Only the date with a free spot is left in the purchase.
  await dates.getByRole('button', { name: 'Make a payment $20.00' }).click();
  await yes.click();
  await expect(page.getByText('Recurring classes booked')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-my-booking')).toContainText('Booked in');
  // The client now has the second date, and the third was never chosen.
  expect((await events()).map((event) => idsIn(event).length)).toEqual([1, 1, 0]);
});

test('dates with different payment options are all booked', async ({ page, signIn, owner }) => {
  // The series has four dates, from day(1) to day(4). The steps below give the first a package,
  // the second a card and the third a package, and then remove the third.
  await save(owner, tomorrow({ repeat_type: 'daily', repeat_end: day(4) }));
  await signIn('client@example.com');
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  const dates = page.locator('app-event-classes-booking');
  await dates.getByRole('radio', { name: 'Use Package' }).check();
  await dates.locator('app-event-item-component').nth(1).click();
  await dates.getByRole('radio', { name: /credit card/ }).check();
  // A chosen date can be removed again.
  await dates.locator('app-event-item-component').nth(2).click();
  await dates.getByRole('radio', { name: 'Use Package' }).check();
  // Counting starts at 0, so this is the checkbox of the third date.
  await dates
    .getByRole('checkbox', { name: /^Pay for/ })
    .nth(2)
    .uncheck();
  // The button only adds up what is paid by card, which is the second date. The first one uses a
  // credit.
  await dates.getByRole('button', { name: 'Make a payment $20.00' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  // The other date is booked without asking again.
  await expect(rowOf(page, 'app-bookings-my-booking')).toContainText('Booked in');
  const held = (await between(owner, day(1), day(5))).filter((event) => event.description === 'Dawn Circuit');
  // The first two dates are booked, one with each option. The removed date and the one that was
  // never opened stay empty.
  expect(held.map((event) => idsIn(event).length)).toEqual([1, 1, 0, 0]);
});

test("dates that can't be cancelled are confirmed before booking", async ({ page, signIn, owner }) => {
  // The last date can still be cancelled.
  const policy = { class_cancellation_policy: 3, class_cancellation_policy_type: 'days' };
  // The deadline is 72 hours before the start. For the date on day(4) that is day(1) at 05:00,
  // still ahead, while the deadlines of the three earlier dates fall today or before.
  await save(owner, tomorrow({ repeat_type: 'daily', repeat_end: day(4), ...policy }));
  await signIn('client@example.com');
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  const dates = page.locator('app-event-classes-booking');
  const payment = page.getByRole('alertdialog').filter({ hasText: "Can't be cancelled once booked:" });
  const card = dates.getByRole('radio', { name: /credit card/ });
  await card.check();
  // Each added date starts without a payment option, so the card has to be chosen four times in
  // all.
  for (const nth of [1, 2, 3]) {
    await dates.locator('app-event-item-component').nth(nth).click();
    await expect(card).not.toBeChecked();
    await card.check();
  }
  await dates.getByRole('button', { name: 'Make a payment $80.00' }).click();
  // The question sets each date that can't be cancelled in bold. The fourth date is part of the
  // $80.00 but isn't listed.
  await expect(payment.locator('b')).toHaveCount(3);
  await payment.getByRole('button', { name: 'No' }).click();
  // Answering No keeps the choices, so the last two dates have to be removed before the other two
  // can be changed.
  for (const nth of [2, 3]) await dates.getByRole('checkbox').nth(nth).uncheck();
  await dates.locator('app-event-item-component').nth(0).click();
  for (const nth of [0, 1]) {
    // The first date was opened just above, and another click on its row would close it. So only
    // the second date is clicked here.
    if (nth) await dates.locator('app-event-item-component').nth(nth).click();
    // Both options are selected in turn, and the package is the one that remains.
    for (const way of [/credit card/, 'Use Package']) await dates.getByRole('radio', { name: way }).check();
  }
  // Nothing is left to pay by card, so the button no longer shows an amount. The warning about
  // cancelling has to appear for credits too.
  await dates.getByRole('button', { name: 'Book class' }).click();
  const question = page.getByRole('alertdialog').filter({ hasText: " (can't be cancelled once booked)" });
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(dates.getByText('Booked in')).toHaveCount(2);
  const held = (await between(owner, day(1), day(5))).filter((event) => event.description === 'Dawn Circuit');
  expect(held.map((event) => idsIn(event).length)).toEqual([1, 1, 0, 0]);
});

test('the date with open details is the one that is booked', async ({ page, signIn, owner }) => {
  const services: { id: string; name: string }[] = await owner.get('services_packages');
  const summer = services.find(({ name }) => name === 'Unlimited summer')?.id;
  // The class takes packages or memberships, and of the packages just the one listed here.
  const byCredit = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids: [summer] };
  await save(owner, tomorrow({ repeat_type: 'daily', repeat_end: day(4), ...byCredit }));
  await signIn('client@example.com');
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  const dates = page.locator('app-event-classes-booking');
  // Closing the first date keeps its choices.
  for (const nth of [0, 2]) await dates.locator('app-event-item-component').nth(nth).click();
  // The store only offers the package that the class accepts.
  await dates.getByRole('button', { name: 'Buy from Store' }).click();
  // The class is restricted to one package, so the number next to Packages has to be 1 even if the
  // business sells others.
  await expect(page.locator('app-stores-booking-menu')).toContainText(/Packages\s*1 available/);
  await page.goBack();
  await dates.getByRole('button', { name: 'Book class' }).click();
  await expect(page.getByText('Class booked')).toBeVisible();
  const held = (await between(owner, day(1), day(5))).filter((event) => event.description === 'Dawn Circuit');
  // Only the third date is booked. The first was opened earlier and kept its choices, but its
  // details were closed when the button was pressed.
  expect(held.map((event) => idsIn(event).length)).toEqual([0, 0, 1, 0]);
  await dates.getByRole('button', { name: 'Cancel this booking' }).click();
  // Dates whose details were closed aren't asked about.
  await expect(page.getByRole('alertdialog')).toContainText('cancel this class booking');
});

test("the total includes all dates that weren't removed", async ({ page, signIn, owner }) => {
  // The series has 18 dates at $20.00, which gives $360.00. Without the date removed below, 17
  // remain for $340.00.
  const series = { repeat_type: 'daily', repeat_end: day(18), restrict_booking_opts: 'payment_only' };
  await save(owner, tomorrow(series));
  await signIn('client@example.com');
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  await expect(page.getByRole('button', { name: 'Make a payment $360.00' })).toBeVisible();
  await page.locator('app-event-classes-booking').locator('.tick').nth(1).click();
  await page.getByRole('button', { name: 'Make a payment $340.00' }).click();
  // The test ends at the question, so nothing is booked or paid. It checks that the number of
  // classes and the amount agree.
  await expect(page.getByRole('alertdialog')).toContainText('these 17 classes for $340.00');
});

test('a client sees classes by week and month, but no business pages', async ({ page, signIn }) => {
  // The calendar is a page for the business, so a client who asks for it is sent to the dashboard.
  await signIn('client@example.com', '/tabs/calendar');
  await expect(page).toHaveURL(/tabs\/dashboard/);
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  const classes = page.locator('app-bookings-classes');
  await page.getByRole('tab', { name: 'Week' }).click();
  // The view starts at the current week, and a client can't go back from there.
  await expect(classes.getByRole('button', { name: 'Previous' })).toBeDisabled();
  await classes.getByRole('button', { name: 'Next' }).click();
  await expect(classes.locator('app-event-item-component').first()).toBeVisible();
  await page.getByRole('tab', { name: 'Month' }).click();
  // Hidden buttons are filtered out first, so that the last one is a day that can really be
  // clicked.
  await classes.getByRole('button', { name: 'with events' }).filter({ visible: true }).last().click();
  await expect(classes.locator('app-event-item-component').first()).toBeVisible();
  // The view is the same after coming back.
  await page.reload();
  // The chosen view has to survive a reload, which clears whatever the app only keeps in memory.
  await expect(page.getByRole('tab', { name: 'Month' })).toHaveAttribute('aria-selected', 'true');
  // At the end, the test checks the page for booking a class.
  await page.getByRole('tab', { name: 'List' }).click();
  await expect(classes.getByText('Book', { exact: true }).first()).toBeVisible();
});

test('filtering classes by all trainers includes those who join later', async ({ page, signIn, owner }) => {
  await signIn('client@example.com', '/tabs/bookings/classes');
  const filter = page.locator('app-bookings').getByRole('button', { name: 'Filter' });
  const filters = page.locator('app-calendar-filter-modal-component');
  const trainers = page.locator('app-trainer-selection-component');
  // The filter is opened and saved without changing it. Saving must store that all trainers are
  // meant, not a list of those who exist now.
  await filter.click();
  await filters.getByRole('button', { name: 'Trainers' }).click();
  await expect(trainers.getByLabel('All trainers')).toBeChecked();
  await trainers.getByRole('button', { name: 'Back' }).click();
  await filters.getByRole('button', { name: 'Save' }).click();
  // The dialog has to be closed before the reload below.
  await expect(filters).toHaveCount(0);

  const { id } = await owner.set('trainer', { first_name: 'Olga', last_name: 'Ray', email: 'o@example.com' });
  // The class belongs to a trainer who didn't exist when the filter was saved. A stored list of
  // ids would hide it.
  await save(owner, tomorrow({ trainer_id: id }));
  await page.reload();
  await expect(rowOf(page, 'app-bookings-classes')).toBeVisible();
});

test('the tabs appear once the phone is online again', async ({ page, signIn }) => {
  const data = /\/data\//;
  // Requests for data fail from the start, so this has to be in place before the client signs in.
  await page.route(data, (route) => route.abort('internetdisconnected'));
  await signIn('client@example.com', '/tabs/bookings');
  await expect(page.locator('app-bookings').getByText('Unable to load this list.')).toBeVisible();
  await page.context().setOffline(true);
  // Requests are allowed again while the browser is still offline, so nothing can load before the
  // connection returns. The page then has to recover without a reload.
  await page.unroute(data);
  await page.context().setOffline(false);
  for (const name of ['My Bookings', 'Classes', 'Sessions'])
    await expect(page.locator('app-bookings').getByRole('tab', { name })).toBeVisible();
  await expect(page.locator('app-event-item-component').first()).toBeVisible();
});

test('a tapped notification opens its booking, however far ahead', async ({ page, signIn, service }) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  // At 200 days ahead, the booking can't be expected in the part of the list that loads first.
  const { id } = await save(owner, tomorrow({ date: day(200) }));
  const client = await visitor.signIn('client@example.com');
  await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  await signIn('client@example.com');
  // Only the id is passed, so the page has to fetch the event itself instead of looking for it
  // among the rows.
  await openPage(page, '/tabs/bookings/my-booking', { eventId: id });
  await expect(info(page)).toContainText('Dawn Circuit');
  await expect(info(page).getByRole('button', { name: 'Cancel this booking' })).toBeEnabled();
  await info(page).getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/my-booking/);
});

test("rows don't move while names and more rows load", async ({ page, signIn }) => {
  let arrive = (): void => undefined;
  // The function passed to a promise runs immediately, so arrive already releases the held
  // requests by the time the route is used.
  const late = new Promise<void>((done) => (arrive = done));
  await page.route(/get\/(trainers|eventslocations|clients_dashboard_events_upcoming)\//, async (route) => {
    // Only requests for page 1 pass at once, while names and further pages wait for arrive. The
    // comma in the text keeps page 10 and the like from matching.
    if (!route.request().postData()?.includes('"page":1,')) await late;
    await route.continue();
  });
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  const rows = page.locator('app-bookings-my-booking app-event-item-component');
  await rows.first().waitFor();
  // The last loaded row is the most sensitive one: it moves if a row above it grows or if new rows
  // are inserted before it.
  const row = rows.nth((await rows.count()) - 1);
  // Hovering scrolls the row into view, so its place is measured afterwards.
  await row.getByRole('button').first().hover();
  const place = await row.boundingBox();
  // The button is held down while the names and rows arrive. A click only counts if the row is
  // still under the pointer on release.
  await page.mouse.down();
  arrive();
  // The names have to be visible before the positions are compared, or the check could pass too
  // early.
  await expect(row).toContainText(/Sofia Marlowe.*Studio 2/);
  expect(await row.boundingBox()).toEqual(place);
  await page.mouse.up();
  // The details open, so the press and the release reached the same row.
  await expect(info(page)).toBeVisible();
});

test('a booking is made only once if the reply was lost', async ({ page, signIn, owner }) => {
  const { id } = await save(owner, tomorrow());
  await signIn('client@example.com');
  await openClass(page);
  await booking(page).getByRole('radio', { name: 'Use Membership' }).check();
  const lose = async (route: Route) => {
    // The request reaches the service and books the class. Only the answer is dropped, so to the
    // page it looks like a lost connection.
    await route.fetch();
    await route.abort('internetdisconnected');
  };
  // The route applies once, so a second attempt gets its answer. The service then has the client
  // in the class already, and the page must report success instead of an error.
  await page.route('**/data/set/client_do_class_booking/', lose, { times: 1 });
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page.getByText('Class booked')).toBeVisible();
  await expect(rowOf(page, 'app-bookings-my-booking')).toContainText('Booked in');
  // A repeated request must not add the client a second time.
  expect(idsIn(await read(owner, id))).toHaveLength(1);
});
