import { type Locator, type Page, type Request, type Route, expect as expectNow } from '@playwright/test';
import { sessionOf } from '../session.ts';
import { test } from '../test.ts';

/** A button or tab by its name, or any element. */
type Tap = string | RegExp | ((page: Page) => Locator);

export interface Write {
  /** Who signs in: the owner unless told otherwise, nobody with null. */
  readonly who?: string | null;
  /** The code that goes to the service. */
  readonly sends: string;
  /** The address at which it begins, when that isn't the first tab. */
  readonly at?: string;
  /** Opens the page of the form, when no taps lead there. */
  readonly open?: (page: Page) => Promise<unknown>;
  /** What is tapped on the way to the form or list. */
  readonly to?: readonly Tap[];
  /** The element of the form or list, from which a fault may take nothing. */
  readonly form: string;
  /** What is filled in, by label; true ticks a box. */
  readonly fill?: Readonly<Record<string, string | true>>;
  /** For an editor: what somebody else changes in the same record meanwhile, by label. */
  readonly elsewhere?: Readonly<Record<string, string | true>>;
  /** What else has to be there first. */
  readonly also?: (form: Locator, page: Page) => Promise<unknown>;
  /** From the form on, and again after each fault. The last one sends. */
  readonly taps?: readonly Tap[];
  /** It adds something: after a lost answer it is asked whether to send it again, after the first tap or so many. */
  readonly adds?: true | number;
  /** What can only be done once: how the service says that it is done, when it is sent again. */
  readonly done?: RegExp;
  /** What sends in place of a tap, such as a photo that is picked. */
  readonly act?: (page: Page) => Promise<unknown>;
}

/** An entry of the menu that a row opens. */
export const inMenu = (name: string) => (page: Page) => page.getByRole('menuitem', { name, exact: true });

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

// One fault shouldn't hide the next.
const expect = expectNow.configure({ soft: true, timeout: 5000 });

const LOADERS = 'app-loader-component:visible, .main-button .spinner:visible';

/**
 * Tries each write under nine faults: the five above, a lost answer after it was stored, an ended session, a second tap, and
 * a second tap on a phone that is too busy to show the first one's effect. The user has to be told, nothing typed may be
 * lost, no loader may stay, the next try has to work, and what is tapped twice has to be sent once.
 */
export function writes(table: Readonly<Record<string, Write>>): void {
  for (const [name, write] of Object.entries(table)) {
    const url = addressOf(write);

    test(`${name}: fails in every way, then is done once`, async ({ page, signIn }) => {
      const form = await reach(page, write, signIn);
      const before = await contentOf(form);
      let next = write;
      for (const [fault, answer] of Object.entries(FAULTS)) {
        await page.route(url, (route) =>
          isRead(route.request()) ? route.continue() : answer(route, write.sends),
        );
        await send(page, next);
        if (!fault.startsWith('refused')) next = again(write);
        await expect(page.locator('.toast-danger'), `${fault}: the user is told`).toBeVisible();
        await expect(page.locator(LOADERS), `${fault}: no loader stays`).toHaveCount(0);
        await expect.poll(() => contentOf(form), `${fault}: nothing is lost`).toEqual(before);
        await page.unroute(url);
        await page.evaluate(() => document.querySelector('.korvanta-toast')?.remove());
      }
      await expectSentOnce(page, next);
    });

    test(`${name}: is stored, but its answer gets lost`, async ({ page, signIn }) => {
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
      await expect(refusal.or(success), 'the user is told').toBeVisible();
      // It has asked by itself whether it was done.
      if (await success.isVisible()) return void (await leave(page));
      await page.evaluate(() => document.querySelector('.korvanta-toast')?.remove());
      await expect(page.locator(LOADERS), 'no loader stays').toHaveCount(0);
      // A list that has been read again shows that it is done: then there is nothing left to tap.
      page.setDefaultTimeout(4000);
      const reply = page.waitForResponse(url).catch(() => undefined);
      const isSent = await send(page, again(write)).then(
        () => true,
        () => false,
      );
      if (isSent) await reply;
      await expect(page.locator(LOADERS), 'no loader stays after the second time').toHaveCount(0);
      // Now: messages go by themselves.
      const told = (await refusal.allInnerTexts()).filter((text) => !write.done?.test(text));
      expect(told, 'it is there, or the user was asked').toEqual([]);
      await leave(page);
    });

    if (!write.act)
      test(`${name}: is done once on a busy phone`, async ({ page, signIn }) => {
        await reach(page, write, signIn);
        await expectSentOnce(page, write, true);
      });

    if (write.elsewhere)
      test(`${name}: keeps what is changed elsewhere meanwhile, or asks`, async ({
        page,
        browser,
        service,
        signIn,
      }) => {
        const { who = 'owner@example.com', fill = {}, elsewhere = {} } = write;
        /** Somebody else's phone, which has kept nothing yet. */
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
        // Two who tick the same box agree.
        if (value === true) return void (await leave(page));
        const [mine, theirs] = [`${value}1`, `${value}2`];
        await reach(page, { ...write, fill: { [label]: mine } }, signIn);
        await save((await reachElsewhere({ [label]: theirs })).page());
        await send(page, write);
        const question = page.getByRole('alertdialog', { name: 'Changed by somebody else' });
        const field = label.replace(/ ?\(.*/, '');
        await expect(question, 'the user is asked about the field that both have changed').toContainText(
          field,
        );
        await save(page, () => question.getByRole('button', { name: 'Keep theirs' }).click());
        await expectFields(await reachElsewhere(), { ...both, [label]: theirs });
        await leave(page);
      });

    if (write.who !== null)
      test(`${name}: ends at the login with the session`, async ({ page, signIn }) => {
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
        await expect(page.locator('.toast-danger'), 'the user is told').toBeVisible();
        await expect(page.locator('ion-modal, ion-alert'), 'nothing lies over the login').toHaveCount(0);
        await expect(page.locator(LOADERS), 'no loader stays').toHaveCount(0);
        await leave(page);
      });
  }
}

/** Reads of the same code go on. */
const addressOf = ({ sends }: Write) => new RegExp(`/data/(set|delete)/${sends}/`);

/** Some codes read by a write, and a refund is first asked for its consequences. */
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
  // Numbers settle when their field is left. What was told on the way here is no answer to the write.
  await page.evaluate(() => {
    (document.activeElement as HTMLElement | null)?.blur();
    document.querySelector('.korvanta-toast')?.remove();
  });
  return found;
}

const expectFields = async (form: Locator, fields: Readonly<Record<string, string | true>>) => {
  for (const [label, value] of Object.entries(fields))
    if (value === true) await expect(fieldOf(form, label), label).toBeChecked();
    else await expect(fieldOf(form, label), label).toHaveValue(new RegExp(`^${value}`));
};

/** What somebody sees and has typed there; nothing once it has closed. */
const contentOf = (form: Locator) =>
  form.evaluateAll(([element]) => {
    if (!element) return null;
    const fields = [...element.querySelectorAll<HTMLInputElement>('input, select, textarea')];
    return {
      text: (element as HTMLElement).innerText,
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
  await expect(page.locator(LOADERS), 'no loader stays').toHaveCount(0);
  await expect(page.locator('.toast-danger'), 'it is done').toHaveCount(0);
  expect(sent, 'how often it is sent').toBe(1);
  await leave(page);
}

/** Two fingers' taps, as quick as people are. While the phone is busy nothing is drawn between them. */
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

/** The journeys look for barriers on their last page; here that would only take time. */
const leave = (page: Page) => page.goto('about:blank');
