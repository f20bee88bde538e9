/*
 * Registers the writes to clients and what hangs on them: details, status, notes, family members
 * and products. Paths grow from LIST by spreading, so a renamed menu item is changed in one place.
 * Entries that need a record of their own make it through the page in also, and wait for the app's
 * message before the taps begin.
 */
import { type Locator, type Page, expect } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const LIST = ['Clients', 'Client Management'];
const BEN = [...LIST, /^Ben Carter/];
const PRODUCTS = [...BEN, 'Services', 'Products'];
const FAMILY = [...LIST, /^Daniel/, 'Family Accounts'];
/**
 * One save of the edit form stands behind three entries, which differ in sends: the client, the
 * billing address and the custom fields.
 */
const CHANGED = {
  to: [...BEN, 'Edit'],
  form: 'app-clients-details',
  fill: { Mobile: '0491 570 006' },
  taps: ['Save'],
};

/**
 * Starts within the list of notes, but looks for the editor on the whole page, as it needn't be
 * inside that list.
 */
async function addNote(notes: Locator, page: Page): Promise<void> {
  await notes.getByRole('button', { name: 'New note' }).click();
  // Without exact, the label would also match longer ones that contain the word, in any case, such
  // as 'Important notes'.
  await page.getByLabel('Note', { exact: true }).fill('Left knee');
  await page.getByRole('button', { name: 'Save' }).click();
  // Returns once the app confirms the note, so callers can open its actions straight away.
  await expect(page.getByText('Note added')).toBeVisible();
}

// Where a dialog repeats the name of the button that opened it, as with Delete, the second tap is
// looked up inside the dialog. The invited client differs from the new one by an email address and
// a ticked Client Login.
writes({
  'a new client': {
    sends: 'client',
    to: [...LIST, 'New client'],
    form: 'app-clients-details',
    fill: { 'First name': 'Ada', 'Last name': 'Lovelace' },
    adds: true,
    taps: ['Save'],
  },
  'a changed client': { ...CHANGED, sends: 'client', elsewhere: { 'Important notes': 'Asthma' } },
  "a client's changed billing address": { ...CHANGED, sends: 'client_billing_address' },
  "a client's changed custom fields": { ...CHANGED, sends: 'edit_client_fields' },
  'a password reset email for a client': {
    sends: 'restore_password',
    to: [...LIST, /^Aaliyah Brooks/, 'Edit'],
    form: 'app-clients-details',
    taps: ['Send password reset email'],
  },
  'an invited client': {
    sends: 'send_activation_email',
    to: [...LIST, 'New client'],
    form: 'app-clients-details',
    fill: { 'First name': 'Ada', 'Last name': 'Lovelace', Email: 'ada@example.com', 'Client Login': true },
    taps: ['Save'],
  },
  'a deleted client': {
    sends: 'client',
    to: [...LIST, 'Inactive', (page) => page.locator('app-clients-list .row-opener').first()],
    form: 'app-clients-setting',
    taps: ['Delete', (page) => page.getByRole('alertdialog').getByRole('button', { name: 'Delete' })],
  },
  "a client's status": {
    sends: 'client',
    to: BEN,
    form: 'app-clients-setting',
    // Choosing from a select isn't a tap, so this entry passes a function in act instead of a list
    // in taps.
    act: async (page) => {
      await page.getByLabel('Status').selectOption('Inactive');
      await page.getByRole('button', { name: 'Yes' }).click();
    },
  },
  'a new note': {
    sends: 'client_note',
    adds: true,
    to: [...BEN, 'Notes', 'New note'],
    form: 'app-client-note-component',
    fill: { Note: 'Left knee' },
    taps: ['Save'],
  },
  'a changed note': {
    sends: 'client_note',
    at: '/clients-list',
    // Filters the list first, so that Hannah's row is there for the first step in to.
    open: (page) => page.getByRole('searchbox').fill('Hannah'),
    to: [/^Hannah/, 'Notes', 'Actions', inMenu('Edit')],
    form: 'app-client-note-component',
    fill: { Note: 'Left knee' },
    elsewhere: { Date: '2026-03-03' },
    taps: ['Save'],
  },
  'a removed note': {
    sends: 'client_note',
    to: [...BEN, 'Notes'],
    form: 'app-clients-notes',
    also: addNote,
    taps: ['Actions', inMenu('Remove')],
  },
  'a restored note': {
    sends: 'client_note_undo_deletion',
    to: [...BEN, 'Notes'],
    form: 'app-clients-notes',
    // Undo appears after a removal, so the note is added and removed here, and the tap on Undo is
    // left as the write itself.
    also: async (notes, page) => {
      await addNote(notes, page);
      await notes.getByRole('button', { name: 'Actions' }).click();
      // inMenu returns a step that takes the page. In taps it is passed on as it is; here it has
      // to be called and clicked by hand.
      await inMenu('Remove')(page).click();
      await expect(notes.getByRole('button', { name: 'Undo' })).toBeVisible();
    },
    taps: ['Undo'],
  },
  'a new family member': {
    sends: 'add_family_account',
    to: [...FAMILY, 'New family member'],
    form: 'app-client-family-member-popup-component',
    fill: { 'First name': 'Ife', 'Last name': 'Okafor' },
    adds: true,
    taps: ['Save'],
  },
  'a removed family member': {
    sends: 'delete_family_account',
    to: FAMILY,
    form: 'app-clients-family-account',
    // A new client owes nothing yet.
    also: async (family, page) => {
      // Makes the member that the taps then remove, found there by the first name Ife. The wait
      // for the message at the end keeps the taps from starting before the account exists.
      await family.getByRole('button', { name: 'New family member' }).click();
      await page.getByLabel('First name').fill('Ife');
      await page.getByLabel('Last name').fill('Okafor');
      await page.getByRole('button', { name: 'Save' }).click();
      await expect(page.getByText('Account successfully added')).toBeVisible();
    },
    taps: [/Ife/, inMenu('Remove'), 'Yes'],
  },
  'a product for a client': {
    sends: 'assign_product',
    to: [...PRODUCTS, 'Add product', /Training gear/, (page: Page) => page.getByText('Foam roller').last()],
    form: 'app-services-product',
    fill: { Price: '18' },
    adds: true,
    taps: ['Save'],
  },
  'a product removed from a client': {
    sends: 'product_management',
    to: PRODUCTS,
    form: 'app-clients-products',
    taps: [
      (page) => page.locator('app-clients-products .card-row').first().getByRole('button').first(),
      inMenu('Remove'),
      'Yes',
    ],
  },
});
