/*
 * Registers the payment writes that an owner makes for one client, grouped by gateway. The groups
 * other than stripe set the business up for their gateway with test.use. Where a write needs
 * something to exist, such as a card, a mandate or a schedule, after sends the requests for it as
 * the owner, and the page then follows CLIENT to the gateway's section.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { test } from '../test.ts';
import { writes } from './writes.ts';

/**
 * Must lead to the same client that after looks up by first name, or the prepared data would
 * belong to someone else.
 */
const CLIENT = ['Clients', 'Client Management', /^Aaliyah Brooks/, 'Finances'];
/**
 * The expiry year is far off, so the card stays valid whenever the tests run.
 */
const CARD = { name: 'Aaliyah Brooks', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2099 };

/** Sends these requests for the client first. */
const after =
  (...requests: readonly (readonly [code: string, fields: object])[]) =>
  async (page: Page) => {
    // The service is reached at the origin of the open page, so the page must have loaded the app
    // before this runs.
    const owner = await new Visitor(new URL(page.url()).origin).signIn('owner@example.com');
    const clients: readonly Readonly<Record<string, string>>[] = await owner.get('clients');
    const client_id = clients.find(({ first }) => first === 'Aaliyah')?.['id'];
    // Requests go out one at a time in the given order, since later ones build on earlier ones: a
    // suspension needs a schedule, and a schedule needs a card.
    for (const [code, fields] of requests) await owner.set(code, { client_id, ...fields });
  };

test.describe('stripe', () => {
  // Without the constant assertion this would widen to an array of mixed items, which doesn't fit
  // the pair that after takes.
  const card = ['manage_stripe', { action: 'add', stripe_card_id: 'tok_Visa_4242_03_2099_a1' }] as const;
  // The add is sent twice so that there is a second card: with a single one there would be nothing
  // to set as default.
  const cards = {
    open: after(card, card),
    sends: 'manage_stripe',
    to: [...CLIENT, 'Stripe'],
    form: 'app-clients-stripe app-list-frame',
  };
  writes({
    'a new default card at Stripe': { ...cards, taps: ['Set as default'] },
    'a card removed at Stripe': { ...cards, taps: ['Remove', 'Yes'] },
  });
});

test.describe('gocardless', () => {
  // Applies to the tests of this describe block, so the other gateways keep their own business.
  test.use({ business: { payment_gateway: 'gocardless', country_id: '36' } });
  // Both entries need an account to act on. The replacement ends in 233 where this one ends in
  // 211, so the two can be told apart.
  const mandate = {
    open: after([
      'gc_add_bank_account',
      { account_holder_name: 'Aaliyah Brooks', account_number: '10492211', bsb1: '062', bsb2: '104' },
    ]),
    to: [...CLIENT, 'GoCardless'],
  };
  writes({
    'a mandate replaced at GoCardless': {
      ...mandate,
      sends: 'gc_replace_bank_account',
      to: [...mandate.to, 'Replace Bank Account', 'Yes'],
      form: 'app-payment-gateway-gocardless-form-component',
      fill: { BSB: '062', 'BSB, second half': '104', 'Account number': '10492233' },
      taps: ['Save', 'Confirm'],
    },
    'a mandate removed at GoCardless': {
      ...mandate,
      sends: 'gc_delete_bank_account',
      form: 'app-clients-gocardless app-list-frame',
      taps: ['Remove Bank Account', 'Yes'],
    },
  });
});

test.describe('ezidebit', () => {
  test.use({ business: { payment_gateway: 'ezidebit', country_id: '36' } });
  // Adding a bank account starts from nothing and needs no open, while removing a card first has
  // to store one.
  writes({
    'a bank account at Ezidebit': {
      sends: 'manage_ezidebit_bank_account',
      to: [...CLIENT, 'Ezidebit', 'Add payment method', 'Bank Account'],
      form: 'app-payment-gateway-ezidebit-form-component',
      fill: {
        BSB: '062',
        'BSB, second half': '104',
        'Account number': '10492211',
        'Account name': 'Aaliyah Brooks',
        'I agree to the': true,
      },
      taps: ['Save'],
    },
    'a card removed at Ezidebit': {
      open: after(['manage_ezidebit', { mode: 'add', ...CARD }]),
      sends: 'manage_ezidebit',
      to: [...CLIENT, 'Ezidebit'],
      form: 'app-clients-ezidebit app-payment-card',
      taps: ['Remove payment method', 'Yes'],
    },
  });
});

test.describe('paysmart', () => {
  test.use({ business: { payment_gateway: 'paysmart' } });
  // Here the card is nested under paydetails; the requests for Ezidebit and Debitsuccess take its
  // fields at the top level.
  const collected = ['manage_paysmart', { action: 'edit', paydetails: CARD }] as const;
  writes({
    'a suspension at Paysmart': {
      open: after(collected),
      sends: 'manage_paysmart_suspension',
      to: [...CLIENT, 'Paysmart', 'Suspend recurring payment'],
      form: 'app-clients-paysmart-suspension-component',
      fill: { 'Suspension start date': '2099-01-05', 'Suspension end date': '2099-02-05' },
      taps: ['Create suspension'],
    },
    'a recurring payment resumed at Paysmart': {
      open: after(collected, [
        'manage_paysmart_suspension',
        { action: 'add', is_unlimited_suspension: true, suspension_start_date: '2099-01-05' },
      ]),
      sends: 'manage_paysmart_suspension',
      to: [...CLIENT, 'Paysmart'],
      form: 'app-clients-paysmart app-list-frame',
      taps: ['Remove suspension', 'Yes'],
    },
  });
});

test.describe('debitsuccess', () => {
  test.use({ business: { payment_gateway: 'debitsuccess' } });
  const stored = ['manage_debitsuccess', { action: 'add', ...CARD }] as const;
  const schedule = { MinimumEffectiveDate: '2099-01-05', Installment: 65, PaymentFrequency: '7' };
  // The states build on each other: stored is one request, paid adds the schedule, and suspended
  // adds a suspension, three requests in all. An entry picks the shortest chain that gives it what
  // it acts on.
  const paid = [stored, ['debitsuccess_recurring_payment', schedule]] as const;
  const suspended = [
    ...paid,
    ['manage_debitsuccess_suspension', { mode: 'add', effective_date: '2099-01-05' }],
  ] as const;
  // Used as it stands by entries that act in the section itself. Those that open a further form
  // extend account.to and name their own form.
  const account = { to: [...CLIENT, 'Debitsuccess'], form: 'app-clients-debitsuccess app-list-frame' };
  // The contract follows a schedule saved in the page, so the schedule is filled in by hand here
  // instead of being sent by after. It stops after Save, and the entry goes on with the contract
  // form.
  const openContract = async (page: Page) => {
    // The card is stored before the gateway opens, so the section already has it when it loads.
    await after(stored)(page);
    await openGateway(page, 'Debitsuccess', 'Aaliyah Brooks');
    await page.getByRole('button', { name: 'New recurring payment schedule' }).click();
    const form = page.locator('app-clients-debitsuccess-recurring-payment-component');
    await form.getByLabel('Start date').fill('2099-01-05');
    await form.getByLabel('Amount').fill('65');
    await form.getByRole('button', { name: 'Save' }).click();
  };
  // Three entries send manage_debitsuccess_suspension and differ in the state they start from:
  // paid for a new suspension, suspended for a note or a removal.
  writes({
    'a schedule at Debitsuccess': {
      open: after(stored),
      sends: 'debitsuccess_recurring_payment',
      to: [...account.to, 'New recurring payment schedule'],
      form: 'app-clients-debitsuccess-recurring-payment-component',
      fill: { 'Start date': '2099-01-05', Amount: '65' },
      adds: true,
      taps: ['Save'],
    },
    'the contract of a schedule': {
      open: openContract,
      sends: 'email_contract',
      form: 'app-payment-gateway-debitsuccess-contract-component',
      taps: ['Proceed'],
    },
    'a schedule suspended at Debitsuccess': {
      ...account,
      open: after(...paid),
      sends: 'debitsuccess_recurring_suspend',
      taps: ['Suspend', 'Yes'],
    },
    'a suspension at Debitsuccess': {
      open: after(...paid),
      sends: 'manage_debitsuccess_suspension',
      to: [...account.to, 'New suspension', 'Understood, proceed'],
      form: 'app-clients-debitsuccess-suspension-component',
      fill: { 'Suspension start date': '2099-01-05', 'Suspension fee (optional)': '5' },
      taps: ['Save'],
    },
    'a note about a suspension': {
      open: after(...suspended),
      sends: 'manage_debitsuccess_suspension',
      to: [...account.to, 'Add note'],
      form: 'app-clients-debitsuces-suspension-note-component',
      fill: { Note: 'On a trip' },
      taps: ['Save'],
    },
    'a suspension removed at Debitsuccess': {
      ...account,
      open: after(...suspended),
      sends: 'manage_debitsuccess_suspension',
      taps: ['Remove suspension', 'Yes'],
    },
    'a card removed at Debitsuccess': {
      ...account,
      open: after(stored),
      sends: 'manage_debitsuccess',
      taps: ['Remove payment method', 'Yes'],
    },
  });
});
