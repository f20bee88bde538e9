import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const NEW = ['Clients', 'Client Management', /^Ben Carter/, 'Finances', 'New transaction'];
const payment = (page: Page) => page.locator('app-payments .row').first().getByRole('button').first();

writes({
  'a payment': {
    sends: 'payment',
    to: NEW,
    form: 'app-add-payment-modal',
    fill: { 'Payment amount': '20', 'Payment type': 'Cheque', 'Payment notes': 'Paid at the desk' },
    taps: ['Save'],
  },
  'a charge': {
    sends: 'client_charge',
    to: [...NEW, 'New charge'],
    form: 'app-add-payment-modal',
    fill: { 'Charge amount': '20', 'Charge notes': 'Chalk' },
    taps: ['Save'],
  },
  'a removed payment': {
    sends: 'payment',
    to: ['Finances', 'Payments'],
    form: 'app-payments',
    taps: [payment, inMenu('Remove'), 'Yes'],
  },
});
