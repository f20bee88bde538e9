/*
 * Drives the calendar in a browser as different users, and checks what it shows after bookings,
 * filters, failed requests, restarts and a change of day. Changes by a colleague go straight to
 * the service, so the page learns of them only when it loads data again. Requests are aborted,
 * held or rewritten where a test needs a certain moment or amount of data. Most dates are counted
 * from today, so that the tests work on any weekday, while those about the passing of time fix the
 * clock first.
 */
import type { Page } from '@playwright/test';
import { format } from 'date-fns';
import { addDays, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import { between, idsIn, newClass, save } from '../../service/testing/events.ts';
import { Visitor, trainerWith } from '../../service/testing/service.ts';
import { pullDown } from '../app/pull-down.ts';
import { dayAhead, mondayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const calendar = (page: Page) => page.locator('app-calendar');
/**
 * The dashboard uses the same element for its events, so the search has to stay within the
 * calendar.
 */
const rows = (page: Page) => calendar(page).locator('app-event-item-component');
/**
 * Without a view, the calendar keeps the one it is in.
 */
const open = async (page: Page, view?: 'Day' | 'Week' | 'Month') => {
  await page.getByRole('tablist').getByText('Calendar').click();
  if (view) await calendar(page).getByRole('tab', { name: view }).click();
};
/**
 * One step is a day, a week or a month, depending on the view that is open. Tests therefore choose
 * the view before they step.
 */
const step = (page: Page, to: 'Next' | 'Previous') =>
  calendar(page).getByRole('button', { name: to }).click();

/**
 * Monday counts as 1. On a Wednesday (3), this is 8 - 3 = 5 days ahead, and on a Monday it is 7,
 * so the result is never today. Tests reach it with a single step in the week view.
 */
const nextMonday = () => dayAhead(8 - weekdayOf(dayAhead()));

test.describe('in another time zone', () => {
  // The browser's zone is far from most others, so a time converted on its way to the service
  // would no longer be 1 PM there.
  test.use({ timezoneId: 'Pacific/Auckland', furtherClients: 1 });

  test('tapping a free hour books a session for the client chosen before', async ({
    page,
    signIn,
    owner,
  }) => {
    await signIn('owner@example.com');
    const chooseClient = async () => {
      await page.getByRole('tablist').getByText('Clients').click();
      await page.getByText('Client Management').click();
      // The word boundary keeps out names such as "Client 10".
      await page.getByRole('button', { name: /^Client 1\b/ }).click();
      await page.getByRole('button', { name: 'Bookings' }).click();
      await page.getByRole('button', { name: 'New booking' }).click();
    };
    await chooseClient();
    await calendar(page).getByRole('tab', { name: 'Month' }).click();
    await step(page, 'Next');
    // The days from 10 to 16 are seven in a row, so exactly one of them is a Monday. A wider range
    // could match two buttons, and Playwright refuses to click if there are several.
    const day = calendar(page).getByRole('button', { name: /^1[0-6] .*, Monday, with events$/ });
    await day.click();
    await calendar(page).getByRole('tab', { name: 'Day' }).click();
    // Kept to check at the end that the calendar is still on this day after the booking.
    const title = await calendar(page)
      .getByRole('heading', { name: /^Monday/ })
      .textContent();
    const forClient = page.locator('app-event').getByText('1 client selected');
    // The next booking is for somebody else, even if none was made for this client.
    for (const isFirst of [true, false]) {
      await calendar(page).getByRole('button', { name: 'New booking at 1 PM' }).click();
      // Wait for the form to be ready. Otherwise, the check for no selected client could pass
      // before the form has filled in anything.
      await expect(page.locator('app-event').getByRole('button', { name: 'Book session' })).toBeEnabled();
      // One match in the first round, when the chosen client is filled in, and none in the second.
      await expect(forClient).toHaveCount(Number(isFirst));
      await page.getByRole('button', { name: 'Close' }).click();
      // The closed form has to be gone, or the next round could find it instead of the new one.
      await expect(page.locator('app-event')).toHaveCount(0);
    }
    // The choice was used up by the first form, so the client has to be chosen again.
    await chooseClient();
    // Double clicks here and on "Book session" imitate an impatient user. They must lead to one
    // form and one booking, which the counts below check.
    await calendar(page).getByRole('button', { name: 'New booking at 1 PM' }).dblclick();
    await expect(forClient).toBeVisible();
    await page.getByRole('button', { name: 'Book session' }).dblclick();
    await expect(page.locator('app-event')).toHaveCount(0);
    await expect(calendar(page).getByRole('heading', { name: title ?? '' })).toBeVisible();
    await expect(calendar(page).getByRole('button', { name: /^Client 1 1:00 PM\b/ })).toHaveCount(1);
    // The range of years is wide enough for any date the test can reach, so the hour alone selects
    // the booking. It is compared as text, without any conversion between zones.
    const booked = (await between(owner, '2000', '3000')).filter(({ date }) => date.endsWith(' 13:00:00'));
    // The list has one item per event, so this checks two things: there is a single event at that
    // hour, and it holds a single id. A duplicate would give [1, 1].
    expect(booked.map((event) => idsIn(event).length)).toEqual([1]);
  });
});

test('events stay visible while the calendar reloads after a change', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // Only the first request fails, so that "Try again" gets a real reply.
  await page.route('**/data/get/calendar_events/', (route) => route.abort(), { times: 1 });
  await open(page);
  await calendar(page).getByText('Unable to load the events.').waitFor();
  // A failed request must not look like an empty calendar.
  await expect(calendar(page).getByText('No bookings')).toHaveCount(0);
  await calendar(page).getByRole('button', { name: 'Try again' }).click();
  await expect(rows(page).first()).toBeVisible();

  await step(page, 'Next');
  // Until then, the list may show the events of the previous days.
  await settle(page);
  const first = rows(page).first();
  // Remember the name, because the row has to be recognised while the reload is still waiting.
  const name = (await first.getByRole('button').first().textContent()) ?? '';
  await first.getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Cancel' }).click();
  // Hold the events only now. The requests before this had to get through to fill the list, and
  // the next one is the reload after the cancellation.
  const events = await hold(page, '**/data/get/calendar_events/');
  await page
    .locator('app-event-cancel-component')
    .getByRole('button', { name: 'Cancel', exact: true })
    .click();
  await expect(page.locator('app-event-cancel-component')).toHaveCount(0);
  // The reload is under way but has no reply yet, so the row checked next can only come from the
  // events loaded before.
  await expect(calendar(page).getByRole('status', { name: 'Loading' })).toBeVisible();
  await expect(first).toContainText(name.trim());
  await events.release();
  await expect(first).toContainText('Canceled');
});

test('events have no colour until the categories have loaded', async ({ page, signIn }) => {
  // This has to come before signing in, since the app may ask for the categories as soon as it
  // starts.
  const categories = await hold(page, '**/data/get/eventscategories/');
  await signIn('owner@example.com');
  await open(page, 'Week');
  const mobility = rows(page).filter({ hasText: 'Mobility Flow' }).first();
  // The stripe is a pseudo-element, which a locator can't find, so its colour is read from the
  // computed style of the row.
  const stripe = () =>
    mobility.locator('.row').evaluate((row) => getComputedStyle(row, '::after').backgroundColor);
  await expect(mobility).toBeVisible();
  // This reads the colour once, without retrying, so the row has to be visible before. The value
  // is how browsers report a transparent background.
  expect(await stripe()).toBe('rgba(0, 0, 0, 0)');
  await categories.release();
  // An opaque colour is reported as "rgb(...)". The transparent one starts with "rgba(", which the
  // pattern doesn't match, so this waits for a real colour.
  await expect.poll(stripe).toMatch(/^rgb\(/);
});

test('filters are restored after a restart if the user wants that', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await open(page);
  const filters = page.locator('app-calendar-onthers-filter-component');
  await expect(rows(page).first()).toBeVisible();
  await settle(page);
  // Counted after the page has settled. A number taken while rows are still being added would be
  // too low for the comparison after filtering.
  const all = await rows(page).count();
  await calendar(page).getByRole('button', { name: 'Filters' }).click();
  await filters.getByRole('button', { name: 'Categories' }).click();
  const categories = page.locator('app-category-selection-component');
  await categories.getByLabel('All categories').uncheck();
  // Wait until clearing "All categories" has reached this box. On a box that still looks checked,
  // check() would do nothing, and the category would end up deselected.
  await expect(categories.getByLabel('Mobility')).not.toBeChecked();
  await categories.getByLabel('Mobility').check();
  await categories.getByRole('button', { name: 'Back' }).click();
  await expect(filters.getByRole('button', { name: 'Categories' })).toContainText('Mobility');
  await filters.getByLabel('Remember/save the filter after refresh').check();
  await filters.getByRole('button', { name: 'Apply filters' }).click();
  // The list changes some time after the tap. Fewer rows than before show that the filter works,
  // and only then does the first row say something about it.
  await expect.poll(() => rows(page).count()).toBeLessThan(all);
  await expect(rows(page).first()).toContainText('Mobility');

  // The owner's calendar starts with one trainer selected, so choosing all of them is a change
  // that can be told apart from the default after the restart.
  await calendar(page).getByRole('button', { name: 'Trainers, 1 selected' }).click();
  const trainers = page.locator('app-trainer-selection-component');
  await trainers.getByLabel('All trainers').check();
  await trainers.getByRole('button', { name: 'Apply' }).click();
  // Selecting all means no filter, so that classes of former trainers are included.
  await expect(calendar(page).getByRole('button', { name: 'Trainers', exact: true })).toBeVisible();

  // Both choices must survive: the one category, and "All trainers" instead of the single trainer
  // selected at first.
  await page.reload();
  await expect(calendar(page).getByRole('button', { name: 'Filters, 1 selected' })).toBeVisible();
  await expect(calendar(page).getByRole('button', { name: 'Trainers', exact: true })).toBeVisible();
  await expect(rows(page).first()).toContainText('Mobility');
  await calendar(page).getByRole('button', { name: 'Filters, 1 selected' }).click();
  await filters.getByRole('button', { name: 'Clear filter' }).click();
  await filters.getByRole('button', { name: 'Apply filters' }).click();
  // The name has to match exactly, because "Filters" is also the start of "Filters, 1 selected".
  await expect(calendar(page).getByRole('button', { name: 'Filters', exact: true })).toBeVisible();
  // An event of another category shows that the list itself is no longer filtered, not just the
  // label of the button.
  await expect(rows(page).filter({ hasNotText: 'Mobility' }).first()).toBeVisible();
});

test('a location deleted by a colleague no longer filters the calendar', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  await open(page);
  const filters = page.locator('app-calendar-onthers-filter-component');
  await calendar(page).getByRole('button', { name: 'Filters' }).click();
  await filters.getByRole('button', { name: 'Locations' }).click();
  const locations = page.locator('app-location-selection-component');
  await locations.getByLabel('All locations').uncheck();
  // As with the categories above, the box has to be seen unchecked before it is checked again.
  await expect(locations.getByLabel('Studio 2')).not.toBeChecked();
  await locations.getByLabel('Studio 2').check();
  await locations.getByRole('button', { name: 'Back' }).click();
  await filters.getByLabel('Remember/save the filter after refresh').check();
  await filters.getByRole('button', { name: 'Apply filters' }).click();
  await expect(rows(page).first()).toContainText('Studio 2');

  const places: { id: string; name: string }[] = await owner.get('eventslocations');
  // This goes directly to the service. The page still has the deleted location in its remembered
  // filter.
  await owner.remove('event_location', places.find(({ name }) => name === 'Studio 2')?.id);

  // Loading the address starts the app anew, with the remembered filter and the current list of
  // locations.
  await page.goto('/tabs/calendar');
  await expect(calendar(page).getByRole('button', { name: 'Filters', exact: true })).toBeVisible();
  // If the deleted location still filtered the events, no other place could appear here.
  await expect(rows(page).filter({ hasNotText: 'Studio 2' }).first()).toBeVisible();
  await calendar(page).getByRole('button', { name: 'Filters' }).click();
  // The filter panel stays open after this, and the next part continues in it.
  await expect(filters.getByRole('button', { name: 'Locations' })).toContainText('All locations');

  // If the only deselected category is deleted, there is no filter either.
  const mobility = rows(page).filter({ hasText: 'Mobility Flow' });
  // Events behind the open panel count as visible, since Playwright doesn't check here whether
  // something covers them. This makes sure there is something to hide before the category is
  // deselected.
  await expect(mobility.first()).toBeVisible();
  await filters.getByRole('button', { name: 'Categories' }).click();
  const categories = page.locator('app-category-selection-component');
  // All other categories stay selected, so the filter excludes just this one.
  await categories.getByLabel('Mobility').uncheck();
  await categories.getByRole('button', { name: 'Back' }).click();
  await filters.getByRole('button', { name: 'Apply filters' }).click();
  await expect(mobility).toHaveCount(0);
  const kinds: { id: string; name: string }[] = await owner.get('eventscategories');
  // Now every category that is left is selected, which is the same as no filter.
  await owner.remove('event_category', kinds.find(({ name }) => name === 'Mobility')?.id);
  await page.goto('/tabs/calendar');
  // The events outlive their category and are still found by their title.
  await expect(mobility.first()).toBeVisible();

  // A category added later doesn't bring it back.
  await owner.set('event_category', { name: 'Yoga', is_class: 1 });
  // If the app had kept a list of the selected categories, the new one would be missing from it,
  // and the filter would seem to be active again.
  await page.goto('/tabs/calendar');
  await expect(mobility.first()).toBeVisible();
  await expect(calendar(page).getByRole('button', { name: 'Filters', exact: true })).toBeVisible();
});

test('a booking belongs to the trainer shown in the calendar, at the session price', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await open(page, 'Day');
  await calendar(page).getByRole('button', { name: 'Trainers, 1 selected' }).click();
  const trainers = page.locator('app-trainer-selection-component');
  // Leave only Marcus, so that the calendar and the owner's own account point to different
  // trainers.
  await trainers.getByLabel('Sofia Marlowe').uncheck();
  await trainers.getByLabel('Marcus Bell').check();
  await trainers.getByRole('button', { name: 'Apply' }).click();
  // Go to a Tuesday. He has no events at weekends, and empty days have no hours to tap.
  for (let day = weekdayOf(dayAhead()); day < 9; day++) await step(page, 'Next');
  // On a Wednesday (3), the loop above takes six steps, for 3 to 8, and ends on the Tuesday of the
  // next week. On a Monday it takes eight, so it never stays on today.
  await calendar(page).getByRole('button', { name: 'New booking at 4 AM' }).click();

  const form = page.locator('app-event');
  // The price is filled in later than the form opens. Waiting for a digit other than 0 keeps an
  // empty or zero price from being remembered for the comparison.
  await expect(form.getByLabel('Price')).toHaveValue(/[1-9]/);
  const price = await form.getByLabel('Price').inputValue();
  // Switching to a class and back must not keep the class price.
  await form.getByRole('tab', { name: 'Book Class' }).click();
  await form.getByRole('tab', { name: 'Book Session' }).click();
  await expect(form.getByLabel('Price')).toHaveValue(price);
  // Hannah's own trainer is Sofia.
  await form.getByText('0 clients selected').click();
  const clients = page.locator('app-client-selection-component');
  await clients.getByRole('searchbox').fill('Hannah');
  await clients.getByLabel('Hannah Lindqvist').check();
  await clients.getByRole('button', { name: 'Save' }).click();
  await form.getByRole('button', { name: 'Book session' }).click();
  await expect(form).toHaveCount(0);
  // The calendar shows only the events of Marcus at this point, so finding the booking here proves
  // that it is his. The pattern also asks for a price.
  await expect(calendar(page).getByRole('button', { name: /^Hannah Lindqvist 4:00 AM\b.*\$/ })).toHaveCount(
    1,
  );
});

test('a deactivated trainer is dropped when the filter is next applied', async ({ page, signIn, owner }) => {
  // The clock stands still from here on, so the test decides when the hour has passed.
  await page.clock.setFixedTime('2026-03-10T10:00:00');
  await signIn('owner@example.com');
  await open(page);
  // The pattern accepts any number, so the same locator finds the button before and after the
  // number changes.
  const filter = calendar(page).getByRole('button', { name: /^Trainers, \d+ selected/ });
  const trainers = page.locator('app-trainer-selection-component');
  const apply = () => trainers.getByRole('button', { name: 'Apply' }).click();
  await filter.click();
  await trainers.getByLabel('All trainers').check();
  // Count only when every box is checked, which also means that the list has been drawn.
  await expect(trainers.getByRole('checkbox', { checked: false })).toHaveCount(0);
  const count = await trainers.getByRole('checkbox').count();
  await trainers.getByLabel('No assigned trainer').uncheck();
  await apply();
  // The count includes the boxes "All trainers" and "No assigned trainer". With 5 boxes there are
  // 3 trainers, and 5 - 2 = 3 are selected.
  await expect(filter).toHaveAccessibleName(`Trainers, ${count - 2} selected`);

  const staff: { id: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  // Any trainer but the owner will do, as the owner is the one signed in.
  const { id } = staff.find(({ is_owner }) => !is_owner) ?? {};
  await owner.set('deactivate_trainer', { id, is_deactivated: true });
  // After an hour, the phone reloads the trainers.
  await page.clock.setFixedTime('2026-03-10T11:00:00');
  await page.reload();
  // Open the selection and apply it without touching a box. This alone must drop the deactivated
  // trainer.
  await filter.click();
  await apply();
  // One less than before: with 5 boxes, 5 - 3 = 2 trainers are left.
  await expect(filter).toHaveAccessibleName(`Trainers, ${count - 3} selected`);
});

test('"All trainers" includes those who join later, and removed ones leave the filter', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  const dashboard = page.locator('app-dashboard-upcoming');
  const trainers = page.locator('app-trainer-selection-component');
  const apply = () => trainers.getByRole('button', { name: 'Apply' }).click();
  await dashboard.getByRole('button', { name: 'Trainers, 1 selected' }).click();
  await trainers.getByLabel('All trainers').check();
  await apply();

  const { id } = await owner.set('trainer', { first_name: 'Olga', last_name: 'Ray', email: 'o@example.com' });
  // The class belongs to a trainer who didn't exist when "All trainers" was chosen. It appears
  // only if that choice isn't kept as a list of the trainers known then.
  await save(owner, newClass({ date: dayAhead(1), time: '00:05', trainer_id: id, description: 'Night run' }));
  await page.reload();
  await expect(dashboard.getByText('Night run')).toBeVisible();

  await pullDown(page);
  await dashboard.getByRole('button', { name: 'Trainers', exact: true }).click();
  await trainers.getByLabel('All trainers').uncheck();
  // Wait for the box to be cleared, since checking one that is still checked would change nothing.
  await expect(trainers.getByLabel('Olga Ray')).not.toBeChecked();
  await trainers.getByLabel('Olga Ray').check();
  await apply();
  // Olga has just this one class, so a single row means that the filter has been applied.
  await expect(dashboard.locator('app-event-item-component')).toHaveCount(1);
  // The filter now consists of nobody but a removed trainer, which could leave the list empty for
  // good.
  await owner.remove('trainer', id);
  await pullDown(page);
  await expect(dashboard.getByRole('button', { name: 'Trainers', exact: true })).toBeVisible();
  // A second row can't be Olga's, so the events of other trainers are back.
  await expect(dashboard.locator('app-event-item-component').nth(1)).toBeVisible();
});

test('a new booking is on the day selected in the week, and blocked slots can be opened', async ({
  page,
  signIn,
  owner,
}) => {
  const trainers: { id: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  // Wednesday of the next week: on a Friday (5) this is 10 - 5 = 5 days ahead, and on a Monday 9.
  // One step in the week view leads there.
  const wednesday = dayAhead(10 - weekdayOf(dayAhead()));
  await owner.set('calendar_timeslot', {
    mode: 'edit',
    type: 'blocked',
    time_from: '2:00 pm',
    time_to: '3:30 pm',
    frequency: 1,
    slot_trainer_id: trainers.find(({ is_owner }) => is_owner)?.id,
    block_description: 'Dentist',
    'selected-date-value': wednesday,
  });
  await signIn('owner@example.com');
  await open(page, 'Week');
  await step(page, 'Next');
  const day = calendar(page).getByRole('button', { name: /^Wed/ });
  await day.click();
  // The form takes its date from the selected day, so the selection has to be complete before it
  // opens.
  await expect(day).toHaveAttribute('aria-pressed', 'true');
  // Without the exact match, names such as "New booking at 1 PM" would fit as well.
  await calendar(page).getByRole('button', { name: 'New booking', exact: true }).click();
  const event = page.locator('app-event');
  await expect(event.getByRole('heading', { name: /^Wednesday/ })).toBeVisible();
  await event.getByRole('button', { name: 'Close' }).click();

  await calendar(page).getByRole('tab', { name: 'Day' }).click();
  await calendar(page).getByRole('button', { name: 'Unavailable 2:00 pm - 3:30 pm, Dentist' }).click();
  // The description shows that the stored slot was opened, and not a form for a new one.
  await expect(page.locator('app-event-availability-component').getByLabel('Description')).toHaveValue(
    'Dentist',
  );
});

test("other trainers can be booked on a trainer's day off", async ({ page, signIn, owner }) => {
  // The names rely on the order in which the service returns these two trainers.
  const [sofia, marcus]: { id: string }[] = await owner.get('trainers');
  const day = nextMonday();
  const off = { mode: 'edit', type: 'blocked', whole_day: 'on', frequency: 1, force_add: 1 };
  // Marcus is off on Monday and Sofia on the day after. On a Wednesday (3), these are 5 and 6 days
  // ahead.
  for (const trainer of [marcus, sofia])
    await owner.set('calendar_timeslot', {
      ...off,
      slot_trainer_id: trainer?.id,
      'selected-date-value': trainer === marcus ? day : dayAhead(9 - weekdayOf(dayAhead())),
    });
  await signIn('owner@example.com');
  await open(page, 'Week');
  await step(page, 'Next');
  await calendar(page).getByRole('button', { name: /^Mon/ }).click();
  await calendar(page).getByRole('tab', { name: 'Day' }).click();
  const filter = calendar(page).getByRole('button', { name: /^Trainers/ });
  const trainers = page.locator('app-trainer-selection-component');
  const apply = () => trainers.getByRole('button', { name: 'Apply' }).click();
  const addAtOne = calendar(page).getByRole('button', { name: 'New booking at 1 PM' });
  const isOff = calendar(page).getByRole('button', { name: 'Unavailable whole day' });

  await filter.click();
  // Sofia is selected from the start, so both trainers are shown now.
  await trainers.getByLabel('Marcus Bell').check();
  await apply();
  await expect(calendar(page).getByRole('img', { name: 'Unavailable whole day' })).toBeVisible();
  // Marcus is away, but Sofia isn't, so the hours of this day must remain open for bookings.
  await addAtOne.click();
  await expect(page.locator('app-event').getByLabel('Time')).toHaveValue('13:00');
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await isOff.click();
  const description = page.locator('app-event-availability-component').getByLabel('Description');
  await expect(description).toHaveValue('');
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();

  // If only the absent trainer is shown, a tap opens the day off.
  await filter.click();
  await trainers.getByLabel('Sofia Marlowe').uncheck();
  await apply();
  await expect(isOff).toBeVisible();
  await expect(addAtOne).toHaveCount(0);
  // On Tuesday only Sofia is off, and she is no longer shown. Her day off must not block the hours
  // of Marcus.
  await step(page, 'Next');
  await expect(addAtOne).toBeVisible();
  await expect(isOff).toHaveCount(0);
});

test('editing time slots asks which one if the day has several', async ({ page, signIn, owner }) => {
  const trainers: { id: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  const day = nextMonday();
  // The two slots share the trainer, the day and the description. Only their times and types
  // differ, so the app can't tell which one is meant.
  for (const [time_from, time_to, type] of [
    ['7:00 am', '8:00 am', 'avail'],
    ['1:00 pm', '2:30 pm', 'blocked'],
  ])
    await owner.set('calendar_timeslot', {
      mode: 'edit',
      type,
      slot_trainer_id: trainers.find(({ is_owner }) => is_owner)?.id,
      block_description: 'Lunch',
      'selected-date-value': day,
      time_from,
      time_to,
      frequency: 1,
    });
  await signIn('owner@example.com');
  await open(page, 'Week');
  // Step by a week before changing to the month. The month then shown is the one with the chosen
  // day, even if that is no longer the current month.
  await step(page, 'Next');
  await calendar(page).getByRole('tab', { name: 'Month' }).click();
  // The day is turned into a number to drop a leading zero: "2026-03-09" ends in "09", and the
  // pattern starts with "9 ".
  const name = new RegExp(`^${Number(day.slice(8))} \\w+, Monday`);
  await calendar(page).getByRole('button', { name }).first().click();
  await calendar(page).getByRole('button', { name: 'Edit time slots' }).click();
  await page.getByRole('button', { name: 'Unavailable 1:00 pm - 2:30 pm, Lunch' }).click();
  await expect(page.locator('app-event-availability-component').getByLabel('Description')).toHaveValue(
    'Lunch',
  );
});

test('the selected day stays visible in browsers without scroll anchoring', async ({ page, signIn }) => {
  // On such a small screen, the days of a week don't fit, so the list has to scroll to the
  // selected one.
  await page.setViewportSize({ width: 320, height: 640 });
  // This runs before the app's own scripts, so the app gets the changed answer the first time it
  // asks. Questions about other properties still go to the browser.
  await page.addInitScript(() => {
    const supports = CSS.supports.bind(CSS) as (name: string, value?: string) => boolean;
    CSS.supports = (name: string, value?: string) => name !== 'overflow-anchor' && supports(name, value);
  });
  // Each event is multiplied by nine to make the list long. The copies need ids of their own,
  // because an object keeps one value per key: event 12 becomes 12-0 to 12-8.
  await page.route('**/data/get/calendar_events/', async (route) => {
    const { message, result } = (await (await route.fetch()).json()) as {
      message: string;
      result: Record<string, Record<string, object>>;
    };
    const events = Object.entries(result[message] ?? {}).flatMap(([id, event]) =>
      Array.from({ length: 9 }, (_, at) => [`${id}-${at}`, { ...event, id: `${id}-${at}` }]),
    );
    await route.fulfill({ json: { message, result: { [message]: Object.fromEntries(events) } } });
  });
  await signIn('owner@example.com');
  await open(page, 'Week');
  // The answer changed above doesn't stop the browser itself from anchoring, so that is turned off
  // here. The style belongs to the loaded document and has to be added after it.
  await page.addStyleTag({ content: '* { overflow-anchor: none !important; }' });
  await step(page, 'Next');
  await expect(rows(page).first()).toBeVisible();
  // The list doesn't draw all its rows at once. Rows added after Friday is selected could push
  // that day away, which is what this test is about.
  const drawn = await rows(page).count();
  await calendar(page).getByRole('button', { name: /^Fri/ }).click();
  // Measure only after more rows have been added, as the position before that proves nothing.
  await expect.poll(() => rows(page).count()).toBeGreaterThan(drawn);
  await settle(page);
  const bar = await calendar(page).locator('app-period-bar').boundingBox();
  const day = await calendar(page)
    .getByRole('heading', { name: /Friday$/ })
    .boundingBox();
  // The gap from the lower edge of the bar to the heading. With the bar at 100, 80 high, and the
  // heading at 200, it is 20.
  expect((day?.y ?? 0) - (bar?.y ?? 0) - (bar?.height ?? 0), 'below the bar').toBeLessThan(60);
  // A heading far above the bar has a negative gap and would pass the check before, so its
  // position is compared as well. A missing heading fails here too.
  expect(day?.y).toBeGreaterThan(bar?.y ?? 0);
});

/**
 * Accepts any kind of space before "PM", or none, since formatted times may contain a special one.
 */
const LATE = /11:20\s*PM/;

test('changed names and times are shown without pulling to refresh', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const upcoming = page.locator('app-dashboard-upcoming').locator('app-event-item-component');
  // Find a session, which shows its client's name. Classes show the number of bookings.
  const session = upcoming.filter({ hasNotText: /\d+\/\d+|Canceled|\+/ }).first();
  // The name identifies this client in the calendar and in the search for clients below.
  const name = ((await session.getByRole('button').first().textContent()) ?? '').trim();
  await session.getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  // 11:20 PM today may already have passed.
  await page.locator('app-event').getByLabel('Date').fill(dayAhead(1));
  await page.locator('app-event').getByLabel('Time').fill('23:20');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).click();
  await expect(page.locator('app-event')).toHaveCount(0);
  await open(page);
  // If tomorrow is a Monday, the event has moved into the next week, which the calendar doesn't
  // show at first.
  if (weekdayOf(dayAhead(1)) === 1) await step(page, 'Next');
  // Exactly one row also means that the event hasn't been left behind at its old time.
  await expect(rows(page).filter({ hasText: name }).filter({ hasText: LATE })).toHaveCount(1);

  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByText('Client Management').click();
  await page.locator('app-clients-list').getByRole('searchbox').fill(name);
  await page.locator('app-clients-list').getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Edit' }).click();
  await page.locator('app-clients-details').getByLabel('First name').fill('Philomena');
  // Required, but missing for some clients.
  await page.locator('app-clients-details').getByLabel('Last name').fill('Marsh');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Client has been changed')).toBeVisible();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Back' }).click();
  await page.locator('app-clients-list').getByRole('button', { name: 'Back' }).click();
  await open(page);
  // The calendar was already open with the old name, and nothing has been reloaded by hand. The
  // late time makes sure that it is the same event.
  await expect(rows(page).filter({ hasText: 'Philomena' }).filter({ hasText: LATE })).toHaveCount(1);
  await page.getByRole('tablist').getByText('Dashboard').click();
  await expect(upcoming.filter({ hasText: 'Philomena' }).filter({ hasText: LATE })).toHaveCount(1);
});

test('trainers limited to their own calendar can only edit their own time slots', async ({
  page,
  signIn,
  service,
}) => {
  const visitor = new Visitor(service.url);
  await trainerWith(visitor, ['CALENDAR_ALL', 'CALENDAR_OWN_EDIT']);
  const owner = await visitor.signIn('owner@example.com');
  const trainers: { id: string; first_name: string }[] = await owner.get('trainers');
  const day = nextMonday();
  // Both are away on the same day. If the slot of Marcus could be edited too, the app would have
  // to ask which one is meant, as in the test above for several slots.
  for (const first_name of ['Nina', 'Marcus'])
    await owner.set('calendar_timeslot', {
      mode: 'edit',
      type: 'blocked',
      slot_trainer_id: trainers.find((trainer) => trainer.first_name === first_name)?.id,
      block_description: `${first_name} is away`,
      'selected-date-value': day,
      whole_day: 'on',
      frequency: 1,
      force_add: 1,
    });
  await signIn('calendar_all.calendar_own_edit@example.com');
  await open(page, 'Month');
  await calendar(page).getByRole('button', { name: 'Trainers, 1 selected' }).click();
  const trainerFilter = page.locator('app-trainer-selection-component');
  // The slot of Marcus has to be in view as well, or opening Nina's directly would prove nothing
  // about permissions.
  await trainerFilter.getByLabel('All trainers').check();
  await trainerFilter.getByRole('button', { name: 'Apply' }).click();
  // Change to the week for one step, because a step in the month view would skip a whole month.
  await calendar(page).getByRole('tab', { name: 'Week' }).click();
  await step(page, 'Next');
  await calendar(page).getByRole('tab', { name: 'Month' }).click();
  const name = new RegExp(`^${Number(day.slice(8))} \\w+, Monday`);
  await calendar(page).getByRole('button', { name }).first().click();
  await calendar(page).getByRole('button', { name: 'Edit time slots' }).click();
  await expect(page.locator('app-event-availability-component').getByLabel('Description')).toHaveValue(
    'Nina is away',
  );
});

test('trainers who only see their own calendar have no trainer filter', async ({ page, signIn }) => {
  await signIn('staff@example.com');
  await open(page, 'Day');
  // Wait for a button next to it first. Before the calendar is drawn, the trainer filter would be
  // missing for everyone.
  await expect(calendar(page).getByRole('button', { name: 'Filters' })).toBeVisible();
  await expect(calendar(page).getByRole('button', { name: /^Trainers/ })).toHaveCount(0);
});

test('a calendar left open on today shows the new day in the morning', async ({ page, signIn }) => {
  // A fixed time doesn't advance by itself, so midnight doesn't pass while the page is open. The
  // app has to notice the new day when the user returns.
  await page.clock.setFixedTime('2026-03-10T20:00:00');
  await signIn('owner@example.com');
  await open(page, 'Day');
  await expect(calendar(page).getByRole('heading', { name: 'Tuesday, 10 March 2026' })).toBeVisible();
  await page.clock.setFixedTime('2026-03-11T07:00:00');
  // The page was never really hidden, so the event that a return would cause is sent by hand.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(calendar(page).getByRole('heading', { name: 'Wednesday, 11 March 2026' })).toBeVisible();

  // On another day, only the mark for today moves.
  await calendar(page).getByRole('button', { name: 'Next' }).click();
  await calendar(page).getByRole('tab', { name: 'Week' }).click();
  const today = calendar(page).locator('[aria-current=date]');
  await expect(today).toHaveText('Wed11');
  await page.clock.setFixedTime('2026-03-13T07:00:00');
  // The app takes several returns within a moment for one.
  await settle(page, 200);
  // In a window beside another one, there is no visibility change, only focus.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await expect(today).toHaveText('Fri13');
});

test('the calendar opens on today, even after a change the evening before', async ({ page, signIn }) => {
  // Starting on a Monday keeps the next day within the same week.
  const monday = mondayAhead();
  await page.clock.setFixedTime(`${monday}T20:00:00`);
  await signIn('owner@example.com');
  const upcoming = page.locator('app-dashboard-upcoming').locator('app-event-item-component');
  // Cancel an event that isn't canceled yet. This changes the events before the calendar is opened
  // for the first time.
  await upcoming.filter({ hasNotText: 'Canceled' }).first().getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Cancel' }).click();
  const dialog = page.locator('app-event-cancel-component');
  await dialog.getByRole('button', { name: 'Cancel', exact: true }).click();
  await expect(upcoming.filter({ hasText: 'Canceled' }).first()).toBeVisible();
  await expect(dialog).toHaveCount(0);
  const tuesday = addDays(monday, 1);
  await page.clock.setFixedTime(`${tuesday}T07:00:00`);
  // The app has been running since the evening before, without a reload, so a date remembered at
  // the time of the change would show Monday.
  await open(page, 'Day');
  // The added time makes JavaScript read the date as local. A date alone is taken as UTC and would
  // be the day before in zones west of it.
  const heading = format(new Date(`${tuesday}T00:00`), 'EEEE, dd MMMM yyyy');
  await expect(calendar(page).getByRole('heading', { name: heading })).toBeVisible();
});

test('weeks start on Sunday if the business wants that', async ({ page, signIn, owner }) => {
  await owner.set('settings', { mode: 'calendar_settings', start_calendar_week_on_sunday: 1 });
  await signIn('owner@example.com');
  await page.route('**/data/get/settings/', (route) => route.abort());
  await open(page);
  const first = calendar(page).locator('app-period-bar .days button').first();
  await expect(rows(page).first()).toBeVisible();
  // Without a reply about the settings, the week starts on Monday.
  await expect(first).toContainText('Mon');
  // Now the request can succeed. Leaving the calendar and coming back has to be enough for the new
  // start of the week.
  await page.unroute('**/data/get/settings/');
  await page.getByRole('tablist').getByText('Dashboard').click();
  await open(page);
  await expect(first).toContainText('Sun');
  // Next time, the phone remembers the setting and doesn't wait for the reply.
  await page.route('**/data/get/settings/', () => undefined);
  // The handler above neither answers nor aborts, so the request stays open. "Sun" can then only
  // come from what was stored on the phone.
  await page.reload();
  await expect(rows(page).first()).toBeVisible();
  await expect(first).toContainText('Sun');
});

test('hiding prices also removes them from a calendar opened earlier', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const tabs = page.locator('ion-tab-bar');
  // Within this test, the name stands for the locator itself and hides the function of the same
  // name.
  const calendar = page.locator('app-calendar');
  await tabs.getByText('Calendar').click();
  // The prices have to be on the screen once, so that the calendar already exists when the setting
  // changes.
  await expect(calendar.getByText('$65.00').first()).toBeVisible();
  await tabs.getByText('Dashboard').click();
  // Ionic keeps earlier pages in the document, so the link may exist several times. Only the
  // visible one can be clicked.
  await page.getByRole('link', { name: 'Settings' }).filter({ visible: true }).click();
  const menu = page.locator('app-setting-menu');
  await menu.getByRole('button', { name: 'Settings', exact: true }).click();
  await menu.getByRole('button', { name: 'Other', exact: true }).click();
  const other = page.locator('app-setting-miscellaneous');
  await other.getByRole('button', { name: 'Calendar Settings' }).click();
  await other.getByRole('switch', { name: /pricing/ }).check();
  await other.getByRole('button', { name: 'Save' }).click();
  // Go back only after the service has confirmed the change, or the calendar could be opened
  // before it counts.
  await expect(page.getByText('Your changes have been saved')).toBeVisible();
  await menu.getByRole('button', { name: 'Back' }).click();
  await tabs.getByText('Calendar').click();
  await expect(calendar.getByText('$65.00')).toHaveCount(0);
  // The events themselves are still there, so the prices aren't missing just because the list is
  // empty.
  await expect(calendar.getByText('Hannah Lindqvist').first()).toBeVisible();
});
