/*
 * Hands `writes` the changes to a client's recurring payments. `of` builds the common part, from
 * the search for the client to the list of payments, and `editing` adds the steps into one
 * payment's schedule. The cases then add what they fill in or tap, mostly on the payment named in
 * TRAINING.
 */
import type { Page } from '@playwright/test';
import { dayAhead } from '../days.ts';
import { type Write, inMenu, writes } from './writes.ts';

const LIST = 'app-clients-recurring-card-payments-component';
const SCHEDULE = 'app-clients-recurring-payment-schedule-component';

const inList = (name: string) => (page: Page) => page.locator(LIST).getByRole('button', { name });
/**
 * Extra arguments go after the four common steps, so `editing` yields six: client, 'Finances',
 * 'Stripe', 'Recurring payments', the payment, 'Edit'. `Write['to']` is optional, hence
 * `NonNullable` for the rest parameter.
 */
const of = (sends: string, form: string, ...to: NonNullable<Write['to']>): Write => ({
  sends,
  at: '/clients-list',
  open: (page) => page.getByRole('searchbox').fill('Hannah'),
  to: [/^Hannah/, 'Finances', 'Stripe', 'Recurring payments', ...to],
  form,
});
const editing = (name: string, sends: string) => of(sends, SCHEDULE, inList(name), inMenu('Edit'));
/**
 * Takes the last matching button among the period rows. The action goes into the pattern
 * unescaped, so characters with a meaning in regular expressions would change what it matches.
 */
const period = (action: string) => (page: Page) =>
  page
    .locator('app-period-row')
    .getByRole('button', { name: new RegExp(`^${action}`) })
    .last();

const TRAINING = 'Weekly personal training';
const MANAGED = of('manage_recurring_payment', LIST);

// `dayAhead()` runs once, when this table is built, not when the form is filled. A `done` written
// before a spread survives because `of` sets no such property.
writes({
  'a new recurring payment': {
    ...of('recurring_payment', SCHEDULE, 'New recurring payment'),
    fill: {
      'Payment name': 'Rent',
      'Start date': dayAhead(),
      'Number of payments': '4',
      'Payment amount': '10.01',
    },
    adds: true,
    taps: ['Save'],
  },
  'the amount of a recurring payment': {
    ...editing(TRAINING, 'recurring_payment_amount'),
    fill: { 'Payment amount': '70.50' },
    taps: ['Save'],
  },
  'the category of a recurring payment': {
    ...editing(TRAINING, 'recurring_payment_category'),
    // The index counts from zero, so this chooses the third option.
    act: (page) => page.getByLabel('Payment category').selectOption({ index: 2 }),
  },
  'the amount of one recurring payment period': {
    ...editing(TRAINING, 'recurring_payment_list'),
    also: async (form) => {
      // The amount field is looked up after this click. `last()` here goes with the `last()` in
      // `period`, which picks the button that saves.
      await form.getByRole('button', { name: /^Edit/ }).last().click();
      await form.getByRole('textbox', { name: /^Amount for/ }).fill('20');
    },
    taps: [period('Save')],
  },
  'a skipped recurring payment period': {
    ...editing(TRAINING, 'recurring_payment_list'),
    taps: [period('Skip'), 'Yes'],
  },
  'a restored recurring payment period': {
    ...editing('Gold', 'recurring_payment_list'),
    taps: [period('Restore'), 'Yes'],
  },
  'a retried recurring payment': {
    done: /no failed payment to retry/,
    ...editing(TRAINING, 'retry_charge'),
    taps: [period('Retry'), 'Yes'],
  },
  'a paused recurring payment': {
    ...of(
      'manage_recurring_payment',
      'app-clients-pause-recurring-payments-component',
      inList(TRAINING),
      inMenu('Pause'),
    ),
    fill: { 'Set pause date range': true },
    taps: ['Pause'],
  },
  'a resumed recurring payment': { ...MANAGED, taps: [inList('Locker'), inMenu('Resume'), 'Yes'] },
  'a cancelled recurring payment': { ...MANAGED, taps: [inList(TRAINING), inMenu('Cancel'), 'Yes'] },
  'a recurring payment cancelled from its schedule': {
    done: /has ended/,
    ...editing(TRAINING, 'manage_recurring_payment'),
    taps: ['Cancel', 'Yes'],
  },
  'a deleted recurring payment': {
    ...MANAGED,
    taps: [inList('First steps in lifting'), inMenu('Delete'), 'Yes'],
  },
});
