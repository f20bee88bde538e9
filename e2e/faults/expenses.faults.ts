/*
 * Covers creating, repeating, changing and removing an expense, all sent under the same name. The
 * cases share the LIST route and the values in fill, while row finds an existing expense to act
 * on.
 */
import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const LIST = ['Finances', 'Expenses'];
/**
 * The text may match any part of the row, and the first such row wins. Its button is taken without
 * a further first(), so a click fails if the row has several buttons.
 */
const row = (text: string) => (page: Page) =>
  page.locator('app-expense-item', { hasText: text }).first().getByRole('button');
/**
 * The repeating case spreads these values and adds two checkboxes, so a change here reaches both
 * new expenses.
 */
const fill = { Amount: '20', 'Supplier/Vendor': 'Corner Shop', Description: 'Chalk' };

writes({
  'a new expense': {
    sends: 'expenses',
    to: [...LIST, 'New expense'],
    form: 'app-expense-modal',
    fill,
    adds: true,
    taps: ['Save'],
  },
  'a new repeating expense': {
    sends: 'expenses',
    to: [...LIST, 'New expense'],
    form: 'app-expense-modal',
    fill: { ...fill, 'Recurring expense': true, 'No end date (endless)': true },
    adds: true,
    taps: ['Save'],
  },
  'a changed expense': {
    sends: 'expenses',
    to: [...LIST, row('Equipment'), inMenu('Edit')],
    form: 'app-expense-modal',
    fill: { Amount: '20' },
    elsewhere: { Description: 'Chalk' },
    taps: ['Save'],
  },
  'a removed expense': {
    sends: 'expenses',
    to: LIST,
    form: 'app-expenses',
    taps: [row('Equipment'), inMenu('Remove'), 'Yes'],
  },
});
