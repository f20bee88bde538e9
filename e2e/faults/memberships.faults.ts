/*
 * Covers the writes on a client's memberships, from changed terms and single periods to pauses,
 * credits and linked payments. The route to a membership is built in layers: of finds the client's
 * list, via appends taps and names the form they open, and editing is the common case of via for
 * the payment schedule. Cases then spread the result and override what differs, such as sends.
 */
import type { Page } from '@playwright/test';
import { type Write, inMenu, writes } from './writes.ts';

/**
 * Serves both as the form of the list cases and as the scope for inTab, so buttons elsewhere on
 * the page are not matched.
 */
const LIST = 'app-clients-memberships';
const PERIODS = 'app-membership-recurring-payment-schedule-component';
/** Waits for the memberships, as the packages are shown until they have loaded. */
const inTab = (name: RegExp) => (page: Page) => page.locator(LIST).getByRole('button', { name }).first();
const ACTIONS = inTab(/^Actions for/);
/**
 * For example, of('Ben Carter') searches for that name and then taps the entry that starts with
 * it. The name goes into a regular expression unescaped, so it should hold no special characters.
 */
const of = (client: string) => ({
  sends: 'membership_management',
  at: '/clients-list',
  open: (page: Page) => page.getByRole('searchbox').fill(client),
  to: [new RegExp(`^${client}`), 'Services', 'Memberships'],
  form: LIST,
});
/**
 * The clients are not interchangeable, since the cases rely on the state of the membership: LINKED
 * is used where a Stripe schedule is removed, PLANNED where a pause is.
 */
const GOLD = of('Alexandrina');
const LINKED = of('Hannah');
const PLANNED = of('Ben Carter');
const OVER = of('Kwame');

/** The same client's membership, in a form opened by these taps. */
const via = (held: Write, form: string, ...taps: NonNullable<Write['to']>): Write => ({
  ...held,
  form,
  to: [...(held.to ?? []), ...taps],
});
/**
 * For GOLD the route becomes the client, 'Services', 'Memberships', the actions button and Edit.
 * The held case is copied, not changed, so it can be reused.
 */
const editing = (held: Write) => via(held, PERIODS, ACTIONS, inMenu('Edit'));
/**
 * Matches the start of the button's name and takes the last match, so lastPeriod('Skip') is the
 * last period that can be skipped, which need not be the last row.
 */
const lastPeriod = (action: string) => (page: Page) =>
  page
    .locator('app-period-row')
    .getByRole('button', { name: new RegExp(`^${action}`) })
    .last();

writes({
  'changed terms of a membership': { ...editing(GOLD), fill: { Price: '44.50' }, taps: ['Save'] },
  'the term of a membership': {
    ...editing(of('Priya')),
    fill: { 'Membership duration': '30' },
    elsewhere: { 'Membership duration': '30' },
    taps: ['Save'],
  },
  'the amount of one period': {
    ...editing(GOLD),
    // The amount field is filled after the period's Edit button is pressed, and the tap that
    // follows uses a button starting with 'Save' in a period row, not one for the whole schedule.
    also: async (form) => {
      await form.getByRole('button', { name: /^Edit/ }).last().click();
      await form.getByRole('textbox', { name: /^Amount for/ }).fill('20');
    },
    taps: [lastPeriod('Save'), 'Accept'],
  },
  'a skipped period': {
    ...via(editing(LINKED), 'app-membership-skip-payment-period-component', lastPeriod('Skip')),
    sends: 'recurring_period',
    fill: { 'Skip membership credits': true },
    taps: ['Skip payment only'],
  },
  'a restored period': {
    ...editing(LINKED),
    sends: 'recurring_period',
    taps: [lastPeriod('Restore'), 'Yes'],
  },
  'a retried payment': {
    done: /no failed payment to retry/,
    ...editing(LINKED),
    sends: 'retry_charge',
    taps: [lastPeriod('Retry'), 'Yes'],
  },
  'a pause with a date range': {
    ...via(GOLD, 'app-membership-pause-component', ACTIONS, inMenu('Pause')),
    fill: { 'Set pause date range': true },
    taps: ['Accept & continue'],
  },
  'a removed pause': { ...PLANNED, taps: [ACTIONS, inMenu('Remove pause'), 'Yes'] },
  'a resumed membership': { ...of('Kenji'), taps: [ACTIONS, inMenu('Resume'), 'Yes'] },
  'a cancelled membership': { ...PLANNED, taps: [ACTIONS, inMenu('Cancel'), 'Accept'] },
  'a deleted membership': {
    ...via(OVER, LIST, (page) => page.locator(LIST).getByText('History', { exact: true })),
    taps: [ACTIONS, inMenu('Delete'), 'Yes'],
  },
  'the credits of a membership': {
    ...via(PLANNED, 'app-membership-schedule-component', inTab(/^Sessions/)),
    fill: { 'Number of sessions': '5' },
    elsewhere: { 'Number of sessions': '5' },
    taps: ['Save'],
  },
  "a membership's changed start date": {
    ...via(of('Noor'), 'app-membership-change-start-date-component', ACTIONS, inMenu('Change start date')),
    fill: { 'Start date': '2031-07-14' },
    taps: ['Save'],
  },
  'payments linked to a membership': {
    ...via(
      GOLD,
      'app-membership-setup-linked-payment-schedule-component',
      ACTIONS,
      inMenu('Setup linked Stripe payment schedule'),
    ),
    taps: ['Setup linked Stripe payment schedule'],
  },
  'payments unlinked from a membership': {
    ...LINKED,
    taps: [ACTIONS, inMenu('Linked Stripe payment options'), inMenu('Remove Stripe payment schedule'), 'Yes'],
  },
});
