/*
 * Hands `writes` the changes to packages and memberships, first as the business offers them and
 * then as clients hold them. The cases share a few base objects, spread in first so that a
 * property written after the spread replaces the inherited one. Steps in `to` and `taps` are
 * texts, patterns, or functions that turn the page into a locator. Changing a base path moves the
 * cases built on it too.
 */
import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const CATALOGUE = ['Services', 'Packages', /Personal training/];
/**
 * Gives back a function because no page exists yet when the tables are built. The name matches as
 * a substring without regard to case, so a second visible row containing 'Silver' would make the
 * locator ambiguous and a click on it fail.
 */
const editIn = (name: string) => (page: Page) =>
  page.locator('.card-row:visible', { hasText: name }).getByRole('button', { name: /^Edit/ });
const NEW_PACKAGE = {
  sends: 'service_package',
  to: [...CATALOGUE, 'New package'],
  form: 'app-services-package',
};
/**
 * `to` replaces the inherited path as a whole, so 'New package' is gone and the path ends at the
 * Edit button of the named row.
 */
const PACKAGE = { ...NEW_PACKAGE, to: [...CATALOGUE, editIn('5 personal sessions')] };

writes({
  'a new package': {
    ...NEW_PACKAGE,
    adds: true,
    fill: { 'Package name': 'Ten', Price: '199.95', Sessions: '10' },
    taps: ['Save'],
  },
  'a free package': {
    ...NEW_PACKAGE,
    adds: 2,
    fill: { 'Package name': 'Ten' },
    taps: ['Save', 'Yes', 'Yes'],
  },
  'a changed package': {
    ...PACKAGE,
    fill: { Price: '321' },
    elsewhere: { 'Package description': 'An hour each' },
    taps: ['Save'],
  },
  'a removed package': { ...PACKAGE, taps: ['Remove', 'Yes'] },
});

const NEW_MEMBERSHIP = {
  sends: 'service_membership',
  to: ['Services', 'Memberships', 'New membership'],
  form: 'app-services-membership',
};
const MEMBERSHIP = { ...NEW_MEMBERSHIP, to: ['Services', 'Memberships', editIn('Silver')] };

writes({
  'a new membership': {
    ...NEW_MEMBERSHIP,
    adds: true,
    fill: { 'Membership name': 'Bronze', 'Membership duration': '12', Price: '19.95', Sessions: '2' },
    taps: ['Save'],
  },
  'a free membership': {
    ...NEW_MEMBERSHIP,
    adds: 2,
    fill: { 'Membership name': 'Bronze', Rollover: true },
    taps: ['Save', 'Yes', 'Yes'],
  },
  'a changed membership': {
    ...MEMBERSHIP,
    fill: { Price: '25.5' },
    elsewhere: { 'Membership description': 'Every class' },
    taps: ['Save'],
  },
  'a removed membership': { ...MEMBERSHIP, taps: ['Remove', 'Yes'] },
});

const HELD = {
  sends: 'package_management',
  to: ['Clients', 'Client Management', /^Ben Carter/, 'Services'],
  form: 'app-clients-packages',
};
const OVER = { ...HELD, to: ['Clients', 'Client Management', /^Carlos Mendes/, 'Services', 'History'] };
/**
 * Extends the path of HELD instead of replacing it: four steps to the client's services, then the
 * actions menu and its 'Edit' item.
 */
const EDIT = {
  ...HELD,
  to: [...HELD.to, /^Actions for/, inMenu('Edit')],
  form: 'app-package-edit-component',
};

/**
 * Serves as an `act`, since a list of taps can't type. `fill` replaces what the field holds, so
 * running this twice still leaves 12, not 1212.
 */
async function typeCount(page: Page): Promise<void> {
  const field = page.getByRole('textbox', { name: 'Sessions in total' });
  await field.fill('12');
  await field.press('Enter');
  await page.getByRole('button', { name: 'Yes' }).click();
}

writes({
  'a package for a client': {
    sends: 'assign_package',
    to: [
      ...HELD.to,
      'Add package',
      /Personal training/,
      (page) => page.getByText('5 personal sessions').last(),
    ],
    form: 'app-services-package',
    fill: { 'Package name': 'Five with Maya', Price: '300' },
    adds: true,
    taps: ['Save'],
  },
  'a membership for a client': {
    sends: 'assign_membership',
    to: [...HELD.to, 'Memberships', 'Add membership', (page) => page.getByText('Silver').last()],
    form: 'app-services-membership',
    fill: { 'Membership name': 'Silver with Maya', 'Start date': '2031-07-14' },
    // 21 July is exactly one week after the start date of 14 July filled in above. Moving the
    // start date means choosing another day to skip.
    also: (form) => form.getByRole('button', { name: /^Skip 21 July/ }).click(),
    adds: true,
    taps: ['Save'],
  },
  "a client's credits": { ...HELD, act: typeCount },
  'a renewal': { ...HELD, taps: [/^Actions for/, inMenu('Auto-renew'), 'Okay'] },
  'an expiry date': {
    ...HELD,
    to: [...HELD.to, /^Actions for/, inMenu('Set expiry date')],
    form: 'app-package-expiry-date-component',
    // The bare `input` selector relies on this form having a single input, because `fill` fails
    // when its locator matches several.
    also: (form) => form.locator('input').fill('2031-07-15'),
    taps: ['Save'],
  },
  "a client's changed package": {
    ...EDIT,
    sends: 'update_client_package',
    fill: { 'Package name': 'Ten with Maya' },
    elsewhere: { 'Package description': 'An hour each' },
    taps: ['Save'],
  },
  'a package cancelled from its form': { ...EDIT, taps: ['Cancel', 'Yes'], done: /no longer active/ },
  'a cancelled package': { ...HELD, taps: [/^Actions for/, inMenu('Cancel'), 'Yes'] },
  'a deleted package': { ...OVER, taps: [/^Actions for/, inMenu('Delete'), 'Yes'] },
  'a restored expired package': {
    ...OVER,
    to: [...OVER.to, /^Actions for/, inMenu('Restore')],
    form: 'app-package-expiry-date-component',
    also: (form) => form.locator('input').fill('2031-07-15'),
    taps: ['Restore'],
  },
});
