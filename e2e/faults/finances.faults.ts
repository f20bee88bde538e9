/*
 * Covers the writes on payments and charges, both from a client's own Finances tab and from the
 * lists under the main Finances menu. Rows are found by their text through rowOf, and the
 * resulting steps serve either to open an item or, wrapped in menuOf, to reach its menu. The
 * removal of an Ezidebit transaction differs: it filters the list first and then acts on whatever
 * row comes first.
 */
import { type Page, expect } from '@playwright/test';
import { inMenu, menuOf, writes } from './writes.ts';

const CLIENT = ['Clients', 'Client Management', /^Ben Carter/, 'Finances'];
/**
 * Opens the form for a payment. The charge case appends 'New charge' to the same route, and so
 * stays in the same modal.
 */
const NEW = [...CLIENT, 'New transaction'];
/**
 * For example, rowOf('app-payments', 'Cash') gives the first button in the first row of
 * app-payments that contains "Cash". The list name keeps rows of other lists out, and the lookup
 * waits until a page is passed in.
 */
const rowOf = (list: string, text: string) => (page: Page) =>
  page.locator(`${list} .row`, { hasText: text }).first().getByRole('button').first();
const payment = rowOf('app-payments', 'Cash');
/**
 * The refund case needs a payment whose row mentions Stripe, while the edit, receipt and removal
 * cases use the cash one.
 */
const card = rowOf('app-payments', 'Stripe');
const charge = rowOf('app-clients-transactions', 'Charge');

writes({
  'a payment': {
    sends: 'payment',
    to: NEW,
    form: 'app-add-payment-modal',
    fill: { 'Payment amount': '20', 'Payment type': 'Cheque', 'Payment notes': 'Paid at the desk' },
    adds: true,
    taps: ['Save'],
  },
  'a payment by stored card': {
    sends: 'payment',
    to: ['Clients', 'Client Management', /^Aaliyah Brooks/, 'Finances', 'New transaction'],
    form: 'app-add-payment-modal',
    fill: { 'Payment amount': '20' },
    adds: true,
    taps: ['Save', 'Yes'],
  },
  'a changed payment': {
    sends: 'payment',
    to: ['Finances', 'Payments', payment, inMenu('Edit')],
    form: 'app-payment-modal',
    fill: { 'Payment amount': '20' },
    elsewhere: { 'Payment notes': 'Counted again' },
    taps: ['Save'],
  },
  'a refunded payment': {
    sends: 'payment_refund',
    to: ['Finances', 'Payments'],
    form: 'app-payments',
    taps: [menuOf(card), inMenu('Refund'), 'Yes', 'Keep it'],
  },
  'an emailed receipt': {
    sends: 'email_receipt',
    to: ['Finances', 'Payments'],
    form: 'app-payments',
    taps: [menuOf(payment), (page) => page.getByRole('menuitem', { name: 'Email receipt' }), 'Yes'],
  },
  'a removed payment': {
    sends: 'payment',
    to: ['Finances', 'Payments'],
    form: 'app-payments',
    taps: [menuOf(payment), inMenu('Remove'), 'Yes'],
  },
  'a removed payment that failed at Ezidebit': {
    sends: 'ezi_payment',
    to: ['Finances', 'Transactions'],
    form: 'app-transactions-page',
    fill: { 'Search description': 'Ezidebit' },
    // The assertion retries until the first item mentions Ezidebit. Without it, the menu tap,
    // which also takes the first row, could land on a row from before the search took effect.
    also: (list) =>
      expect(list.locator('app-transaction-item-component').first()).toContainText('(Ezidebit)'),
    taps: [
      menuOf((page) => page.locator('app-transactions-page .row-opener').first()),
      inMenu('Remove'),
      'Yes',
    ],
  },
  'a payment removed from its form': {
    sends: 'payment',
    to: ['Finances', 'Payments', payment, inMenu('Edit')],
    form: 'app-payment-modal',
    taps: ['Remove', 'Yes'],
  },
  'a charge': {
    sends: 'client_charge',
    to: [...NEW, 'New charge'],
    form: 'app-add-payment-modal',
    fill: { 'Charge amount': '20', 'Charge notes': 'Chalk' },
    adds: true,
    taps: ['Save'],
  },
  'a changed charge': {
    sends: 'client_charge',
    to: [...CLIENT, charge, inMenu('Edit')],
    form: 'app-custom-charge-modal',
    fill: { 'Charge amount': '20' },
    elsewhere: { 'Charge notes': 'Charge for chalk' },
    taps: ['Save'],
  },
  'a removed charge': {
    sends: 'client_charge',
    to: CLIENT,
    form: 'app-clients-transactions',
    taps: [menuOf(charge), inMenu('Remove'), 'Yes'],
  },
});
