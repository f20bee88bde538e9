/*
 * Drives the client's booking pages in a browser while something they depend on changes: a package
 * is bought, its last credit is used, the class gets another room or an answer is lost. The tests
 * for classes save one as the owner, sign in on the page, confirm the booking and then compare the
 * page's messages with what the service holds. Where partnerOf is used, it runs before the page
 * signs in, because it clears the family's packages and puts a new one on sale. The functions it
 * returns then buy outside the page and report the payments made since.
 */
import type { Page, Route } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { unchangedEvent, between, idsIn, newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead as day } from '../days.ts';
import { expect, test } from '../test.ts';

const CLIENT = 'client@example.com';
const PASS = 'Class pass';

interface Named {
  readonly id: string;
  readonly name: string;
}

/** Signs in as the other parent. The family has no packages yet, and the store sells one for classes. */
async function partnerOf(url: string, owner: Visitor, count_classes = 5) {
  // This is a second session of the same client account, so what it buys reaches the service
  // without the open page being told.
  const partner = await new Visitor(url).signIn(CLIENT);
  const held = async (): Promise<Record<'packages' | 'memberships', Record<string, Named>>> =>
    partner.get('client_get_store_summary');
  const { packages, memberships } = await held();
  // Cancelling needs the owner's session, while the keys come from the client's summary. With the
  // old packages gone, buy can take the first package it finds as the new one.
  for (const package_client_id of Object.keys(packages))
    await owner.set('package_management', { mode: 'cancel', package_client_id });
  for (const membership_client_id of Object.keys(memberships))
    await owner.set('membership_management', { mode: 'cancel', membership_client_id });
  const [known]: object[] = await owner.get('services_packages');
  // The spread below puts these terms over those of an existing package. At 90 per purchase, taken
  // gives [90] after one purchase and [90, 90] after a purchase and one renewal.
  const terms = { name: PASS, count_classes, count_sessions: 0, total_cost: 90 };
  await owner.set('service_package', { ...known, ...terms, id: '' });
  const offered: (Named & { terms_key: string; price: number })[] = (await partner.get('client_store_data'))
    .packages;
  // If the store doesn't offer the package, all three values are undefined, and the purchase is
  // then sent without an item.
  const { id: item_id, terms_key, price: total } = offered.find(({ name }) => name === PASS) ?? {};
  const payments = async () => {
    const rows: { id: string; amount: number; is_payment?: unknown }[] = await partner.get(
      'client_transactions',
      { page: 1 },
    );
    return rows.filter(({ is_payment }) => is_payment);
  };
  // The ids of earlier payments are noted before anything is bought, so taken can leave them out
  // and return just the new amounts.
  const before = new Set((await payments()).map(({ id }) => id));
  return {
    partner,
    buy: async () => {
      const bought = await partner.set('client_store_buy_item', {
        item_id,
        mode: 'package',
        total,
        terms_key,
      });
      // A refused purchase is reported in the answer rather than thrown, so it has to be checked
      // here, or a test would go on without the package.
      expect(bought.error_message).toBeUndefined();
      return Object.values((await held()).packages)[0]?.id ?? '';
    },
    taken: async () => (await payments()).filter(({ id }) => !before.has(id)).map(({ amount }) => amount),
  };
}

/**
 * The given fields come last, so a test can replace the date or time as well as add a series. The
 * description has to stay, because openClass and booked look for it.
 */
const dawn = (fields: object = {}) =>
  newClass({ date: day(1), time: '05:00', description: 'Dawn Circuit', ...fields });
/**
 * The two element names differ by one word: this one is the page of a single class, the next one
 * the page for several dates.
 */
const booking = (page: Page) => page.locator('app-event-class-booking');
const dates = (page: Page) => page.locator('app-event-classes-booking');
/**
 * Only a dialog with the given text is answered. If the page asks about another price or package,
 * the click finds nothing and the test fails.
 */
const yes = (page: Page, text: string | RegExp) =>
  page.getByRole('alertdialog').filter({ hasText: text }).getByRole('button', { name: 'Yes' }).click();

const openClass = async (page: Page): Promise<void> => {
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  const rows = page.locator('app-bookings-classes app-event-item-component');
  await rows.filter({ hasText: 'Dawn Circuit' }).first().getByRole('button').first().click();
};

async function openDates(page: Page): Promise<void> {
  await openClass(page);
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  // The dates have to be listed before a test clicks them by position.
  await expect(dates(page).locator('app-event-item-component').first()).toBeVisible();
}

/** Visits the store, buys the package and returns to the booking. */
async function buyOnTheWay(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Buy from Store' }).click();
  await page.locator('app-stores-booking-menu').getByText('Packages').click();
  await page.locator('app-store-categories').getByText('Personal training').click();
  await page.getByRole('button', { name: `Buy ${PASS}` }).click();
  await page.locator('app-package-detail').getByText('Buy', { exact: true }).click();
  await yes(page, 'purchase this package');
}

/** The number of clients on each date. */
const booked = async (owner: Visitor): Promise<readonly number[]> => {
  // The longest series here ends on day(4), so this range covers it. Tests compare the counts by
  // position, one number for each date.
  const found = await between(owner, day(1), day(9));
  return found
    .filter(({ description }) => description === 'Dawn Circuit')
    .map((event) => idsIn(event).length);
};

test('a package just bought by a parent is used before the card', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  await save(owner, dawn());
  const { buy, taken } = await partnerOf(service.url, owner);
  await signIn(CLIENT);
  await openClass(page);
  await expect(booking(page)).toContainText('will be charged $20.00');
  // The page has already rendered the $20.00 charge, so it still asks about the card when the
  // booking is confirmed.
  await buy();
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await yes(page, '$20.00');
  // The first confirmation books nothing and takes no money. It reveals the package with all 5
  // credits, and the second confirmation uses one of them, which leaves the $90 purchase as the
  // only payment.
  await expect(page.getByText(`You can now book this class with ${PASS}.`)).toBeVisible();
  await expect(booking(page)).toContainText(`${PASS} (5 left)`);
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page.getByText('Class booked')).toBeVisible();
  expect([await taken(), await booked(owner)]).toEqual([[90], [1]]);
});

test('a package bought while booking pays for all dates', async ({ page, signIn, owner, service }) => {
  // The series runs daily from day(1) to day(4), which makes four dates at $20.00 and the $80.00
  // expected below.
  await save(owner, dawn({ repeat_type: 'daily', repeat_end: day(4) }));
  const { taken } = await partnerOf(service.url, owner);
  await signIn(CLIENT);
  await openDates(page);
  await expect(page.getByRole('button', { name: 'Make a payment $80.00' })).toBeVisible();
  await buyOnTheWay(page);
  const loseAnswer = async (route: Route) => {
    // The service carries out the booking, but the page never gets the answer. As this happens
    // only once, a repeated request gets through, and it must not book or charge a second time.
    await route.fetch();
    await route.abort();
  };
  await page.route('**/set/client_do_class_booking/', loseAnswer, { times: 1 });
  await dates(page).getByRole('button', { name: 'Book class' }).click();
  await yes(page, `with ${PASS} (4 left)`);
  await expect(dates(page).getByText('Booked in')).toHaveCount(4);
  expect([await taken(), await booked(owner)]).toEqual([[90], [1, 1, 1, 1]]);
});

// Both cases start with one credit left. With 5 credits per renewal, the first date triggers one
// renewal and the second uses a renewed credit: [90, 90] with the purchase. With 1 credit per
// renewal, the second date uses up the renewed credit as well, so there are three payments.
for (const [credits, taken] of [
  [5, [90, 90]],
  [1, [90, 90, 90]],
] as const)
  test(`two dates on the last of ${credits} credits pay each renewal once`, async ({
    page,
    signIn,
    owner,
    service,
  }) => {
    await save(owner, dawn({ repeat_type: 'daily', repeat_end: day(2) }));
    const partner = await partnerOf(service.url, owner, credits);
    const package_client_id = await partner.buy();
    const manage = (fields: object) => owner.set('package_management', { package_client_id, ...fields });
    // This sets the credits that remain, not the size of the package, so a renewal still brings
    // the full number.
    await manage({ mode: 'update_credits_count', event_type: 'classes', credits_count: 1 });
    await manage({ mode: 'renew', renew: true, collect_pay_for_auto_renew: 1 });
    await signIn(CLIENT);
    await openDates(page);
    // The second date is opened first and the first one last, so both are chosen and the first is
    // the last one clicked.
    for (const nth of [1, 0]) await dates(page).locator('app-event-item-component').nth(nth).click();
    const renewal = `${PASS} will then renew, and $90.00 will be taken from the stored credit card.`;
    await expect(dates(page)).toContainText(renewal);
    await dates(page).getByRole('button', { name: 'Book class' }).click();
    const question = page.getByRole('alertdialog').filter({ hasText: `with ${PASS} (${credits} left)` });
    // With 1 credit, this date uses up the renewed package and the question has to announce
    // another renewal. With 5, credits remain and it must not.
    await expect(question.getByText(renewal)).toHaveCount(credits === 1 ? 1 : 0);
    await question.getByRole('button', { name: 'Yes' }).click();
    await expect(dates(page).getByText('Booked in')).toHaveCount(2);
    expect([await partner.taken(), await booked(owner)]).toEqual([taken, [1, 1]]);
  });

test('a class in another room can be booked after seeing the new room', async ({ page, signIn, owner }) => {
  const event = await save(owner, dawn());
  const rooms: Named[] = await owner.get('eventslocations');
  const room = rooms.find(({ name }) => name === 'Studio 1');
  await signIn(CLIENT);
  await openClass(page);
  // An option is chosen before the room changes, so the missing choice isn't what stops the
  // confirmation.
  await booking(page).getByRole('radio', { name: 'Use Package' }).check();
  await save(owner, unchangedEvent(event, { location_id: room?.id }));
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  // The time is still 5:00 AM and only the room differs, yet the message names both. Nothing is
  // booked until the client confirms again.
  await expect(page.getByText(/^This class has been moved to .*, 5:00 AM, Studio 1\.$/)).toBeVisible();
  await expect(booking(page)).toContainText('Studio 1');
  await page.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page.getByText('Class booked')).toBeVisible();
});

test.describe('with bank payments that take a few days', () => {
  test.use({ business: { payment_gateway: 'gocardless' } });

  test("a class isn't charged in addition to the package bought for it", async ({
    page,
    signIn,
    owner,
    service,
  }) => {
    await save(owner, dawn());
    const { partner, taken } = await partnerOf(service.url, owner);
    // The account is added before the page signs in, so the page can offer it and select it by
    // default.
    await partner.set('gc_add_bank_account', {
      account_holder_name: 'Ada',
      account_number: '10492211',
      bsb1: '062',
      bsb2: '000',
    });
    await signIn(CLIENT);
    await openClass(page);
    await expect(booking(page).getByRole('radio', { name: /bank account/ })).toBeChecked();
    await buyOnTheWay(page);
    await expect(booking(page)).toContainText(
      `You can book with ${PASS} once you have paid what you owe. Bank payments take a few days.`,
    );
    // If the bank account stayed selected, the next confirmation would charge the class on top of
    // the package.
    await expect(booking(page).getByRole('radio', { name: /bank account/ })).not.toBeChecked();
    expect(await taken()).toEqual([90]);
  });
});

test.describe('if only PayPal is accepted', () => {
  test.use({ business: { payment_gateway: null } });

  test('a date removed from the purchase can be booked separately', async ({
    page,
    signIn,
    owner,
    service,
  }) => {
    await setPaypal(owner);
    await save(
      owner,
      dawn({ repeat_type: 'daily', repeat_end: day(2), restrict_booking_opts: 'payment_only' }),
    );
    // Its result isn't needed here. The call matters because it cancels the family's packages and
    // memberships.
    await partnerOf(service.url, owner);
    await signIn(CLIENT);
    await openDates(page);
    // This takes the first date out of the joint purchase. It can then be booked on its own for
    // $20.00, and the second date stays empty: [1, 0].
    await dates(page).locator('.tick').first().click();
    // Waiting starts before the click, because a popup that opens earlier than the wait would be
    // missed.
    const opened = page.waitForEvent('popup');
    await dates(page).getByRole('button', { name: 'Book class' }).click();
    const checkout = await opened;
    await expect(checkout.getByText('$20.00')).toBeVisible();
    await checkout.getByText('Pay', { exact: true }).click();
    await expect(page.getByText('Class booked')).toBeVisible();
    expect(await booked(owner)).toEqual([1, 0]);
  });

  test('a session can be paid for', async ({ page, signIn, owner, service }) => {
    await setPaypal(owner);
    await owner.set('client_area_settings', { signup_session_pay_options: 'force_payments' });
    const { taken } = await partnerOf(service.url, owner);
    await signIn(CLIENT);
    await page.getByRole('tab', { name: 'Bookings' }).click();
    await page.getByRole('tab', { name: 'Sessions' }).click();
    // The same day of the next month is still free.
    await page.getByRole('button', { name: 'Next' }).click();
    await page.locator('.slot').filter({ hasText: '02:00PM' }).click();
    await page.getByRole('button', { name: 'Confirm' }).click();
    const opened = page.waitForEvent('popup');
    await page.getByRole('button', { name: 'Book session' }).click();
    await (await opened).getByText('Pay', { exact: true }).click();
    await expect(page.getByText('Session has been booked')).toBeVisible();
    // A single payment of 80 proves that the session was charged once, through the popup.
    expect(await taken()).toEqual([80]);
  });
});
