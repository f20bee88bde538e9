import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const LIST = 'app-clients-memberships';
const PERIODS = 'app-membership-recurring-payment-schedule-component';
const ACTIONS = /^Actions for/;
const of = (client: string) => ({
  sends: 'membership_management',
  at: '/clients-list',
  open: (page: Page) => page.getByRole('searchbox').fill(client),
  to: [new RegExp(`^${client}`), 'Services', 'Memberships'],
  form: LIST,
});
const GOLD = of('Alexandrina');
const LINKED = of('Hannah');
const PLANNED = of('Ben Carter');
const OVER = of('Kwame');

const editing = <T extends { readonly to: readonly unknown[] }>(held: T) => ({
  ...held,
  to: [...held.to, ACTIONS, inMenu('Edit')] as never,
  form: PERIODS,
});
const lastPeriod = (action: string) => (page: Page) =>
  page
    .locator('app-period-row')
    .getByRole('button', { name: new RegExp(`^${action}`) })
    .last();

writes({
  'changed terms of a membership': { ...editing(GOLD), fill: { Price: '44.50' }, taps: ['Save', 'Accept'] },
  'the amount of one period': {
    ...editing(GOLD),
    also: async (form) => {
      await form.getByRole('button', { name: /^Edit/ }).last().click();
      await form.getByRole('textbox', { name: /^Amount for/ }).fill('20');
    },
    taps: [lastPeriod('Save'), 'Accept'],
  },
  'a skipped period': {
    ...editing(LINKED),
    to: [...editing(LINKED).to, lastPeriod('Skip')] as never,
    sends: 'recurring_period',
    form: 'app-membership-skip-payment-period-component',
    fill: { 'Skip membership credits': true },
    taps: ['Skip payment only'],
  },
  'a restored period': {
    ...editing(LINKED),
    sends: 'recurring_period',
    taps: [lastPeriod('Restore'), 'Yes'],
  },
  'another try at a failed payment': {
    ...editing(LINKED),
    sends: 'retry_charge',
    taps: [lastPeriod('Retry'), 'Yes'],
  },
  'a pause between two days': {
    ...GOLD,
    to: [...GOLD.to, ACTIONS, inMenu('Pause')],
    form: 'app-membership-pause-component',
    fill: { 'Set pause date range': true },
    taps: ['Accept & continue', 'Accept'],
  },
  'a pause taken away': { ...PLANNED, taps: [ACTIONS, inMenu('Remove pause'), 'Yes'] },
  'a resumed membership': { ...of('Kenji'), taps: [ACTIONS, inMenu('Resume'), 'Yes'] },
  'a cancelled membership': { ...PLANNED, taps: [ACTIONS, inMenu('Cancel'), 'Accept'] },
  'a deleted membership': {
    ...OVER,
    to: [...OVER.to, 'History'],
    taps: [ACTIONS, inMenu('Delete'), 'Yes'],
  },
  'the credits of a membership': {
    ...PLANNED,
    to: [...PLANNED.to, /^Sessions/],
    form: 'app-membership-schedule-component',
    fill: { 'Number of sessions': '5' },
    taps: ['Save'],
  },
  'another start of a membership': {
    ...of('Noor'),
    to: [...of('Noor').to, ACTIONS, inMenu('Change start date')],
    form: 'app-membership-change-start-date-component',
    fill: { 'Start date': '2031-07-14' },
    taps: ['Save'],
  },
  'payments linked to a membership': {
    ...GOLD,
    to: [...GOLD.to, ACTIONS, inMenu('Setup linked Stripe payment schedule')],
    form: 'app-membership-setup-linked-payment-schedule-component',
    taps: ['Setup linked Stripe payment schedule'],
  },
  'payments no longer linked to a membership': {
    ...LINKED,
    taps: [ACTIONS, inMenu('Linked Stripe payment options'), inMenu('Remove Stripe payment schedule'), 'Yes'],
  },
});
