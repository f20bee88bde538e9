/*
 * Hands `writes` the changes made on the settings pages, by the business as well as by clients
 * about themselves. Base objects hold an address with its form, and a case adds the request it
 * sends, the fields it fills and its final taps. Cases for a client set `who`; the others leave it
 * out. Two steps that need more than taps, choosing a trainer's status and renaming the client
 * area, are written as functions.
 */
import type { Page } from '@playwright/test';
import { withoutSignature } from '../accounts/questions.ts';
import { inMenu, writes } from './writes.ts';

const OTHER = { at: '/setting-miscellaneous', form: 'app-setting-miscellaneous' };
/**
 * Shares only the address with OTHER, because the names of locations and categories are entered in
 * a form of their own. It brings its own `taps`, so cases that spread it end with 'Submit' without
 * saying so.
 */
const NAME = { at: OTHER.at, form: 'app-entry-name', taps: ['Submit'] };
const client = 'client@example.com';
/**
 * The selector leaves out the button that adds an entry, so only existing entries can match.
 * `first()` keeps the locator unambiguous when several entries contain the text.
 */
const entry = (name: string) => (page: Page) =>
  page.locator('app-entry-list button:not(.add)').filter({ hasText: name }).first();

/**
 * The path leads to an existing trainer. The case for a new trainer therefore takes only `at` and
 * `form` from here and sets its own path.
 */
const TRAINER = {
  at: '/trainer-management',
  to: [/^Jess Tran/],
  form: 'app-trainer-details',
};
const AREA = { at: '/setting-client-area', form: 'app-setting-client-area' };
const NOTIFICATIONS = { at: '/setting-notifications', form: 'app-setting-notifications' };
/**
 * Choosing an option in a select isn't a tap, so this runs as an `act`. The 'Yes' button is looked
 * up on the whole page, not inside the trainer's form, and the click waits until the button is
 * there.
 */
const chooseStatus = async (page: Page) => {
  await page.locator(TRAINER.form).getByLabel('Status').selectOption('Deactivated');
  await page.getByRole('button', { name: 'Yes' }).click();
};

// Some cases borrow just `OTHER.at` or `AREA.at` instead of spreading the base, because a
// different form opens from that page. In the password case the new password and its repetition
// hold the same text, and an edit has to change both.
writes({
  'a new trainer': {
    at: TRAINER.at,
    to: ['New Trainer'],
    form: TRAINER.form,
    sends: 'trainer',
    fill: { 'First name': 'Iris', 'Last name': 'Okoro' },
    taps: ['Save'],
    adds: true,
  },
  'a changed trainer': {
    ...TRAINER,
    sends: 'trainer',
    fill: { Notes: 'Not on Thursdays' },
    elsewhere: { Address: '4 Banksia Street' },
    taps: ['Save'],
  },
  'a removed trainer': { ...TRAINER, sends: 'trainer', taps: ['Remove', 'Permanently remove'] },
  'a deactivated trainer': { ...TRAINER, sends: 'deactivate_trainer', act: chooseStatus },
  'a password reset email for a trainer': {
    ...TRAINER,
    sends: 'trainer_invitation',
    taps: ['Send password reset email'],
  },
  'notification settings': { ...NOTIFICATIONS, sends: 'settings', taps: ['Save'] },
  'the sender of text messages': {
    ...NOTIFICATIONS,
    sends: 'sms_sender',
    to: ['SMS text reminders'],
    fill: { 'Sender ID': 'Northlane' },
    taps: ['Save sender ID'],
  },
  'settings of the client area': {
    ...AREA,
    sends: 'client_area_settings',
    fill: { 'custom text on the Client Area Website': 'Open from six' },
    taps: ['Save'],
  },
  'a renamed client area': {
    ...AREA,
    sends: 'client_area_settings',
    // The name field is filled only after 'Change name' has been clicked, so the order of these
    // two steps matters. Both are looked up within the form passed in.
    also: async (area) => {
      await area.getByRole('button', { name: 'Change name' }).click();
      await area.getByLabel('Client Area name').fill('northside');
    },
    act: async (page) => {
      const change = page.getByRole('button', { name: 'Change name' });
      // The button is clicked only if it is showing at this moment, since `isVisible` answers at
      // once without waiting. When it isn't showing, the function goes straight on to 'Save name';
      // an unconditional click would wait for the button until it timed out.
      if (await change.isVisible()) await change.click();
      await page.getByRole('button', { name: 'Save name' }).click();
    },
  },
  'the order of the store': {
    at: AREA.at,
    to: ["Set the sorting display order for the Store's items"],
    form: 'sort-store',
    sends: 'store_types_order',
    taps: ['Save'],
  },
  'push reminders': {
    sends: 'push_settings',
    at: '/setting-push-notifications',
    form: 'app-setting-push-notification',
    fill: { 'Remind me this far in advance': '45' },
    taps: ['Save'],
  },
  "a client's profile": {
    who: client,
    sends: 'personal_info_set',
    at: '/setting-personal-settings',
    form: 'app-personal-settings',
    fill: { Address: '4 Banksia Street' },
    elsewhere: { 'Emergency contact': 'Nora' },
    taps: ['Save'],
  },
  "a client's personal info": {
    who: client,
    sends: 'personal_info_set',
    at: '/personal-info',
    form: 'app-my-personal-info',
    fill: { Plan: 'Two runs a week' },
    elsewhere: { Goals: 'A marathon' },
    taps: ['Save'],
  },
  "a client's communication preferences": {
    who: client,
    sends: 'save_communication_preferences',
    // Opens the page itself instead of giving an `at`, because `withoutSignature` has to finish
    // before the preferences are loaded.
    open: async (page) => {
      await withoutSignature(page);
      await page.goto('/communication-preferences');
    },
    form: 'app-my-communication-preferences',
    taps: ['Save'],
  },
  "a trainer's name": {
    sends: 'update_user_profile',
    at: '/setting-personal',
    form: 'app-setting-personal',
    fill: { 'Last name': 'Marlow' },
    elsewhere: { 'First name': 'Sofie' },
    taps: ['Save'],
  },
  'a changed email address': {
    sends: 'update_user_profile',
    at: '/setting-personal',
    to: ['Change email'],
    form: 'app-settings-profile-email-component',
    fill: { 'Enter current password': 'korvanta-demo', 'Enter new email address': 'sofia@example.com' },
    taps: ['Save'],
  },
  'account settings': {
    sends: 'update_user_profile',
    at: '/setting-account',
    form: 'app-setting-account',
    fill: { City: 'Perth' },
    elsewhere: { Address: '4 Banksia Street' },
    taps: ['Save'],
  },
  'a family member added by a client': {
    who: client,
    sends: 'add_family_account',
    at: '/setting-family-account',
    to: ['New family member'],
    form: 'app-client-family-member-popup-component',
    fill: { 'First name': 'Ida', 'Last name': 'Lindqvist' },
    adds: true,
    taps: ['Save'],
  },
  'a new password': {
    who: client,
    sends: 'client_personal_settings',
    at: '/change-password',
    form: 'app-change-password',
    fill: {
      'Enter current password': 'korvanta-demo',
      'New password': 'a-new-secret',
      'Re-enter new password': 'a-new-secret',
    },
    taps: ['Save'],
  },
  'invoice settings': {
    sends: 'invoices_settings',
    at: '/setting-invoice-receipts-tax',
    form: 'app-setting-invoice-receipts-tax',
    fill: { 'Start invoice numbers from': '2000' },
    taps: ['Save'],
  },
  'default notifications for bookings': {
    ...OTHER,
    sends: 'notify_clients',
    to: ['Notify Clients'],
    taps: ['Save'],
  },
  'a new location': {
    ...NAME,
    sends: 'event_location',
    to: ['Manage locations', 'Add location'],
    fill: { 'Location name': 'Roof' },
    adds: true,
  },
  'a new class category': {
    ...NAME,
    sends: 'event_category',
    to: ['Manage Class Categories', 'Add category'],
    fill: { 'Class category name': 'Dance' },
    adds: true,
  },
  'a renamed payment category': {
    ...NAME,
    sends: 'payment_category',
    to: ['Manage Payment Categories', entry(''), inMenu('Edit')],
    fill: { 'Payment category name': 'Others' },
    elsewhere: {},
  },
  'the colours of a session category': {
    at: OTHER.at,
    sends: 'event_category',
    to: ['Manage Session Categories', entry('Assessment')],
    form: 'app-category-modal',
    fill: { Name: 'Assessment' },
    elsewhere: {},
    taps: ['Save'],
  },
  'a removed expense category': {
    ...OTHER,
    sends: 'expense_categories',
    to: ['Manage Expenses Categories'],
    taps: [entry(''), inMenu('Delete'), 'Yes'],
  },
});
