/*
 * Drives the app in a browser to check that leaving a page or form asks a question when typed
 * input would be lost, and stays silent when nothing was changed. Tables of addresses and forms
 * feed loops that generate one test per entry, and each of those tests opens its form untouched
 * first and then again with input. Later tests cover what follows the question: saving,
 * discarding, a refused save, a lost reply, a restart or a switch of business. Drafts kept on the
 * device link these cases, so several tests read them directly and must see them stored before
 * they reload.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { dayAhead } from '../days.ts';
import { pastClass, openEventPage } from '../events/past-class.ts';
import { waitForHistory } from '../history.ts';
import { hold } from '../hold.ts';
import { tapNotification } from '../open-page.ts';
import { settle } from '../settle.ts';
import { expectDraft, storedDrafts } from '../stored-drafts.ts';
import { expect, test } from '../test.ts';

/**
 * Expecting this to be visible also fails if the question is on the page twice, because Playwright
 * rejects a locator that matches more than one element there.
 */
const question = (page: Page) => page.getByText('Would you like to save the changes?');
const menu = (page: Page) => page.locator('app-setting-menu');
/**
 * Takes a locator rather than the page, so that callers can limit the search to one form. Ionic
 * keeps earlier pages in the document, and their Back buttons would match too.
 */
const back = (page: Locator) => page.getByRole('button', { name: 'Back', exact: true }).first();

/** The service handles the request, but its reply gets lost. */
const loseAnswer = async (route: Route) => void (await route.fetch());

/** Prevents the client form from opening above the page. */
const withoutForm = (page: Page) =>
  page.route('**/client_force_questions_filling/', (route) =>
    route.fulfill({ json: { message: 'x', result: { x: {} } } }),
  );

/**
 * Each entry is both the path to open and the label in a failed expectation. The loop puts the
 * slash in front, so 'setting-account' is opened as '/setting-account'.
 */
const OWNER = [
  ...['setting-personal', 'setting-account', 'setting-client-area', 'setting-invoice-receipts-tax'],
  ...['setting-notifications', 'setting-miscellaneous', 'setting-push-notifications'],
];
const CLIENT = ['setting-personal-settings', 'personal-info', 'communication-preferences'];

// Creates one test per account. All addresses of an account run within that one test, so the first
// page that fails hides the results of those after it.
for (const [email, addresses] of [
  ['owner@example.com', OWNER],
  ['aaliyah.brooks@example.com', CLIENT],
] as const)
  test(`the settings of ${email} only ask before changes are lost`, async ({ page, signIn }) => {
    // Has to be in place before signing in, because the form it keeps away would otherwise lie
    // above the page and take the clicks.
    await withoutForm(page);
    await signIn(email, '/setting-menu');
    for (const address of addresses) {
      // Loads the address afresh each time, so the second opening doesn't depend on what the first
      // left behind. The enabled Save button shows that the page is ready for input, and the last
      // page that isn't hidden is taken because the outlet can hold several.
      const open = async () => {
        await page.goto(`/${address}`);
        const form = page.locator('ion-router-outlet > .ion-page:not(.ion-page-hidden)').last();
        await expect(form.getByRole('button', { name: 'Save', exact: true }).last()).toBeEnabled();
        await settle(page);
        return form;
      };
      // An untouched page has to lead straight back to the menu. If it asked, the address wouldn't
      // change and the expectation would time out.
      await back(await open()).click();
      await expect(page, `${address} untouched`).toHaveURL(/setting-menu/);

      const form = await open();
      // Read-only and hidden fields are left out because they can't be filled. Which field is
      // found doesn't matter, as any change should lead to the question.
      const text = form.locator('input[type=text]:visible:not([readonly]), textarea:visible').first();
      // Counting doesn't wait for elements to appear. It gives the right answer here only because
      // opening the page has already waited for the form to load.
      if (await text.count()) await text.fill('Something else');
      else {
        // On this page the switches are reached through a further button, so it has to be opened
        // before there is one to click.
        if (address === 'setting-miscellaneous')
          await form.getByRole('button', { name: 'Calendar Settings' }).click();
        // Pages without a text field are changed by flipping their first switch or checkbox, which
        // is enough to make them differ from what was loaded.
        await form.locator('[role=switch], [type=checkbox]').first().click();
      }
      await back(form).click();
      await expect(question(page), `${address} changed`).toBeVisible();
      // Closing the question is the third answer beside Yes and No: it neither saves nor leaves.
      // The next step back must therefore ask again, and only No leads to the menu.
      await page.getByRole('button', { name: 'Close' }).click();
      await expect(question(page)).toHaveCount(0);
      await back(form).click();
      await page.getByRole('button', { name: 'No', exact: true }).click();
      await expect(page).toHaveURL(/setting-menu/);
    }
  });

/**
 * A string has to match the whole name of a button, tab or menu item, while a regular expression
 * may match a part. A function is for targets that have no such role or whose name isn't unique.
 */
type Tap = string | RegExp | ((page: Page) => Locator);

/**
 * Describes how to reach one form and what to type there. The path is split in two because the way
 * is walked once per test, while the taps are repeated each time the form is opened.
 */
interface Editor {
  readonly who?: string;
  readonly at: string;
  /** Leads to the page below the form. */
  readonly way?: readonly Tap[];
  /** Leads from that page to the form. */
  readonly taps: readonly Tap[];
  /**
   * Selector of the element that holds the form. The form counts as closed when nothing matches it
   * any more, so it mustn't match anything on the page below.
   */
  readonly form: string;
  /**
   * Label of the field to type in. Only an input or a textarea with this label is used, so the
   * label of a switch or a picker won't do.
   */
  readonly field: string;
  /** Leaving discards the input without asking. */
  readonly asksNothing?: true;
}

/**
 * Spread into the entries that start from this client. A way given after the spread replaces this
 * one completely, so entries that go further have to repeat it, as the two constants below do.
 */
const BEN = { at: '/clients-list', way: [/^Ben Carter/] };
const FINANCES = [...BEN.way, 'Finances'];
const HELD = [...BEN.way, 'Services'];
const PLANS = { at: '/workout-planner', way: ['Plans', /^Strength/] };
/**
 * Finds the first row that contains the text and takes the first button in it. The text may be any
 * part of the row and its case is ignored, so it must not also occur in a row further up that is
 * of another kind.
 */
const rowIn = (list: string, text: string) => (page: Page) =>
  page.locator(`${list} .row`, { hasText: text }).first().getByRole('button').first();
/**
 * For targets that are found by their text alone. The last match is taken because pages further
 * down the stack come earlier in the document.
 */
const text = (name: string) => (page: Page) => page.getByText(name).last();

/**
 * The key becomes part of the test's title, so it should read well after "the form of". The new
 * client has an empty way, because its button is on the list itself and not on the page of a
 * client.
 */
const EDITORS: Readonly<Record<string, Editor>> = {
  'a new client': { ...BEN, way: [], taps: ['New client'], form: 'app-clients-details', field: 'First name' },
  'a client': { ...BEN, taps: ['Edit'], form: 'app-clients-details', field: 'Important notes' },
  'a note': {
    ...BEN,
    way: [...BEN.way, 'Notes'],
    taps: ['New note'],
    form: 'app-client-note-component',
    field: 'Note',
  },
  "a client's package": {
    ...BEN,
    way: HELD,
    taps: [/^Actions for/, 'Edit'],
    form: 'app-package-edit-component',
    field: 'Package name',
  },
  'a membership for a client': {
    ...BEN,
    way: [...HELD, 'Memberships', 'Add membership'],
    taps: [text('Silver')],
    form: 'app-services-membership',
    field: 'Membership name',
    asksNothing: true,
  },
  'a payment': {
    ...BEN,
    way: FINANCES,
    taps: ['New transaction'],
    form: 'app-add-payment-modal',
    field: 'Payment notes',
  },
  'a charge': {
    ...BEN,
    way: FINANCES,
    taps: [rowIn('app-clients-transactions', 'Charge'), 'Edit'],
    form: 'app-custom-charge-modal',
    field: 'Charge notes',
  },
  'a payment that was taken': {
    ...BEN,
    way: FINANCES,
    taps: [rowIn('app-clients-transactions', 'Payment'), 'Edit'],
    form: 'app-payment-modal',
    field: 'Payment notes',
  },
  'a family member': {
    ...BEN,
    way: [...BEN.way, 'Family Accounts'],
    taps: ['New family member'],
    form: 'app-client-family-member-popup-component',
    field: 'Relationship',
  },
  'a booked event': {
    ...BEN,
    way: [...BEN.way, 'Bookings'],
    taps: [(page) => page.locator('app-clients-events .row-opener').first(), 'Edit'],
    form: 'app-event',
    field: 'Description',
  },
  'an expense': {
    at: '/finances/expenses',
    taps: ['New expense'],
    form: 'app-expense-modal',
    field: 'Description',
  },
  'an invoice': {
    at: '/finances/invoices',
    way: [(page) => page.locator('app-invoice-list .row', { hasText: 'Ben Carter' }).first()],
    taps: ['Actions', 'Edit Invoice'],
    form: 'app-add-invoice-modal',
    field: 'Notes',
  },
  'a product': {
    at: '/tabs/services',
    way: ['Products', /^Training gear/],
    taps: [/^Edit/],
    form: 'app-services-product',
    field: 'Product description',
  },
  'a package': {
    at: '/tabs/services',
    way: ['Packages', /^Personal training/],
    taps: [/^Edit/],
    form: 'app-services-package',
    field: 'Package description',
  },
  'a membership': {
    at: '/tabs/services',
    way: ['Memberships'],
    taps: [/^Edit/],
    form: 'app-services-membership',
    field: 'Membership description',
  },
  'a class template': {
    at: '/tabs/services',
    way: ['Class Templates'],
    taps: [/Mobility/],
    form: 'app-services-event-template',
    field: 'Class name',
  },
  'a category': {
    at: '/tabs/services',
    way: ['Products', 'Manage categories'],
    taps: ['New category'],
    form: 'app-category-details',
    field: 'Product category name',
    asksNothing: true,
  },
  'a reminder': {
    at: '/tabs/dashboard/reminders',
    taps: ['New reminder'],
    form: 'app-reminder',
    field: 'Reminder text',
  },
  'a nutrition plan': {
    at: '/nutrition-planner',
    taps: ['New nutrition plan'],
    form: 'app-nutrition-details-modal',
    field: 'Description (optional)',
  },
  'a custom food': {
    at: '/nutrition-planner',
    way: [
      'New nutrition plan',
      (page) => page.getByRole('button', { name: '+ Food' }).first(),
      'My custom foods',
    ],
    taps: ['New custom food'],
    form: 'app-nutrition-custom-food-form-modal',
    field: 'Name',
  },
  'an exercise': {
    at: '/workout-planner',
    taps: ['Add exercise'],
    form: 'app-exercise-editor',
    field: 'Instructions',
  },
  'a custom exercise': {
    at: '/workout-planner',
    taps: [text('Banded hip hinge'), 'Edit exercise'],
    form: 'app-custom-exercise-form',
    field: 'Equipment',
  },
  'a workout plan': {
    ...PLANS,
    taps: ['Add plan'],
    form: 'app-qz-workout-plan-create-modal',
    field: 'Workout title',
  },
  'an older workout plan': {
    ...PLANS,
    way: [...PLANS.way, /^Classic three-day split: push/],
    taps: ['Edit workout'],
    form: 'app-workout-edit-modal',
    field: 'Workout name',
  },
  'a program': {
    at: '/workout-planner?tab=programs',
    taps: ['Strong start'],
    form: 'app-workout-program-details-modal',
    field: 'Description',
  },
  'a trainer': {
    at: '/trainer-management',
    taps: [/^Jess Tran/],
    form: 'app-trainer-details',
    field: 'Notes',
  },
  "a client's cancellation": {
    who: 'client@example.com',
    at: '/tabs/bookings',
    way: [
      (page) =>
        page
          .locator('app-event-item-component:visible', { hasText: 'Personal training' })
          .last()
          .getByRole('button')
          .first(),
    ],
    taps: ['Cancel this booking'],
    form: 'app-event-session-booked-cancel-component',
    field: 'Leave a comment (optional)',
    asksNothing: true,
  },
};

// Entries without an account use the owner, and entries without a way start directly at their
// address. What remains in the editor is the form, the field and whether it asks nothing.
for (const [name, { who = 'owner@example.com', at, way = [], taps, ...editor }] of Object.entries(EDITORS))
  test(`the form of ${name} can be left, and asks only if something would be lost`, async ({
    page,
    signIn,
  }) => {
    // Filled from before signing in until the last line of the test, so an error logged by any
    // step fails it, even if the form itself behaved.
    const errors: string[] = [];
    page.on('console', (message) => {
      // On a busy machine, the app loads data from the service instead.
      const isSlow = message.text().includes("The database doesn't respond");
      // Warnings and other levels are ignored. The text is kept rather than counted, so that a
      // failure shows what was logged.
      if (message.type() === 'error' && !isSlow) errors.push(message.text());
    });
    const form = page.locator(editor.form);
    // A label can also match elements that aren't fields, such as a group around them.
    // Intersecting with inputs and textareas leaves something that can be filled and has a value
    // to compare.
    const field = form.getByLabel(editor.field).and(page.locator('input, textarea')).first();
    const tap = async (target: Tap) => {
      // The cast holds because this is only called for targets that aren't functions. Asking for
      // an exact name matters for strings: 'Edit' mustn't match 'Edit Invoice'. For regular
      // expressions it has no effect.
      const named = (role: 'button' | 'tab' | 'menuitem') =>
        page.getByRole(role, { name: target as string | RegExp, exact: true });
      const found =
        typeof target === 'function' ? target(page) : named('menuitem').or(named('button')).or(named('tab'));
      // Pages and dialogs that were opened later come last in the document, so the last visible
      // match is normally the one on top. The click waits until there is such a match, which is
      // why no wait is needed between taps.
      await found.filter({ visible: true }).last().click();
    };
    // Waits until the field can be edited and no loader is visible. Without this, the form could
    // be left or filled while it is still loading, and the result would say nothing about the
    // user's input.
    const open = async () => {
      for (const target of taps) await tap(target);
      await expect(field).toBeEditable();
      await expect(page.locator('app-loader-component:visible')).toHaveCount(0);
    };
    // Some forms are pages with a Back button and others are dialogs with a Close button. The
    // anchors in the expression keep out longer names that merely contain one of these words.
    const close = form.getByRole('button', { name: /^(Back|Close)$/ }).first();
    // The form's own button and the browser's history are separate paths through the app, so both
    // have to ask. They are functions because each one is used several times.
    const ways = [() => close.click(), () => page.goBack()];

    await signIn(who, at);
    // Walked only once. Each later opening starts with the taps alone, so the test also fails if
    // leaving the form leads anywhere but to the page it was opened from.
    for (const target of way) await tap(target);
    // First round, without input: both ways out must close the form at once. A question would keep
    // it open and the count would stay at one.
    for (const leave of ways) {
      await open();
      await leave();
      await expect(form).toHaveCount(0);
    }

    await open();
    await field.fill('Something else');
    // Forms that ask nothing are left only by their own button here. The form must then be gone
    // without an answer to any question.
    if (editor.asksNothing) await close.click();
    else {
      // Second round, with input: each way must ask, and closing the question must keep the form.
      // Going back in the history comes second, so it is also checked that an earlier refusal
      // doesn't let the next attempt through.
      for (const leave of ways) {
        await leave();
        await expect(question(page)).toBeVisible();
        // Limited to the dialog because the form below may have a Close button of its own.
        await page.getByRole('alertdialog').getByRole('button', { name: 'Close' }).click();
        await expect(question(page)).toHaveCount(0);
      }
      // By now the question has been closed twice, once for each way out. The input has to survive
      // both before it is given up with No.
      await expect(field).toHaveValue('Something else');
      await close.click();
      await page.getByRole('button', { name: 'No', exact: true }).click();
    }
    await expect(form).toHaveCount(0);
    // Input that was given up must not be offered again later. The drafts are compared as text,
    // where an empty list reads '[]'.
    expect(await storedDrafts(page), 'drafts left on the phone').toBe('[]');
    expect(errors, 'errors on the console').toEqual([]);
  });

const INBOX = '/messaging';
/**
 * Names of the buttons to press, one after the other. The test of recipients and subjects further
 * down walks the same path.
 */
const toBen = ['Ben Carter', 'Messaging'];

// The form's selector also serves as the test's title. The constant assertion keeps each row a
// tuple, so that the five values keep their own types when they are taken apart.
for (const [email, form, address, way, label] of [
  ['owner@example.com', 'app-clients-messaging', '/clients-list', toBen, 'Email message'],
  ['owner@example.com', 'app-new-message', INBOX, ['New message'], 'Write message...'],
  ['client@example.com', 'app-new-message-to-trainer', INBOX, ['New message'], 'Enter your message below…'],
  [
    'client@example.com',
    'app-message-reply-to-trainer',
    INBOX,
    ['Northlane Strength', 'Reply'],
    'Write message...',
  ],
] as const)
  test(`${form} asks before an unsent message is lost`, async ({ page, signIn }) => {
    await withoutForm(page);
    await signIn(email, address);
    const written = page.locator(form);
    // Names aren't exact here, so a string may be any part of a button's name, unlike in the tests
    // of the other forms.
    const tap = (name: string | RegExp) =>
      page.getByRole('button', { name }).filter({ visible: true }).last().click();
    for (const name of way) await tap(name);
    const text = written.getByRole('textbox', { name: label });
    await expect(text).toBeVisible();
    // Leaves the empty message first. If it asked, the form would stay and the next line would
    // fail.
    await back(written).click();
    await expect(written).toHaveCount(0);

    // Closing the message leads back to the page it was opened from, so only the last step is
    // repeated: 'Messaging' for the client, 'Reply' for the conversation. The empty string only
    // satisfies the type, as each way has at least one step.
    await tap(way.at(-1) ?? '');
    await text.fill('See you at six');
    // Tries both ways out with a written message. This dialog has its own title, and its button
    // for giving up the text is called Leave instead of No.
    for (const leave of [() => back(written).click(), () => page.goBack()]) {
      await leave();
      await expect(page.getByRole('alertdialog', { name: 'Message not sent' })).toBeVisible();
      await page.getByRole('button', { name: 'Close' }).click();
      await expect(page.getByRole('alertdialog')).toHaveCount(0);
    }
    // A text box can be a textarea or an editable element. The latter has no value, so its text
    // content is read instead. An empty textarea still gives its empty value, because only null
    // and undefined fall through.
    const shown = () => text.evaluate((field: HTMLTextAreaElement) => field.value ?? field.textContent);
    expect(await shown()).toBe('See you at six');
    await back(written).click();
    await page.getByRole('button', { name: 'Leave', exact: true }).click();
    await expect(written).toHaveCount(0);
    expect(await storedDrafts(page), 'drafts left on the phone').toBe('[]');
  });

// No message text is typed in this test, so the question can only come from the recipient or the
// subject.
test('leaving a new message asks once it has recipients or a subject', async ({ page, signIn }) => {
  const asked = page.getByRole('alertdialog', { name: 'Message not sent' });
  // Expects the question before it answers, so each call proves that the form asked, and then that
  // it closed.
  const leave = async (form: Locator) => {
    await back(form).click();
    await expect(asked).toBeVisible();
    await page.getByRole('button', { name: 'Leave', exact: true }).click();
    await expect(form).toHaveCount(0);
  };
  await signIn('owner@example.com', INBOX);
  const letter = page.locator('app-new-message');
  // Each tab has its own list of recipients, so both are checked in a new message of their own.
  // With only one of them chosen, the other can't be what causes the question.
  for (const [tab, field] of [
    ['Send email', 'Send email to'],
    ['Send SMS text', 'Send SMS to'],
  ] as const) {
    await page.getByRole('button', { name: 'New message' }).click();
    await letter.getByRole('tab', { name: tab }).click();
    await letter.getByRole('button', { name: field }).click();
    const picker = page.locator('app-messaging-clients-selection');
    await picker.getByRole('checkbox', { name: 'Ben Carter' }).check();
    await picker.getByRole('button', { name: 'Done' }).click();
    // Waits until the choice has arrived in the message. Going back earlier could find it still
    // without recipients.
    await expect(letter.getByText('1 selected')).toBeVisible();
    await leave(letter);
  }

  await page.goto('/clients-list');
  for (const name of toBen) await page.getByRole('button', { name }).filter({ visible: true }).last().click();
  const toClient = page.locator('app-clients-messaging');
  // Here the recipient is given by the client's page, so the subject is the only thing entered.
  await toClient.getByLabel('Subject').first().fill('Your next block');
  await leave(toClient);
});

test('leaving a half-written invoice neither loses nor saves it unasked', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/finances/invoices');
  const invoice = page.locator('app-add-invoice-modal');
  const open = () => page.getByRole('button', { name: 'New invoice' }).click();
  await open();
  // The first departure must happen after the form has loaded. It then shows that a complete but
  // untouched invoice doesn't count as changed.
  await expect(invoice.getByLabel('Select Tax')).toBeEnabled();
  await back(invoice).click();
  await expect(invoice).toHaveCount(0);
  await open();
  await invoice.getByLabel('Notes').fill('Thank you');
  await back(invoice).click();
  // Yes tries to save, but the invoice has no client yet. The form must stay open with its message
  // and keep the notes, instead of closing as if it had been saved.
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Please select a client')).toBeVisible();
  await expect(invoice.getByLabel('Notes')).toHaveValue('Thank you');
  // The failed attempt must not count as saved: going back has to ask again, and this time No
  // closes the form.
  await page.goBack();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(invoice).toHaveCount(0);
});

test('settings keep their changes if the user goes back and saving fails', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-menu');
  await menu(page).getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Account' }).click();
  const city = page.locator('app-setting-account').getByLabel('City');
  await city.fill('Perth');
  // The service never sees this request. The page gets an error status as soon as the hold is
  // released.
  const fail = (route: Route) => route.fulfill({ status: 500 });
  // Has to be set up before Save is clicked, or the request would pass before it can be held.
  const saving = await hold(page, '**/data/set/update_user_profile/', '', fail);
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  // The order matters: the request must be on its way before the user goes back, and the failure
  // must come after that. Otherwise this would test an ordinary departure or an ordinary failure.
  await saving.isSent;
  await page.goBack();
  // Starts looking for the toast at the moment of release, so that it can't appear and vanish
  // unnoticed in between.
  await Promise.all([saving.release(), expect(page.locator('.toast-danger')).toBeVisible()]);
  await expect(city).toHaveValue('Perth');
});

test('profiles and notes can be saved when leaving the page', async ({ page, signIn, service }) => {
  await signIn('client@example.com', '/setting-menu');
  await menu(page).getByText('My Profile').click();
  const profile = page.locator('app-personal-settings');
  await profile.getByLabel('Emergency contact').fill('Jonas, 0400 111 222');
  // Leaves through the history and answers Yes, which has to save first and only then lead to the
  // menu. The message and the address are both checked, as either could happen without the other.
  await page.goBack();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Personal info saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);

  // The second part needs a class that is already over, as its notes are written while reconciling
  // it. It also returns the owner's connection, which is used below to read the event back.
  const { event, owner } = await pastClass(service.url);
  await signIn('owner@example.com');
  await openEventPage(page, '/event-reconcile', event);
  const reconcile = page.locator('app-reconcile');
  await reconcile.getByRole('button', { name: 'Add notes' }).click();
  await reconcile.getByLabel('Private notes').fill('Left knee hurts.');
  await back(reconcile).click();
  await page.getByRole('button', { name: 'Yes, save notes' }).click();
  await expect(reconcile).toHaveCount(0);
  // Asks the service instead of the page, so the notes are known to have been stored and not
  // merely shown. The reply is keyed by event, hence the lookup by its id.
  const stored = (await owner.get('event', { get_params: { event_id: event.id } }))[event.id];
  expect(stored.reconcile_private_notes).toBe('Left knee hurts.');

  await page.goto('/clients-list');
  await page.getByRole('button', { name: 'Ben Carter' }).click();
  const edit = page.locator('app-clients-setting').getByRole('button', { name: 'Edit' });
  const details = page.locator('app-clients-details');
  await edit.click();
  // Opens and leaves the form untouched before the real attempt, so that the second opening starts
  // after an earlier one has been closed.
  await back(details).click();
  await edit.click();
  const name = details.getByLabel('First name');
  // Without a first name the client can't be saved, which makes the first Yes fail on purpose
  // while the note in another field is valid.
  await name.fill('');
  await details.getByLabel('Important notes').fill('Heart condition');
  await details.getByText('More info').click();
  // Ionic's content element has this method, but the general type for HTML elements doesn't know
  // it.
  type Scroller = HTMLElement & { readonly scrollToBottom: () => Promise<void> };
  await details.locator('ion-content').evaluate((content: Scroller) => content.scrollToBottom());
  // Makes sure that the empty field is out of sight. Only then does finding it in view after the
  // failed save prove that the form scrolled to it.
  await expect(name).not.toBeInViewport();
  await page.goBack();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(name).toBeInViewport();
  // With the name back in place, the same way out now saves, including the notes typed before the
  // failure.
  await name.fill('Ben');
  await page.goBack();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Client has been changed')).toBeVisible();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Notes' }).click();
  await page.getByRole('button', { name: 'New note' }).click();
  const note = page.locator('app-client-note-component');
  await note.getByLabel('Note').fill('Allergic to nuts');
  await back(note).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.locator('app-clients-notes article')).toContainText('Allergic to nuts');
});

test('the app asks before resending a form after a restart', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'New nutrition plan' }).click();
  const plan = page.locator('app-nutrition-details-modal');
  await plan.getByLabel('Name', { exact: true }).fill('Twice');
  // Applies to one request only, so later saves get their replies again. The service does store
  // this plan, but the page keeps waiting and can't know that.
  await page.route('**/data/set/nutrition_plan/', loseAnswer, { times: 1 });
  // Counts on the service, because the page hasn't been told the result. The name is unusual
  // enough to tell this plan from the others.
  const countSaved = async () => {
    const plans: { name: string }[] = await owner.get('nutrition_plans');
    return plans.filter(({ name }) => name === 'Twice').length;
  };
  await plan.getByRole('button', { name: 'Save' }).click();
  // Reloading before the plan is stored could cut the request off. Waiting for the count ensures
  // that the app restarts with a plan that exists and a draft that doesn't know it.
  await expect.poll(countSaved).toBe(1);
  await page.reload();
  await page.getByRole('button', { name: 'New nutrition plan' }).click();
  await expect(page.getByText('This nutrition plan may already have been saved')).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();

  const messaging = page.locator('app-clients-messaging');
  // Loads the client list afresh, so the second call doubles as the restart after the lost reply.
  const write = async () => {
    await page.goto('/clients-list');
    await page.getByRole('button', { name: 'Ben Carter' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Messaging' }).click();
    await messaging.getByRole('tab', { name: 'SMS text' }).click();
  };
  await write();
  await messaging.getByLabel('SMS text message').fill('See you at six');
  // Collects requests that carry the text, whatever their address. Requests without a body give
  // null and are skipped.
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.postData()?.includes('See you at six')) sent.push(request.url());
  });
  await page.route('**/data/set/**', loseAnswer, { times: 1 });
  const send = messaging.getByRole('button', { name: 'Send', exact: true });
  await send.click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  // Waits until the message has gone out once. Only after that does reopening the form count as a
  // restart with an unknown result.
  await expect.poll(() => sent.length).toBe(1);
  await write();
  await expect(messaging.getByLabel('SMS text message')).toHaveValue('See you at six');
  // The draft is back, but sending it again must first warn. Cancelling leaves the number of
  // requests at one, so the warning came before a second message and not after it.
  await send.click();
  await expect(page.getByText('It may already have been sent')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
  expect(sent).toHaveLength(1);
});

test('drafts survive switching to another business and back', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'chain@example.com');
  await page.getByRole('button', { name: 'Tideway Pilates North' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  // A page of the same context is like a second tab: both share the stored data of the app, and a
  // switch in one affects the other.
  const other = await page.context().newPage();
  await other.goto('/nutrition-planner');
  await other.getByRole('button', { name: 'New nutrition plan' }).click();
  // Takes the window because the same form is looked up in both tabs.
  const plan = (window: Page) => window.locator('app-nutrition-details-modal');
  await plan(other).getByLabel('Name', { exact: true }).fill('For the north');
  // The draft has to be stored before the account is switched, as the switch is what it must
  // survive.
  await expectDraft(other, 'For the north');

  // Brings its tab to the front first, since the other one was opened later. It returns only when
  // the menu shows the new business, so that callers don't go on with the old one.
  const change = async (business: string) => {
    await page.bringToFront();
    await page.goto('/setting-menu');
    await menu(page).getByRole('button', { name: 'Switch account' }).click();
    await page.getByRole('button', { name: business, exact: true }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    await expect(menu(page).getByText(business, { exact: true })).toBeVisible();
  };
  await change('Tideway Pilates');
  // The other tab must say that the account was switched and still show the input behind the
  // message. It goes to the dashboard only after OK.
  await expect(other.getByText('Account switched')).toBeVisible();
  await expect(plan(other).getByLabel('Name', { exact: true })).toHaveValue('For the north');
  await other.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(other).toHaveURL(/tabs\/dashboard/);

  const begin = async () => {
    await page.goto('/nutrition-planner');
    await page.getByRole('button', { name: 'New nutrition plan' }).click();
  };
  await begin();
  // Waits for the form's contents before it looks for the question. An absent question proves
  // nothing while the form is still loading.
  await expect(plan(page).getByRole('button', { name: '+ Food' }).first()).toBeVisible();
  await expect(page.getByText('Unsaved nutrition plan')).toHaveCount(0);
  // Back in the first business, the draft is offered again. Together with the check above, this
  // shows that a draft belongs to the business it was written in.
  await change('Tideway Pilates North');
  await begin();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(plan(page).getByLabel('Name', { exact: true })).toHaveValue('For the north');
});

test("an invalid amount can't be saved when leaving the page", async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-client-area');
  const area = page.locator('app-setting-client-area');
  // Not a number, so saving has to fail. The switch is a valid change on the same page, but it
  // mustn't lead to a save that leaves the amount behind.
  await area.getByLabel('Hourly Session Rate').fill('forty');
  await area.getByRole('switch', { name: 'Hide Finances' }).check();
  await back(area).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Please enter a valid amount')).toBeVisible();
  // The user stays on the page with the message, although Yes was the answer to a question about
  // leaving.
  await expect(page).toHaveURL(/setting-client-area/);
});

test('opening a notification asks before it discards changes', async ({ page, signIn, owner }) => {
  // The notification leads to this class, so it has to exist on the service first. Its description
  // is what the form is later recognised by.
  const { id } = await save(owner, newClass({ date: dayAhead(2), description: 'Low tide yoga' }));
  const description = page.locator('app-services-product').getByLabel('Product description');
  // Brings the app to the same point for both answers: a changed product with the question open
  // above it. Signing in again lets the second round start without the first one's pages.
  const type = async () => {
    await signIn('owner@example.com', '/tabs/services');
    for (const name of ['Products', /^Training gear/, 'Edit'])
      await page.getByRole('button', { name }).filter({ visible: true }).first().click();
    // The form can't be edited until it has loaded.
    await expect(page.locator('app-services-product app-save-footer button')).toBeEnabled();
    await description.fill('Something else');
    await tapNotification(page, id);
    await expect(question(page)).toBeVisible();
  };
  const event = page.locator('app-event').getByLabel('Class name');
  await type();
  // Closing the question must drop the notification and keep the input. It is then tapped a second
  // time to show that it can still be followed.
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(question(page)).toHaveCount(0);
  await expect(description).toHaveValue('Something else');
  await tapNotification(page, id);
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(event).toHaveValue('Low tide yoga');

  await type();
  // Yes has to do both things in order: save the product, then open the class the notification was
  // about.
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Product has been updated')).toBeVisible();
  await expect(event).toHaveValue('Low tide yoga');
});

/**
 * What the check below needs to know of a form. The locators in it are evaluated anew at each use,
 * so they stay valid across a reload.
 */
interface RefusedForm {
  readonly form: Locator;
  /**
   * Called three times: at the start, after the reload and after the successful save. It therefore
   * has to reach the form from wherever the app is at that moment.
   */
  readonly open: () => Promise<unknown>;
  /**
   * Must make a change that is worth a draft, and one that the service accepts, because the second
   * save goes through.
   */
  readonly type: () => Promise<unknown>;
  /** The name of its main button. */
  readonly button?: string;
  /**
   * Runs after the draft was accepted and before saving, so it checks the restored form and not
   * what the service returned.
   */
  readonly expectInput: () => Promise<unknown>;
}

/** Fills in a form, has it refused, restarts the app and saves the draft. */
async function expectRestored(
  page: Page,
  { form, open, type, button = 'Save', expectInput }: RefusedForm,
): Promise<void> {
  const save = form.getByRole('button', { name: button, exact: true });
  // The reply has a normal status and carries the error in its body, so the request itself
  // succeeds. It is used up by one request, which lets the second save reach the service.
  const refuse = () =>
    page.route(
      '**/data/set/*/',
      (route) => route.fulfill({ json: { message: 'x', error: 'Closed', result: {} } }),
      { times: 1 },
    );
  await open();
  await type();
  // Set up as late as possible. If it came before opening the form, another save made on the way
  // could use up the single refusal.
  await refuse();
  await save.click();
  await expect(page.getByText('Closed').or(page.getByText('Unable to save note'))).toBeVisible();
  // The reload would otherwise race with the storing of the draft, and there might be nothing to
  // restore.
  await expectDraft(page, '"content"');
  await page.reload();
  await open();
  await expect(page.getByRole('alertdialog')).toContainText('Do you want to continue where you left off?');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expectInput();
  // Saves for real this time. The form closes, which it didn't have to do after the refusal.
  await save.click();
  await expect(form).toHaveCount(0);
  // Lets the history come to rest after the form has closed, before the form is opened for the
  // last time.
  await waitForHistory(page);
  await open();
  // An enabled button shows that the form has loaded. Only then does the missing dialog mean that
  // the draft was removed by the successful save.
  await expect(save).toBeEnabled();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
}

test('a form that was refused is restored after a restart', async ({ page, signIn, service }) => {
  const { event } = await pastClass(service.url);
  await withoutForm(page);
  const note = page.locator('app-client-note-component');
  // Goes to the notes through the client list each time, as the note's form has no address that is
  // used here.
  const openNote = async () => {
    await page.goto('/tabs/clients');
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.locator('app-clients-list').getByRole('button', { name: 'Aaliyah Brooks' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Notes' }).click();
    await page.getByRole('button', { name: 'New note' }).click();
  };
  const attendance = page.locator('app-check-in');
  const info = page.locator('app-my-personal-info');
  // Each entry needs its own account, way in and proof of input. The checks run one after another
  // in the same browser page.
  const forms = [
    {
      email: 'owner@example.com',
      form: note,
      open: openNote,
      type: () => note.getByLabel('Note').fill('Left knee'),
      expectInput: () => expect(note.getByLabel('Note')).toHaveValue('Left knee'),
    },
    {
      email: 'owner@example.com',
      form: attendance,
      open: async () => {
        // After a restart, this page has no event and leads back to the dashboard.
        await page.goto('/');
        // Opening the event before the dashboard is shown could be undone by the app's own way
        // back to it.
        await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();
        await openEventPage(page, '/event-check-in', event);
      },
      type: () =>
        attendance
          .getByRole('button', { name: /: here/ })
          .first()
          .click(),
      button: 'Save check in',
      // One participant was marked as here, so exactly one button must be pressed after the
      // restart. Zero would mean a lost draft, and more would mean marks that nobody made.
      expectInput: () => expect(attendance.locator('[aria-pressed="true"]')).toHaveCount(1),
    },
    {
      email: 'aaliyah.brooks@example.com',
      form: info,
      open: () => page.goto('/personal-info'),
      type: () => info.getByLabel('Goals').fill('Two runs a week'),
      expectInput: () => expect(info.getByLabel('Goals')).toHaveValue('Two runs a week'),
    },
  ];
  // The account is taken out because only the sign-in needs it. The rest is passed on as the
  // description of the form.
  for (const { email, ...refused } of forms) {
    await signIn(email);
    await expectRestored(page, refused);
  }
});

test('a trainer and the Client Area are restored after a restart', async ({ page, signIn }) => {
  const trainer = page.locator('app-trainer-details');
  const area = page.locator('app-setting-client-area');
  const welcome = area.getByLabel('custom text on the Client Area Website');
  // Both forms belong to the owner, so one sign-in is enough. No button is named for them, which
  // means that Save is used.
  await signIn('owner@example.com');
  await expectRestored(page, {
    form: trainer,
    // The trainer's form is opened from the list, so the reload in between starts at the list
    // again and not in the form.
    open: async () => {
      await page.goto('/trainer-management');
      await page.getByRole('button', { name: /^Jess Tran/ }).click();
    },
    type: () => trainer.getByLabel('Notes').fill('Not on Thursdays'),
    expectInput: () => expect(trainer.getByLabel('Notes')).toHaveValue('Not on Thursdays'),
  });
  await expectRestored(page, {
    form: area,
    open: () => page.goto('/setting-client-area'),
    type: () => welcome.fill('Open from six'),
    expectInput: () => expect(welcome).toHaveValue('Open from six'),
  });
});
