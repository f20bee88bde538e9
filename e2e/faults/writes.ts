import { type Locator, type Page, type Request, type Route, expect as expectNow } from '@playwright/test';
import { sessionOf } from '../session.ts';
import { settle } from '../settle.ts';
import { test } from '../test.ts';

/** A button or tab by its name, or any element. */
type Tap = string | RegExp | ((page: Page) => Locator);

export interface Write {
  /** The user who signs in. The owner by default, or null for a visitor. */
  readonly who?: string | null;
  /** The code of the request. */
  readonly sends: string;
  /** The address to start from, if it isn't the first tab. */
  readonly at?: string;
  /** Opens the page of the form, if it can't be reached by taps. */
  readonly open?: (page: Page) => Promise<unknown>;
  /** The taps that lead to the form or list. */
  readonly to?: readonly Tap[];
  /** The form or list, which must keep its content after an error. */
  readonly form: string;
  /** The values to fill in, by label. True ticks a box. */
  readonly fill?: Readonly<Record<string, string | true>>;
  /** For forms that edit a record: what another user changes in the same record, by label. */
  readonly elsewhere?: Readonly<Record<string, string | true>>;
  /** Other steps that are needed before sending. */
  readonly also?: (form: Locator, page: Page) => Promise<unknown>;
  /** The taps that send the form, repeated after each error. The last one sends. */
  readonly taps?: readonly Tap[];
  /**
   * Set if this adds a record: after a lost reply, the app asks whether to send it again. This is after the first tap,
   * or after the given number.
   */
  readonly adds?: true | number;
  /** For actions that can only be done once: the message of the service if it is sent again. */
  readonly done?: RegExp;
  /** Sends the request without a tap, e.g. by choosing a photo. */
  readonly act?: (page: Page) => Promise<unknown>;
}

/** An entry in the menu of a row. */
export const inMenu = (name: string) => (page: Page) => page.getByRole('menuitem', { name, exact: true });

/** Opens the menu of a row, unless it has stayed open after a refusal. */
export const menuOf = (row: (page: Page) => Locator) => (page: Page) =>
  row(page).or(page.locator('app-action-menu h2')).last();

type Fault = (route: Route, code: string) => Promise<void>;

const FAULTS: Readonly<Record<string, Fault>> = {
  refused: (route, message) =>
    route.fulfill({ json: { message, error: true, error_message: 'Not today', result: {} } }),
  'refused in the payload': (route, message) =>
    route.fulfill({ json: { message, result: { [message]: { error: 'Not today' } } } }),
  'answered with a 500': (route) => route.fulfill({ status: 500, body: 'Something went wrong' }),
  'answered with a web page': (route) => route.fulfill({ contentType: 'text/html', body: '<p>Hello</p>' }),
  'cut off': (route) => route.abort('internetdisconnected'),
};

// An error in one case doesn't hide those in the next.
const expect = expectNow.configure({ soft: true, timeout: 5000 });

const LOADERS = 'app-loader-component:visible, .main-button .spinner:visible';

/**
 * Tests each request with nine faults: the five above, a lost reply, an ended session, a double tap, and a double tap
 * on a phone that is too busy to react to the first one. The app must show a message, keep all input, hide the loading
 * indicator and succeed on the next try. A double tap must only send one request.
 */
export function writes(table: Readonly<Record<string, Write>>): void {
  for (const [name, write] of Object.entries(table)) {
    const url = addressOf(write);

    test(`${name}: shows every error, then is sent once`, async ({ page, signIn }) => {
      const form = await reach(page, write, signIn);
      const before = await contentOf(form);
      let next = write;
      for (const [fault, answer] of Object.entries(FAULTS)) {
        await page.route(url, (route) =>
          isRead(route.request()) ? route.continue() : answer(route, write.sends),
        );
        await send(page, next);
        if (!fault.startsWith('refused')) next = again(write);
        await expect(page.locator('.toast-danger'), `${fault}: an error is shown`).toBeVisible();
        await expect(page.locator(LOADERS), `${fault}: no loading indicator`).toHaveCount(0);
        await expect.poll(() => contentOf(form), `${fault}: the input is kept`).toEqual(before);
        await page.unroute(url);
        await page.evaluate(() => document.querySelector('.korvanta-toast')?.remove());
      }
      await expectSentOnce(page, next);
    });

    test(`${name}: exists once after a lost reply`, async ({ page, signIn }) => {
      await reach(page, write, signIn);
      let isLost = false;
      await page.route(url, async (route) => {
        if (isLost || isRead(route.request())) return route.continue();
        isLost = true;
        await route.fetch();
        return route.abort('internetdisconnected');
      });
      await send(page, write);
      const refusal = page.locator('.toast-danger');
      const success = page.locator('.toast-info');
      await expect(refusal.or(success), 'a message is shown').toBeVisible();
      // The app has checked by itself whether the request was successful.
      if (await success.isVisible()) return void (await leave(page));
      await page.evaluate(() => document.querySelector('.korvanta-toast')?.remove());
      await expect(page.locator(LOADERS), 'no loading indicator').toHaveCount(0);
      // If the list has reloaded, it already shows the change, and there is nothing left to tap.
      page.setDefaultTimeout(4000);
      const reply = page.waitForResponse(url).catch(() => undefined);
      const isSent = await send(page, again(write)).then(
        () => true,
        () => false,
      );
      if (isSent) await reply;
      await expect(page.locator(LOADERS), 'no loading indicator after the second try').toHaveCount(0);
      // Check this now, as messages disappear.
      const told = (await refusal.allInnerTexts()).filter((text) => !write.done?.test(text));
      expect(told, 'no error on the second try').toEqual([]);
      await leave(page);
    });

    if (!write.act)
      test(`${name}: is sent once after a double tap on a busy phone`, async ({ page, signIn }) => {
        await reach(page, write, signIn);
        await expectSentOnce(page, write, true);
      });

    if (write.elsewhere)
      test(`${name}: keeps changes by another user, or asks`, async ({ page, browser, service, signIn }) => {
        const { who = 'owner@example.com', fill = {}, elsewhere = {} } = write;
        /** Opens the form on another phone, which has no drafts. */
        const reachElsewhere = async (typed: Readonly<Record<string, string | true>> = {}) => {
          const storageState = await sessionOf(service.url, who ?? '');
          const other = await (await browser.newContext({ storageState })).newPage();
          return reach(other, { ...write, fill: typed }, async () => void (await other.goto('/')));
        };
        const save = async (on: Page, act = () => send(on, write)) => {
          const reply = on.waitForResponse(url);
          await act();
          await reply;
          await expectNow(on.locator(LOADERS)).toHaveCount(0);
        };

        await reach(page, write, signIn);
        await save((await reachElsewhere(elsewhere)).page());
        await save(page);
        const both = { ...elsewhere, ...fill };
        await expectFields(await reachElsewhere(), both);

        const [label = '', value] = Object.entries(fill)[0] ?? [];
        // If both tick the same box, there is no conflict.
        if (value === true) return void (await leave(page));
        const [mine, theirs] = [`${value}1`, `${value}2`];
        await reach(page, { ...write, fill: { [label]: mine } }, signIn);
        await save((await reachElsewhere({ [label]: theirs })).page());
        await send(page, write);
        const question = page.getByRole('alertdialog', { name: 'Changed by somebody else' });
        const field = label.replace(/ ?\(.*/, '');
        await expect(question, 'asks about the field changed by both users').toContainText(field);
        await save(page, () => question.getByRole('button', { name: 'Keep theirs' }).click());
        await expectFields(await reachElsewhere(), { ...both, [label]: theirs });
        await leave(page);
      });

    if (write.who !== null)
      test(`${name}: leads to the login page if the session has ended`, async ({ page, signIn }) => {
        await reach(page, write, signIn);
        const json = {
          message: write.sends,
          error: 'Login session has expired.',
          error_code: 403,
          result: {},
        };
        await page.route(url, (route) =>
          isRead(route.request()) ? route.continue() : route.fulfill({ json }),
        );
        await send(page, write);
        await expect(page).toHaveURL(/authentication-login/);
        await expect(page.locator('.toast-danger'), 'a message is shown').toBeVisible();
        await expect(page.locator('ion-modal, ion-alert'), 'no dialog covers the login page').toHaveCount(0);
        await expect(page.locator(LOADERS), 'no loading indicator').toHaveCount(0);
        await leave(page);
      });
  }
}

/** Requests that read the same code aren't affected. */
const addressOf = ({ sends }: Write) => new RegExp(`/data/(set|delete)/${sends}/`);

/** Some codes also read with a write request, and a refund first asks for its consequences. */
const isRead = (request: Request) =>
  /"(mode|action)":"get(_details)?"|"end_sold":"ask"/.test(request.postData() ?? '');

const find = (page: Page, tap: Tap): Locator => {
  if (typeof tap === 'function') return tap(page);
  const name = { name: tap, exact: true };
  return page.getByRole('button', name).or(page.getByRole('tab', name)).filter({ visible: true }).last();
};

const fieldOf = (form: Locator, label: string) =>
  form.getByLabel(label).and(form.page().locator('input, select, textarea')).first();

async function reach(
  page: Page,
  { who = 'owner@example.com', at, open, to = [], form, fill = {}, also }: Write,
  signIn: (email: string) => Promise<void>,
): Promise<Locator> {
  if (who) await signIn(who);
  if (at) await page.goto(at);
  await open?.(page);
  for (const tap of to) await find(page, tap).click();
  const found = page.locator(form);
  await expectNow(found).toBeVisible();
  await expectNow(page.locator(LOADERS)).toHaveCount(0);
  for (const [label, value] of Object.entries(fill)) {
    const field = fieldOf(found, label);
    if (value === true) await field.check();
    else if (await field.evaluate((element) => element.localName === 'select'))
      await field.selectOption(value);
    else await field.fill(value);
  }
  await also?.(found, page);
  // Numbers are formatted when the field loses the focus. Remove earlier messages, which aren't about this request.
  await page.evaluate(() => {
    (document.activeElement as HTMLElement | null)?.blur();
    document.querySelector('.korvanta-toast')?.remove();
  });
  await settle(page);
  return found;
}

const expectFields = async (form: Locator, fields: Readonly<Record<string, string | true>>) => {
  for (const [label, value] of Object.entries(fields))
    if (value === true) await expect(fieldOf(form, label), label).toBeChecked();
    else await expect(fieldOf(form, label), label).toHaveValue(new RegExp(`^${value}`));
};

/** The texts and input in the form, or null if it is closed. Some forms add that they aren't saved yet. */
const contentOf = (form: Locator) =>
  form.evaluateAll(([element]) => {
    if (!element) return null;
    const fields = [...element.querySelectorAll<HTMLInputElement>('input, select, textarea')];
    return {
      text: (element as HTMLElement).innerText.replace(/^Not saved yet.*/m, '').replace(/\s+/g, ' '),
      typed: fields.map((field) => (/checkbox|radio/.test(field.type) ? field.checked : field.value)),
      pictures: [...element.querySelectorAll('img')].map(({ src }) => src),
    };
  });

const again = (write: Write): Write =>
  write.adds
    ? { ...write, taps: write.taps?.toSpliced(Number(write.adds), 0, /^(Save|Send) again$/) }
    : write;

async function send(
  page: Page,
  { taps = [], act }: Write,
  last = (button: Locator): Promise<unknown> => button.click(),
): Promise<void> {
  for (const [place, tap] of taps.entries()) {
    const button = find(page, tap);
    await (act || place < taps.length - 1 ? button.click() : last(button));
  }
  await act?.(page);
}

async function expectSentOnce(page: Page, write: Write, isBusy = false): Promise<void> {
  let sent = 0;
  const url = addressOf(write);
  await page.route(url, async (route) => {
    if (!isRead(route.request())) sent++;
    await new Promise((done) => setTimeout(done, 400));
    await route.continue();
  });
  const reply = page.waitForResponse((response) => url.test(response.url()) && !isRead(response.request()));
  await send(page, write, (button) => tapTwice(button, isBusy));
  await reply;
  await expect(page.locator(LOADERS), 'no loading indicator').toHaveCount(0);
  await expect(page.locator('.toast-danger'), 'no error').toHaveCount(0);
  expect(sent, 'number of requests').toBe(1);
  await leave(page);
}

/** Taps twice, as quickly as people do. If the phone is busy, it draws nothing in between. */
async function tapTwice(button: Locator, isBusy: boolean): Promise<void> {
  const page = button.page();
  await button.click({ trial: true });
  const { x, y, width, height } = (await button.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  const phone = await page.context().newCDPSession(page);
  const work: Promise<unknown>[] = [];
  if (isBusy) {
    const busy = () => {
      const end = performance.now() + 600;
      while (performance.now() < end);
    };
    work.push(page.evaluate(busy));
    await new Promise((done) => setTimeout(done, 100));
  }
  for (let tap = 0; tap < 2; tap++) {
    work.push(phone.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints }));
    work.push(phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }));
    await new Promise((done) => setTimeout(done, 90));
  }
  await Promise.all(work);
}

/** Skips the accessibility check at the end of a test, which would only take time here. */
const leave = (page: Page) => page.goto('about:blank');
