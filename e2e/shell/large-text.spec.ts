/*
 * Enlarges the text of the app up to twice its size on narrow screens and checks that it stays
 * readable: nothing cut off, no words broken, no overlaps, and buttons within reach. The tests
 * open a view, set the text size on the body and then measure in the browser, either by comparing
 * scroll size with client size or by taking the rectangles of the text itself. Layout follows a
 * change of size with a delay, so measurements are polled or come after `settle` or `resize`. The
 * last two tests deal with the position of tabs instead.
 */
import type { Locator, Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { brokenWords } from '../broken-words.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { weekdayOf } from '../../src/app/core/records/plain-days.ts';
import { dayAhead } from '../days.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { OWN_TRAINING, openTraining, planIn } from '../workouts/training.ts';

// Browsers only enlarge text in mobile mode, as phones do.
test.use({ isMobile: true });

/**
 * Handed to the browser as an argument, because code in `evaluate` can't see the constants of this
 * module. Elements with initials are reported by their data attribute if they have no text.
 */
const WORDS =
  '.title .line, .label, .row-title, .tile-button b, .amount, .main-button, .heading, [data-initials]';

/** Enlarged text adapts to the new width one frame later. */
async function resize(page: Page, width: number, height: number): Promise<void> {
  await page.setViewportSize({ width, height });
  // Without this wait, a measurement could still see the text laid out for the former width.
  await settle(page);
}

/** The texts that are cut off. */
const cutTexts = (page: Page) =>
  page.evaluate(
    (words) =>
      [...document.querySelectorAll<HTMLElement>(words)]
        .filter((element) => element.checkVisibility() && element.clientWidth)
        .filter(
          ({ scrollWidth, clientWidth, scrollHeight, clientHeight }) =>
            scrollWidth > clientWidth + 1 || scrollHeight > clientHeight + 3,
        )
        .map(({ innerText, dataset }) => innerText || dataset['initials']),
    WORDS,
  );

test('large text cuts off no title, total, tab or dialog button', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // The style belongs to the loaded document. It survives moving about within the app but not a
  // `goto`, after which it has to be set again.
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '160%'));
  const home = page.locator('app-dashboard-upcoming');
  // An empty page has no cut texts either, so the rows must be there before the check means
  // anything.
  await expect(home.locator('.row-title').first()).toBeVisible();
  // `cutTexts` tolerates one pixel in width and three in height: in a box 100 pixels wide, text of
  // 101 passes and text of 102 is reported. Hidden elements and those without a client width are
  // left out.
  await expect.poll(() => cutTexts(page)).toEqual([]);

  await home.locator('.row-opener').first().click();
  await page.getByRole('menuitem', { name: 'Cancel' }).click();
  const dialog = page.locator('app-event-cancel-component');
  // A low screen, on which a dialog with large text is most likely to push its buttons out of
  // sight.
  await page.setViewportSize({ width: 390, height: 560 });
  await expect(dialog.getByRole('button', { name: 'Back' })).toBeInViewport({ ratio: 0.9 });
  await dialog.getByRole('button', { name: 'Back' }).click();
  await expect(dialog).toHaveCount(0);

  await page.getByRole('tab', { name: 'Summary' }).click();
  await expect(page.locator('app-dashboard-summary').getByText('$').first()).toBeVisible();
  await expect.poll(() => cutTexts(page)).toEqual([]);
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(page.locator('app-clients-list .row-title').first()).toBeVisible();
  await expect.poll(() => cutTexts(page)).toEqual([]);
});

test('the largest text fits the title and tabs on the smallest phone', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await signIn('owner@example.com');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const linesOf = (texts: string) =>
    page.locator(texts).evaluateAll((elements) =>
      elements.map((element) => {
        // The box of an element says nothing about its lines, but a range around its content has a
        // rectangle for each piece of text. Pieces with the same rounded top count as one line.
        const range = document.createRange();
        range.selectNodeContents(element);
        const lines = [...range.getClientRects()];
        return {
          count: new Set(lines.map(({ top }) => Math.round(top))).size,
          left: Math.min(...lines.map(({ left }) => left)),
          right: Math.max(...lines.map(({ right }) => right)),
        };
      }),
    );
  // The index may find nothing while the heading is missing. The poll then sees `undefined` and
  // tries again.
  await expect.poll(async () => (await linesOf('h1 .line'))[0]?.count).toBe(1);
  await settle(page);
  const labels = await linesOf('ion-tab-button .label');
  // Neighbouring labels need a gap of more than one pixel: if one ends at 80, the next fails at 81
  // and passes at 82. The first label has no neighbour, so -9 stands in and its left edge must lie
  // beyond -8.
  for (const [at, { left }] of labels.entries())
    expect(left - (labels[at - 1]?.right ?? -9)).toBeGreaterThan(1);

  await page.getByRole('tab', { name: 'Reminders' }).click();
  await page.getByRole('button', { name: 'New reminder' }).click();
  await page.getByLabel('Reminder text').fill('Order towels');
  // Going back with unsaved text brings up the confirmation whose title is measured next.
  await page.goBack();
  const title = page.locator('.alert-title');
  await expect(title).toHaveText('Confirmation');
  await expect.poll(async () => (await linesOf('.alert-title'))[0]?.count).toBe(1);
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(title).toHaveCount(0);
});

test('the largest text breaks no word or price, and fits in dialogs', async ({ page, signIn, service }) => {
  const enlarge = () =>
    page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const written = (text: Locator) =>
    text.evaluate((element) => {
      // Measures the text and not its element, since a button or label can be wider than the words
      // in it.
      const range = document.createRange();
      range.selectNodeContents(element);
      const { left, right } = range.getBoundingClientRect();
      const lines = new Set([...range.getClientRects()].map(({ top }) => Math.round(top))).size;
      return { left, right, lines };
    });
  await page.setViewportSize({ width: 360, height: 800 });
  await page.goto('/authentication-login');
  await enlarge();
  const forgotten = page.getByRole('button', { name: 'Forgot password?' });
  const label = page.getByText('Password', { exact: true });
  // The order matters: the loop ends at 360 pixels, the width for which the three lines of the
  // title below are expected.
  for (const width of [320, 360]) {
    await resize(page, width, 800);
    expect((await written(forgotten)).left).toBeGreaterThan((await written(label)).right);
  }
  await forgotten.click();
  await page.getByRole('button', { name: 'Client' }).click();
  const title = page.getByRole('heading', { name: 'Forgot your password?' });
  // The title has three words, so more than three lines would mean that a word was broken.
  await expect.poll(async () => (await written(title)).lines).toBe(3);

  // Class and booking are made directly at the service, so that the client finds a paid booking on
  // signing in.
  const visitor = new Visitor(service.url);
  const paid = newClass({ date: dayAhead(3), description: 'Dawn Circuit' });
  const { id } = await save(await visitor.signIn('owner@example.com'), paid);
  const client = await visitor.signIn('client@example.com');
  await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  await signIn('client@example.com', '/tabs/bookings/my-booking');
  await enlarge();
  await page.getByText('Dawn Circuit').click();
  const info = page.locator('app-event-info');
  await expect.poll(async () => (await written(info.getByText('$20.00'))).lines).toBe(1);
  await info.getByRole('button', { name: 'Cancel this booking' }).click();
  const question = page.locator('.alert-message');
  await expect(question).toContainText('You get back $20.00.');
  // A difference of two pixels or more would mean that part of the message can only be reached by
  // scrolling.
  await expect.poll(() => question.evaluate((text) => text.scrollHeight - text.clientHeight)).toBeLessThan(2);
  // Answers No, so the booking isn't cancelled.
  await page.getByRole('button', { name: 'No', exact: true }).click();
});

test('the largest text fits store prices and balances on the smallest phone', async ({ page, signIn }) => {
  const enlarge = () =>
    page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await page.setViewportSize({ width: 320, height: 640 });
  await signIn('client@example.com', '/tabs/stores');
  await page.getByRole('button', { name: /^Products/ }).click();
  await page.getByRole('button', { name: 'Training gear' }).click();
  await enlarge();
  const price = page.locator('app-stores-product-list .price').first();
  await expect(price).toBeVisible();
  await settle(page);
  const lines = await price.evaluate((element) => {
    const range = document.createRange();
    // Takes the first child of the price alone, so that further content of the element doesn't add
    // rectangles. One rectangle then means one line.
    range.selectNodeContents(element.firstChild as Node);
    return range.getClientRects().length;
  });
  expect(lines).toBe(1);

  // This loads a new document, which is why the text is enlarged a second time below.
  await page.goto('/tabs/payments');
  await page.getByRole('button', { name: 'Make Payment' }).click();
  await enlarge();
  const owed = page.locator('app-money-tiles div', { hasText: 'Amount due' });
  await expect(owed).toContainText('$');
  // Zero means that the content is no wider than its tile.
  await expect.poll(() => owed.evaluate((tile) => tile.scrollWidth - tile.clientWidth)).toBe(0);
});

test('the largest text leaves room for number fields', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openTraining(page);
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add Workout Plan' }).click();
  const form = page.locator('app-assign-workout-plan');
  await form.getByLabel('Start date').fill('2030-03-04');
  await form.getByRole('switch', { name: 'Repeat' }).check();
  const frequency = form.getByLabel('Frequency');
  await frequency.fill('12');
  // The scroll width of an input exceeds its client width when the value doesn't fit. One pixel is
  // allowed for rounding.
  await expect
    .poll(() => frequency.evaluate((field) => field.scrollWidth - field.clientWidth))
    .toBeLessThan(2);
});

test('the figures of a nutrition plan stay apart at twice the text size', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await page.getByRole('button', { name: 'Lean and strong' }).click();
  const rowOf = (figures: string) => page.locator('app-nutrition-details-modal').locator(figures);
  const totals = rowOf('app-plan-summary .sum .value');
  const food = rowOf('.food >> nth=0').locator('.columns > span');
  // Waits for a total with a thousands separator, so that the plan has loaded and a long figure is
  // among those measured.
  await expect(totals.first()).toHaveText(/\d,\d/);
  for (const width of [390, 320]) {
    await resize(page, width, 844);
    for (const figures of [totals, food]) {
      // Lists the left and right edge of the figures in reading order. If none overlap, the list
      // is already sorted: 10, 50, 48, 90 would fail, because the second figure starts before the
      // first has ended.
      const edges = await figures.evaluateAll((all) =>
        all.map((figure) => figure.getBoundingClientRect()).flatMap(({ left, right }) => [left, right]),
      );
      // Four figures have eight edges. The count matters because an empty list would also be in
      // order.
      expect(edges).toHaveLength(8);
      expect(edges).toEqual(edges.toSorted((one, other) => one - other));
    }
  }
});

test('the largest text keeps days and labels apart on the smallest phone', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await signIn('client@example.com', OWN_TRAINING);
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await planIn(page).click();
  await page.getByRole('button', { name: 'Start workout' }).click();
  await page.getByRole('button', { name: 'Completed date' }).click();
  const row = page.locator('app-qz-workout-client-record-date app-field');
  // The values of a `DOMRect` are getters on its prototype, so `toJSON` is needed to bring them
  // out of the browser as a plain object.
  const boxOf = (part: string) =>
    row.locator(part).evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect);
  await expect(row.locator('.text')).toBeVisible();
  await settle(page);
  const [words, day] = [await boxOf('.label'), await boxOf('.text')];
  // The day has to stand below its label, not beside it, and end within the 320 pixels of the
  // screen.
  expect(day.top).toBeGreaterThanOrEqual(words.bottom);
  expect(day.right).toBeLessThan(320);
});

test('the largest text fits weekdays, names and choices on the smallest phone', async ({
  page,
  signIn,
  owner,
}) => {
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  // Picks weekday 1 of the current count: if today is weekday 3, 1 - 3 gives two days back, and on
  // weekday 0 it gives tomorrow.
  const date = dayAhead(1 - weekdayOf(dayAhead()));
  await save(owner, newClass({ date, time: '05:00', description: 'Conditioning', trainer_id }));
  await page.setViewportSize({ width: 320, height: 640 });
  await signIn('owner@example.com', '/tabs/calendar');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await page.getByRole('tab', { name: 'Week' }).click();
  // Measures just the first child of each element, so that further content, which may stand on its
  // own line, isn't counted.
  const firstWords = (texts: Locator) =>
    texts.evaluateAll((all) =>
      all.map(({ firstChild }) => {
        const range = document.createRange();
        range.selectNodeContents(firstChild as Node);
        const { left, right } = range.getBoundingClientRect();
        return { left, right, lines: range.getClientRects().length };
      }),
    );
  await settle(page);
  const days = await firstWords(page.locator('app-period-bar .days > *'));
  expect(days).toHaveLength(7);
  // As with the tab labels, but with a gap of more than two pixels. The first day is compared with
  // -9, so it has to start beyond -7.
  for (const [at, { left }] of days.entries()) expect(left - (days[at - 1]?.right ?? -9)).toBeGreaterThan(2);
  const name = page.locator('app-calendar .row-opener', { hasText: 'Conditioning' });
  await expect(name).toBeVisible();
  await expect.poll(async () => (await firstWords(name))[0]?.lines).toBe(1);

  await page.getByRole('button', { name: 'New booking', exact: true }).click();
  const service = page.locator('app-event').getByLabel('Service');
  await expect(service).toContainText('No session template');
  await expect.poll(async () => (await service.boundingBox())?.x).toBeGreaterThanOrEqual(16);
});

test('the largest text breaks no word or amount of a client on the smallest phone', async ({
  page,
  signIn,
}) => {
  await page.setViewportSize({ width: 320, height: 640 });
  await signIn('owner@example.com', '/clients-list');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const family = page.locator('app-clients-list .row', { hasText: 'Daniel Okafor' });
  await family.scrollIntoViewIfNeeded();
  expect(await brokenWords(family)).toEqual([]);
  await family.getByRole('button', { name: 'Daniel Okafor' }).click();
  const client = page.locator('app-clients-setting');
  await client.getByRole('button', { name: 'Summary' }).click();
  const summary = page.locator('app-clients-summary');
  await summary.getByRole('tab', { name: 'Payments' }).click();
  // The figures must have arrived before they are searched for broken words, or an empty result
  // would prove nothing.
  await expect(summary.getByText('Total charged')).toBeVisible();
  expect(await brokenWords(summary.locator('app-figures'))).toEqual([]);
  await summary.getByRole('button', { name: 'Back' }).click();
  await client.getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Memberships' }).click();
  await page.getByRole('button', { name: 'Add membership' }).click();
  await page.locator('app-services-membership-list').getByText('Strength year').click();
  const period = page.getByLabel('Sessions per');
  await expect.poll(async () => (await period.boundingBox())?.height).toBeLessThan(60);
});

test('the largest text fits in the buttons of a dialog', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signIn('owner@example.com', '/trainer-management');
  await page.getByRole('button', { name: 'Jess Tran' }).click();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  // Set while the dialog is already open, so its buttons have to adapt in place.
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const answers = page.getByRole('alertdialog').locator('.alert-button:not(.close)');
  // The list fixes number and order of the answers. The two zeros below rely on the number, and
  // the last tap relies on the first being the harmless one.
  await expect(answers).toHaveText(['No, go back', 'Permanently remove']);
  const cut = () => answers.evaluateAll((all) => all.map((one) => one.scrollWidth - one.clientWidth));
  await expect.poll(cut).toEqual([0, 0]);
  await answers.first().click();
  await expect(answers).toHaveCount(0);
});

test('the largest text keeps the choices for a series visible', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signIn('owner@example.com');
  await openTraining(page);
  await planIn(page).click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Remove/Unassign Workout' }).click();
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const question = page.locator('app-remove-recurring-workout');
  // At least nine tenths of the button must be on the screen without scrolling.
  await expect(question.getByRole('button', { name: 'Remove' })).toBeInViewport({ ratio: 0.9 });
  await question.getByRole('button', { name: 'Back' }).click();
  await expect(question).toHaveCount(0);
});

test('the largest text leaves room for a card number', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 800 });
  await signIn('owner@example.com');
  await openGateway(page, 'Stripe');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await page.locator('app-clients-stripe').getByRole('button', { name: 'New card' }).click();
  for (const [field, typed] of [
    ['Card number', '4242 4242 4242 4242'],
    ['Expiry date', '12 / 39'],
    ['Security code', '1234'],
  ] as const) {
    // The inputs are filled one after another and measured with their text in them, as an empty
    // field would fit at whatever size. The field name given to the poll shows in a failure which
    // one was too narrow.
    const input = page.getByLabel(field);
    await input.fill(typed);
    // The form is still growing with its text.
    await expect
      .poll(() => input.evaluate((element) => element.scrollWidth - element.clientWidth), field)
      .toBeLessThan(2);
  }
  const form = page.locator('app-payment-gateway-stripe-form-component');
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(form).toHaveCount(0);
});

test.describe('card numbers entered in the app', () => {
  // Inside `describe`, this setting applies to this group alone and leaves the tests outside with
  // their usual business.
  test.use({ business: { payment_gateway: 'ezidebit' } });

  test('fit completely in the largest text', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await openGateway(page, 'Ezidebit');
    await page.getByRole('button', { name: 'Add payment method' }).click();
    const number = page.getByLabel('Card number');
    await number.fill('4242 4242 4242 4242');
    await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
    for (const width of [390, 360, 320]) {
      await resize(page, width, 844);
      // Needs no poll, because `resize` has already waited for the new layout.
      expect(await number.evaluate((field) => field.scrollWidth - field.clientWidth)).toBeLessThan(2);
    }
  });
});

test('the largest text fits the hours of a day and the figures of a set', async ({ page, signIn, owner }) => {
  const enlarge = () =>
    page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  // Days without events show no hours.
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  await save(owner, newClass({ date: dayAhead(), time: '05:00', trainer_id }));
  await signIn('owner@example.com', '/tabs/calendar');
  await page.getByRole('tab', { name: 'Day' }).click();
  await enlarge();
  const day = page.locator('app-calendar-day');
  // `side` is passed along as an argument, since the function runs in the browser, where the
  // variable doesn't exist.
  const edge = async (part: string, side: 'left' | 'right') =>
    day.locator(part).evaluateAll((all, of) => all.map((one) => one.getBoundingClientRect()[of]), side);
  // Also guards the comparison below: the maximum of an empty list is `-Infinity`, which is less
  // than every real edge.
  await expect(day.locator('.hour span')).toHaveCount(24);
  await settle(page);
  // The hour that reaches furthest to the right must still end before the first column of tiles
  // begins.
  expect(Math.max(...(await edge('.hour span', 'right')))).toBeLessThan((await edge('.tiles', 'left'))[0]);

  await signIn('client@example.com', OWN_TRAINING);
  await planIn(page).click();
  await page.getByRole('button', { name: 'Start workout' }).click();
  const figure = page.locator('app-set-table td input').first();
  await expect(figure).toBeVisible();
  await enlarge();
  // An input doesn't report text that is higher than itself. This text is 48 pixels high.
  await expect.poll(() => figure.evaluate((field) => field.clientHeight)).toBeGreaterThanOrEqual(48);
  await resize(page, 320, 700);
  // A weight with a decimal needs more room than a plain figure, and it is tried at the narrowest
  // width.
  await figure.fill('102.5');
  expect(await figure.evaluate((field) => field.scrollWidth - field.clientWidth)).toBeLessThan(2);
});

test('a tab selected from another page is visible when its page opens', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signIn('client@example.com');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  const tabs = page.getByRole('tablist');
  await tabs.getByText('Bookings').click();
  // Leaves the bookings on Classes, so that the later visit from the dashboard starts from another
  // tab and has to bring My Bookings into view.
  await page.getByRole('tab', { name: 'Classes' }).click();
  await expect(page).toHaveURL(/bookings\/classes/);
  await tabs.getByText('Dashboard').click();
  await page.locator('app-dashboard-client').getByText('Classes', { exact: true }).click();
  await expect(page.getByRole('tab', { name: 'My Bookings' })).toBeInViewport({ ratio: 0.95 });
});

test('a visible tab stays under the finger, so that a second tap hits it again', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await signIn('client@example.com', '/tabs/bookings');
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  // Without smooth scrolling, a tab strip that moves does so at once, and the second measurement
  // can't catch it halfway.
  await page.addStyleTag({ content: '* { scroll-behavior: auto !important }' });
  const tab = page.getByRole('tab', { name: 'Classes' });
  await settle(page);
  const place = await tab.boundingBox();
  await tab.tap();
  await expect(tab).toHaveAttribute('aria-selected', 'true');
  await settle(page);
  // Compared with the place before the tap. If selecting the tab had scrolled the strip, a second
  // tap at the same spot could hit its neighbour.
  expect((await tab.boundingBox())?.x).toBe(place?.x);
});
