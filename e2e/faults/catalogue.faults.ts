/*
 * Registers the writes to what a business sells: products, their categories, promo codes, and
 * templates for classes and sessions. Each group has a base object that its entries spread first
 * and then override, so keys written after the spread win. Small functions such as card and on
 * build page steps from a name.
 */
import type { Locator, Page } from '@playwright/test';
import { moveUp } from '../move-up.ts';
import { inMenu, writes } from './writes.ts';

/**
 * Takes the name now and the page later, so card('Mobility') can stand in a list of steps.
 */
const card = (name: string) => (page: Page) => page.locator('.card-row:visible', { hasText: name });
const on = (name: string, button: RegExp) => (page: Page) =>
  card(name)(page).getByRole('button', { name: button });

const GEAR = ['Services', 'Products', /Training gear/];
const NEW_PRODUCT = { sends: 'service_product', to: [...GEAR, 'New product'], form: 'app-services-product' };
/**
 * Adding and editing share the request and the form; just the path differs.
 */
const PRODUCT = { ...NEW_PRODUCT, to: [...GEAR, on('Foam roller', /^Edit/)] };

async function pickPhoto(page: Page): Promise<void> {
  // The wait starts before the click and isn't awaited yet. Awaiting it here would block the click
  // that opens the chooser, and starting it after the click could miss the event.
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Photo Library').click();
  // A relative path is resolved from the working directory, so the run has to start at the project
  // root.
  await (await chooser).setFiles('src/assets/icon/icon-192.png');
}

writes({
  'a new product': {
    ...NEW_PRODUCT,
    fill: { 'Product name': 'Mat', Price: '45.50' },
    taps: ['Save'],
    adds: true,
  },
  'a free product': {
    ...NEW_PRODUCT,
    fill: { 'Product name': 'Mat' },
    taps: ['Save', 'Yes'],
    adds: true,
  },
  'a changed product': {
    ...PRODUCT,
    fill: { Price: '21' },
    elsewhere: { 'Product description': 'Firm' },
    taps: ['Save'],
  },
  'a removed product': { ...PRODUCT, taps: ['Remove', 'Yes'] },
  "a product's photo": { ...PRODUCT, sends: 'product_photo', taps: ['Change photo'], act: pickPhoto },
  "a product's photo removed": {
    ...PRODUCT,
    sends: 'product_photo',
    taps: ['Change photo', inMenu('Remove'), 'Yes'],
  },
  'the order of products': {
    sends: 'service_sort_order',
    to: GEAR,
    form: 'app-services-product-list',
    act: moveUp,
  },
  'a product removed from its buyer': {
    sends: 'product_management',
    to: [...GEAR, on('Foam roller', /Active clients/)],
    form: 'app-services-product-actives',
    taps: [(page) => page.locator('app-services-product-actives .row').first(), inMenu('Remove'), 'Yes'],
  },
});

const CATEGORIES = ['Services', 'Products', 'Manage categories'];
/**
 * Searching within the component keeps the same word elsewhere on the page from matching.
 */
const inCategories = (name: string) => (page: Page) => page.locator('app-manage-categories').getByText(name);
const CATEGORY = {
  sends: 'service_categories',
  to: [...CATEGORIES, inCategories('Nutrition')],
  form: 'app-category-details',
};

writes({
  'a new category': {
    ...CATEGORY,
    to: [...CATEGORIES, 'New category'],
    fill: { 'Product category name': 'Balls' },
    taps: ['Add'],
    adds: true,
  },
  'a changed category': {
    ...CATEGORY,
    fill: { 'Product category name': 'Nutrition' },
    elsewhere: {},
    taps: ['Save'],
  },
  'a removed category': { ...CATEGORY, taps: ['Remove', 'Yes'] },
});

/**
 * The way to the codes leads through the product's edit form and relies on Foam roller having
 * exactly one code selected.
 */
const CODES = [
  ...GEAR,
  on('Foam roller', /^Edit/),
  (page: Page) => page.getByText('1 code selected'),
  'Manage promo codes',
];
/**
 * A plain string matches part of a text, so this still finds the code once it reads SUMMER25A.
 */
const code = (page: Page): Locator =>
  page.locator('app-services-promo-code-list-component').getByText('SUMMER25');
const CODE = { sends: 'service_discount', form: 'app-services-promo-code-component' };

writes({
  'a new promo code': {
    ...CODE,
    to: [...CODES, 'Add promo code'],
    fill: { 'Promo Code': 'SPRING', 'Discount (%)': '15' },
    taps: ['Add'],
    adds: true,
    done: /already exists/,
  },
  'a changed promo code': {
    ...CODE,
    to: [...CODES, code, inMenu('Edit')],
    fill: { 'Discount (%)': '7' },
    elsewhere: { 'Promo Code': 'SUMMER25A' },
    taps: ['Edit'],
  },
  'a removed promo code': {
    sends: 'service_discount',
    to: CODES,
    form: 'app-services-promo-code-list-component',
    taps: [code, inMenu('Delete'), 'Yes'],
  },
});

// The constant tuples keep kind as 'Class' or 'Session' rather than any string. For 'Class' the
// names below become 'Class Templates', service_class_template and 'New class template'.
for (const [kind, name] of [
  ['Class', 'Mobility'],
  ['Session', 'First assessment'],
] as const) {
  const list = ['Services', `${kind} Templates`];
  const template = {
    sends: `service_${kind.toLowerCase()}_template`,
    to: [...list, card(name)],
    form: 'app-services-event-template',
  };
  // Titles contain the kind, so the two rounds don't clash. For a session the condition on Spaces
  // yields false, and spreading false adds no key, which leaves a name and a duration to fill in.
  writes({
    [`a new ${kind} template`]: {
      ...template,
      adds: true,
      to: [...list, `New ${kind.toLowerCase()} template`],
      fill: {
        [`${kind} name`]: 'Slow start',
        Duration: '50',
        ...(kind === 'Class' && { Spaces: '9' }),
      },
      taps: ['Save'],
    },
    [`a changed ${kind} template`]: {
      ...template,
      fill: { Duration: '35' },
      elsewhere: { Price: '12' },
      taps: ['Save'],
    },
    [`a removed ${kind} template`]: { ...template, taps: ['Remove', 'Yes'] },
  });
}
