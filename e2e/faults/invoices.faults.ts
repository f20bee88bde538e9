/*
 * Covers creating, changing, emailing, paying and removing invoices. An existing invoice is found
 * by text in its row, either the client's name or its unpaid state, and then acted on from its
 * details. A new one also needs an item, which is added through a dialog before the form is saved.
 */
import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const INVOICES = ['Finances', 'Invoices'];
/**
 * Gives the row itself and not a button in it, so the tap lands on the row. The first match is
 * used when several invoices contain the text.
 */
const rowWith = (text: string) => (page: Page) =>
  page.locator('app-invoice-list .row', { hasText: text }).first();
const ofBen = rowWith('Ben Carter');

writes({
  'a new invoice': {
    sends: 'invoice',
    to: [...INVOICES, 'New invoice', (page) => page.getByText('Select client…'), /^Ben Carter/],
    form: 'app-add-invoice-modal',
    fill: { Reference: 'March', Notes: 'Thank you' },
    // The item dialog is searched for on the page, while the button that opens it and the finished
    // item are looked up in the invoice form.
    also: async (form, page) => {
      await form.getByRole('button', { name: '+ Add an item…' }).click();
      await page.getByRole('tab', { name: 'Other (custom item)' }).click();
      await page.getByRole('textbox', { name: 'Description' }).fill('Training plan');
      await page.getByRole('textbox', { name: 'Price' }).fill('15');
      // Names match by substring unless exact is set, so a plain 'Add' would also fit '+ Add an
      // item…'.
      await page.getByRole('button', { name: 'Add', exact: true }).click();
      // Waits until the item shows in the form, so that Save can't run ahead of it.
      await form.getByText('Training plan').waitFor();
    },
    adds: true,
    taps: ['Save'],
  },
  'a changed invoice': {
    sends: 'invoice',
    to: [...INVOICES, ofBen, 'Actions', inMenu('Edit Invoice')],
    form: 'app-add-invoice-modal',
    fill: { Reference: 'March' },
    elsewhere: { Notes: 'Thank you' },
    taps: ['Save'],
  },
  'an invoice by email': {
    sends: 'send_invoices',
    adds: true,
    to: [...INVOICES, ofBen],
    form: 'app-invoice-details-component',
    taps: ['Send', 'Yes'],
  },
  'a payment assigned to an invoice': {
    sends: 'assign_payment',
    to: [...INVOICES, rowWith('Not paid'), 'Actions', inMenu('Assign payment')],
    form: 'app-invoice-assign-payment-modal',
    also: (form) => form.getByRole('radio').first().check(),
    taps: ['Assign'],
  },
  'a removed invoice': {
    sends: 'delete_invoices',
    to: [...INVOICES, ofBen],
    form: 'app-invoice-details-component',
    taps: ['Actions', inMenu('Remove Invoice'), 'Yes'],
  },
});
