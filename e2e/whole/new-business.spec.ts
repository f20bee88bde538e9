/*
 * Takes a newly registered business through the app by mouse, where lists are still empty and
 * defaults still apply. The first test registers on the page, goes through the settings, and then
 * checks that a booking form picks up what was entered there. The second registers by request and
 * follows one client from a package through a booking, a payment and an invoice to her own view.
 * Later steps rely on the names and amounts of earlier ones, so neither the order nor the values
 * can be changed alone.
 */
import type { Page } from '@playwright/test';
import { demoPassword } from '../../service/demo/logins.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { OWNER, register } from './small-business.ts';

/**
 * A string matches any part of a name, in upper or lower case, and a click fails if several
 * buttons match. That is why some calls below add `last`, a narrower area or a pattern.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const back = (page: Page) => button(page, 'Back').last().click();
/**
 * The patterns allow for a break within a label: `/^Ser.?vices$/` matches "Services" with or
 * without one character, such as a soft hyphen, after "Ser".
 */
const openTab = (page: Page, name: RegExp) => page.getByRole('tablist').last().getByText(name).click();

test('a new business can be set up in the order of the menu', async ({ page }) => {
  await page.goto('/authentication-register');
  const account = page.locator('app-authentication-register');
  await account.getByLabel('First name').fill('Nora');
  await account.getByLabel('Last name').fill('Lane');
  await account.getByLabel('Phone').fill('0491 570 000');
  await account.getByLabel('Email').fill(OWNER);
  await account.getByLabel('Password').fill(demoPassword);
  await account.getByLabel('Business name').fill('Harbour Strength');
  await button(page, 'Create account').click();

  await page.getByRole('link', { name: 'Settings' }).click();
  // A new business starts without credits.
  await expect(button(page, '0 SMS credits')).toBeVisible();
  const menu = page.locator('app-setting-menu');
  await menu.getByRole('button', { name: 'Settings' }).click();
  await menu.getByText('Account').click();
  await page.getByLabel('Address').fill('12 Quay Street');
  await button(page, 'Save').click();
  await menu.getByText('Client Area').click();
  // This rate has to come back as the price of a new session below.
  await page.getByLabel('Hourly Session Rate').fill('95');
  await button(page, 'Save').click();
  await menu.getByText('Payment Integration').click();
  await button(page, 'Connect with Paypal').click();
  await page.getByLabel('PayPal email address').fill('pay@example.com');
  await button(page, 'Save').click();
  await menu.getByText('Invoicing').click();
  await page.getByLabel('The default "Due Date" term').fill('30');
  await button(page, 'Save').click();
  await menu.getByText('Other').click();
  await page.getByText('Manage locations').click();
  await page.getByText('Add location').click();
  await page.getByLabel('Location name').fill('Quay gym');
  await button(page, 'Submit').click();
  await expect(page.getByText('Quay gym')).toBeVisible();
  // Returns to the settings menu, where the trainers are opened next.
  await back(page);
  await menu.getByText('Trainers').click();
  await button(page, 'New Trainer').click();
  await page.getByLabel('First name').fill('Omar');
  await page.getByLabel('Last name').fill('Haddad');
  await button(page, 'Save').click();
  await expect(page.locator('app-trainer-management')).toContainText('Omar Haddad');
  await back(page);
  await back(page);

  await button(page, 'New booking').click();
  // The button clicked just before has the same words, so this one is looked up inside the
  // calendar and by its whole name.
  await page.locator('app-calendar').getByRole('button', { name: 'New booking', exact: true }).click();
  const event = page.locator('app-event');
  // The price and the location come from the settings made above: the rate of 95 and the only
  // location, Quay gym. Neither is entered in this form.
  await expect(event.getByRole('textbox', { name: 'Price' })).toHaveValue('95');
  await expect(event.getByLabel('Location')).toContainText('Quay gym');
  await expect(event.getByLabel('Session category')).toContainText('No category assigned');
  const inSettings = 'They can be added in Settings, under Other.';
  // With no categories to choose from, the form has to say where they are added. The class
  // template below has to give the same hint.
  await expect(event.getByText(`There are no session categories yet. ${inSettings}`)).toBeVisible();
  await event.getByLabel('Assigned trainer').selectOption('Omar Haddad');
  await button(page, 'Book session').click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await openTab(page, /^Ser.?vices$/);
  await button(page, 'Class Templates').click();
  await button(page, 'New class template').click();
  await expect(page.getByLabel('Class category')).toContainText('No category assigned');
  await expect(page.getByText(`There are no class categories yet. ${inSettings}`)).toBeVisible();
  await back(page);
  await back(page);
  await button(page, 'Packages').click();
  await button(page, 'New package').click();
  await page.getByRole('textbox', { name: 'Price' }).fill('399.95');
  // The test ends without saving the package. `check` itself fails if the switch doesn't turn on.
  await page.getByRole('switch', { name: 'Allow online purchasing' }).check();
});

// The numbers depend on each other. The package costs 399.95 and has 5 sessions. One booking uses
// a session, which leaves 4, and a payment of 399.95 covers the price, so the balance and the
// amount due are both 0.00.
test('an empty business can sell, train, collect a payment and write an invoice', async ({
  page,
  signIn,
  service,
}) => {
  // Has to come before signing in, because a session can only be created for an account that
  // exists.
  await register(service.url);
  await signIn(OWNER);

  await openTab(page, /^Ser.?vices$/);
  await button(page, 'Session Templates').click();
  await button(page, 'New session template').click();
  await page.getByLabel('Session name').fill('First talk');
  await page.getByLabel('Duration').fill('30');
  await button(page, 'Save').click();
  const template = page.locator('app-services-session-template-list .card-row');
  // The flag `s` lets the pattern run across line breaks. A template saved without a category and
  // a location has to say so.
  await expect(template).toContainText(/First talk.*No category assigned.*No location assigned/s);
  await back(page);

  await openTab(page, /^Clients$/);
  await button(page, 'Client Management').click();
  await button(page, 'New client').click();
  const client = page.locator('app-clients-details');
  await client.getByLabel('First name').fill('Tess');
  await client.getByLabel('Last name').fill('Young');
  await client.getByLabel('Email').fill('tess@example.com');
  // Tess needs a login of her own, because the test signs in as her at the end. `signIn` takes
  // only an email address, so she gets the password shared by the demo accounts.
  await client.getByRole('switch', { name: 'Client Login' }).check();
  await client.getByRole('switch', { name: 'or set custom password' }).check();
  await client.getByLabel(/^Password/).fill(demoPassword);
  await button(page, 'Save').click();

  // If there is no package to sell yet, it can be created here.
  await button(page, 'Tess Young').click();
  await button(page, 'Services').click();
  await button(page, 'Add package').click();
  await button(page, 'New package').click();
  await page.getByLabel('Package name').fill('Five sessions');
  await page.getByRole('textbox', { name: 'Price' }).fill('399.95');
  await page.getByRole('textbox', { name: 'Sessions' }).fill('5');
  await button(page, 'Save').click();
  await page.getByText('Five sessions').click();
  // The save before this one created the package, and this one gives it to the client.
  await button(page, 'Save').click();
  await expect(page.locator('app-clients-packages')).toContainText('$399.95');
  await back(page);

  // The page says where workout plans are created.
  await button(page, 'Training').click();
  await button(page, 'Assign one now?').click();
  await page.getByText('Select workout').click();
  await button(page, 'Others').click();
  await expect(page.getByText('Workout plans are created in Clients, under Workout Planner.')).toBeVisible();
  // Leaves the plans, their categories, the form and the client's training.
  for (let left = 4; left > 0; left--) await back(page);

  await button(page, 'Bookings').click();
  await button(page, 'New booking').click();
  await page.locator('app-calendar').getByRole('button', { name: 'New booking', exact: true }).click();
  const event = page.locator('app-event');
  // Yesterday, because the booking has to appear among the past ones to be reconciled.
  await event.getByLabel('Date').fill(dayAhead(-1));
  // Pays for the booking with a session of the package, so it adds nothing to what Tess owes.
  await event.getByRole('checkbox', { name: 'Use package or membership instead' }).check();
  await button(page, 'Book session').click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await openTab(page, /^Dash.?board$/);
  await page.getByRole('tab', { name: 'Past' }).click();
  await page.locator('app-dashboard-past').getByRole('button', { name: 'Tess Young' }).click();
  await page.getByRole('menuitem', { name: 'Reconcile' }).click();
  await button(page, 'Finish reconciling').click();
  await button(page, 'Finish reconciling all clients').click();
  await expect(page.getByText('No past bookings to reconcile')).toBeVisible();

  await openTab(page, /^Fi.?nances$/);
  await button(page, 'Balances').click();
  await button(page, /Tess Young/).click();
  await button(page, 'New transaction').click();
  // Exactly the price of the package, so the balance goes from 399.95 owed to nothing.
  await page.getByLabel('Payment amount').fill('399.95');
  await button(page, 'Save').click();
  await expect(page.getByText('Balanced').last()).toBeVisible();
  await back(page);
  await back(page);

  await button(page, 'Invoices').click();
  await button(page, 'New invoice').click();
  // A new business has a term of 14 days. The 30 days set in the other test don't count here,
  // since each test starts its own service.
  await expect(page.getByLabel('Due date')).toHaveValue(dayAhead(14));
  await page.getByText('Select client…').click();
  await button(page, 'Tess Young').last().click();
  await page.getByText('Add an item…').click();
  await page.getByRole('tab', { name: 'Package' }).click();
  await page.getByText('Five sessions').click();
  await button(page, 'Add').last().click();
  await button(page, 'Save').last().click();
  // The first invoice of a new business has the number 1001.
  await button(page, /Invoice #1001/).click();
  // The payment was for exactly this package.
  await expect(page.locator('app-invoice-details-component')).toContainText('Amount dueAUD 0.00');

  // Replaces the owner's session in the same window, so the page now shows what the client sees.
  await signIn('tess@example.com');
  const home = page.locator('app-dashboard-client');
  await expect(home).toContainText('4 left from 5');
  await expect(home.getByRole('button', { name: /Balanced/ })).toContainText('$0.00');
});
