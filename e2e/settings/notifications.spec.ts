/*
 * Checks that the notification settings survive being loaded and saved, and that they decide who
 * gets an email. Each test signs in twice: in the browser, to use the form, and as a `Visitor`, to
 * prepare and read the stored settings without the page. The form has an email tab and an SMS tab
 * that share one Save button, so several checks change one tab and save from the other. The last
 * test follows a setting through to the emails that a booking produces.
 */
import type { Page } from '@playwright/test';
import { newClass, save as saveEvent } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';

const settings = (page: Page) => page.locator('app-setting-notifications');
/**
 * A string matches any notice that contains it. A pattern is needed where other text stands
 * between the known words.
 */
const notice = (page: Page, name: string | RegExp) => settings(page).locator('app-notice', { hasText: name });
const save = (page: Page) => settings(page).getByRole('button', { name: 'Save', exact: true });

async function openBusiness(url: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  // `stored` is a function so that every call asks the service again, which allows a comparison
  // before and after a save.
  return { owner, stored: () => owner.get('settings', { mode: 'notifications' }) };
}

for (const who of ['owner@example.com', 'manager@example.com'])
  test(`saving unchanged notification settings as ${who} changes nothing`, async ({
    page,
    signIn,
    service,
  }) => {
    const { owner, stored } = await openBusiness(service.url);
    const [, second] = await owner.get('trainers');
    // These values are easily altered by a form that reads and writes them back: a list with a
    // special id beside a trainer's, and a period split over two fields, 2 and 18.
    await owner.set('settings', {
      mode: 'notifications',
      email_packages_finished: true,
      email_packages_finished_trainer_ids: [second.id, '-1'],
      sms_upcoming_payment_allow_radio: 'reminder_prior_hours',
      sms_upcoming_payment_reminder_prior_hours_d: '2',
      sms_upcoming_payment_reminder_prior_hours_h: '18',
    });
    // The settings are read back instead of compared with the values sent, because the service may
    // store them in another form.
    const before = await stored();
    await signIn(who);
    // Only the first request fails, so 'Try again' gets through. Until then there are no loaded
    // values, and a save could overwrite the stored ones.
    await page.route('**/data/get/settings/', (route) => route.abort(), { times: 1 });
    await page.goto('/setting-notifications');
    await expect(page.getByText('Unable to load the notification settings.')).toBeVisible();
    await expect(save(page)).toBeDisabled();
    await page.getByRole('button', { name: 'Try again' }).click();
    // The click waits until the button is enabled, and so until the settings have loaded.
    await save(page).click();
    await expect(page).toHaveURL(/setting-menu/);
    await page.goto('/setting-notifications');
    // The second save is made with the other tab open, since that tab's fields could also alter
    // values when they are shown.
    await page.getByRole('tab', { name: 'SMS text reminders' }).click();
    await save(page).click();
    await expect(page).toHaveURL(/setting-menu/);
    expect(await stored()).toEqual(before);
  });

test('changes on both tabs are saved together', async ({ page, signIn, service }) => {
  const { owner, stored } = await openBusiness(service.url);
  await signIn('owner@example.com');
  await page.goto('/setting-notifications');
  await page.getByRole('tab', { name: 'SMS text reminders' }).click();
  // This name has 13 characters, two more than allowed, so that the first save fails.
  await settings(page)
    .getByRole('textbox', { name: /^Sender ID/ })
    .fill('Northlane Gym');
  await notice(page, /SMS the client.*Membership has.*remaining/)
    .getByRole('switch')
    .check();
  await page.getByLabel('Set periods').fill('4');
  // The sentence in the notice has to follow the number typed into its field.
  await expect(settings(page).getByText('Membership has 4 periods remaining')).toBeVisible();
  await page.getByRole('tab', { name: 'Email reminders' }).click();
  const finished = notice(page, /these recipients.*Package has finished/);
  await finished.getByRole('switch').check();
  await finished.getByRole('button', { name: 'Trainers' }).click();
  await page.locator('app-trainer-selection-component').getByText('Marcus Bell').click();
  await page.locator('app-trainer-selection-component').getByRole('button', { name: 'Back' }).click();
  // Only one trainer was clicked. The other was already selected, and the check of the stored ids
  // below shows that it is the owner.
  await expect(finished.getByText('2 trainers selected')).toBeVisible();
  const inactive = notice(page, "hasn't had any bookings");
  await inactive.getByRole('switch').check();
  // The 30 days appear when the switch is turned on. Nothing is typed, yet the value must be
  // stored as well.
  await expect(inactive.getByText(/the last\s*30\s*days/)).toBeVisible();

  // Save is pressed on the email tab, while the invalid field is on the SMS tab.
  await save(page).click();
  await expect(page.getByText('maximum of either 11 characters or 15 digits')).toBeVisible();
  // The tab with the error has opened.
  await settings(page)
    .getByRole('textbox', { name: /^Sender ID/ })
    .fill('Northlane ');
  await page.getByRole('tab', { name: 'Email reminders' }).click();
  await save(page).click();
  await expect(page.getByText('Changes saved successfully')).toBeVisible();

  const trainers: { id: string; first_name: string; is_owner: number }[] = await owner.get('trainers');
  // The ids are stored as one JSON text, so their order counts. Filtering the service's own list
  // keeps its order.
  const told = trainers.filter((trainer) => trainer.is_owner || trainer.first_name === 'Marcus');
  // The sender was entered with a space at the end, which must be gone from the stored value.
  expect(await stored()).toMatchObject({
    email_packages_finished: JSON.stringify(told.map(({ id }) => id)),
    email_pts_notification_client_inactive_days: '30',
    sms_memberships_out_to_client: 1,
    sms_memberships_out_to_client_value: '4',
    sms_sender_id: 'Northlane',
  });
  await page.goto('/setting-notifications');
  await expect(finished.getByText('2 trainers selected')).toBeVisible();
});

test("the owner can get emails about bookings instead of the class's trainer", async ({
  page,
  signIn,
  service,
}) => {
  const { owner } = await openBusiness(service.url);
  const trainers: { id: string; first_name: string }[] = await owner.get('trainers');
  const marcus = trainers.find(({ first_name }) => first_name === 'Marcus');
  await signIn('owner@example.com', '/setting-notifications');
  const booked = notice(page, 'a client books a class online');
  await expect(booked.getByText('1 trainer selected')).toBeVisible();
  await booked.getByRole('button', { name: 'Trainers' }).click();
  const choice = page.locator('app-trainer-selection-component');
  // One entry is selected at first. This click clears it, so that the owner chosen next is the
  // only recipient.
  await choice.getByText("The 'Assigned Trainer'").click();
  await choice.getByText('Sofia Marlowe').click();
  await choice.getByRole('button', { name: 'Back' }).click();
  await save(page).click();
  await expect(page.getByText('Changes saved successfully')).toBeVisible();

  const client = await new Visitor(service.url).signIn('client@example.com');
  // The class belongs to another trainer. If the owner taught it, an email to the owner would
  // prove nothing.
  const values = { date: dayAhead(2), time: '05:00', class_rate: 0, trainer_id: marcus?.id };
  const { id: event_id } = await saveEvent(owner, newClass(values));
  expect(await client.set('client_do_class_booking', { event_id })).toEqual({ success: true });
  await page.goto(`${service.url}/outbox`);
  const emails = page.getByRole('article').filter({ hasText: 'Hannah Lindqvist has booked a class' });
  // Exactly one email also proves that the class's trainer wasn't told.
  await expect(emails).toHaveCount(1);
  await expect(emails).toContainText('To owner@example.com');
});
