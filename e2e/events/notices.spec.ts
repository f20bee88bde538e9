/*
 * Checks what the app tells a trainer about notifying clients when a class is changed, cancelled,
 * restored or removed. Both tests prepare a class through the service, then act in the calendar
 * and read the dialogs and toasts. The first has a booked client without an email address and a
 * family member; the second has a daily series in which just the later class has a client. The
 * steps build on each other: a class is cancelled before it is uncancelled, and old toasts have to
 * disappear before new ones are judged.
 */
import { between, newClass, save } from '../../service/testing/events.ts';
import { dayAhead as day } from '../days.ts';
import { expect, test } from '../test.ts';

test("the trainer sees which clients couldn't be notified of a change", async ({ page, signIn, owner }) => {
  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  const clients: readonly { id: string; parent_family_account_id: string | null; first: string }[] =
    await owner.get('clients');
  // A client whose parent account is set, so messages have to go through another account.
  const member = clients.find((client) => client.parent_family_account_id);
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  const booked = { clients: [String(new_client.id), member?.id], trainer_id };
  // At 23:45 today's class is still ahead for nearly the whole day, and the day view shows it
  // without paging.
  await save(owner, newClass({ ...booked, date: day(0), time: '23:45', description: 'Late Stretch' }));
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Calendar').click();
  await page.getByRole('tab', { name: 'Day' }).click();
  const event = page.locator('app-calendar').getByRole('button', { name: 'Late Stretch' });
  for (const action of ['Cancel', 'Uncancel']) {
    await event.click();
    await page.getByRole('menuitem', { name: action }).click();
    const question = page.locator('app-event-cancel-component');
    const told = question.getByRole('switch', { name: /email notification to clients/ });
    // A reason is meant for the clients, so they are notified.
    if (action === 'Cancel') await question.getByPlaceholder('Cancellation reason').fill('Too much rain');
    else await told.check();
    await expect(told).toBeChecked();
    // Names match by part and without regard to case, so without exact 'Cancel' would also fit
    // 'Uncancel'.
    await question.getByRole('button', { name: action, exact: true }).click();
    // Just the client without an address is named. The family member is booked too, but counts as
    // reachable.
    await expect(page.locator('.toast')).toContainText(
      'Not everybody could be notified. No email address: Ada Test.',
    );
    // Both rounds expect the same text. Without this wait, the second could pass on the toast left
    // by the first.
    await expect(page.locator('.toast')).toHaveCount(0);
  }

  await event.click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = page.locator('app-event');
  await form.getByRole('switch', { name: 'Send email now' }).check();
  await expect(form.getByText('Nobody is selected yet')).toBeVisible();
  // The master account is notified for its family.
  await form.getByRole('checkbox', { name: member?.first }).check();
  await expect(form.getByText('Nobody is selected yet')).toHaveCount(0);
  // Clearing the choice again leaves the email switch on with nobody selected, which is the case
  // that the toast below reports.
  await form.getByRole('checkbox', { name: member?.first }).uncheck();
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('.toast')).toContainText('Nobody was notified.');
});

test('removing a series says whether clients of later classes are notified', async ({
  page,
  signIn,
  owner,
}) => {
  const [client] = (await owner.get('clients')) as readonly { id: string }[];
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  const series = { repeat_type: 'daily', repeat_end: day(2), description: 'Early Stretch', trainer_id };
  await save(owner, newClass({ ...series, date: day(1), time: '05:00' }));
  // The series runs from tomorrow to the day after, so this range finds its second class. Booking
  // the client there leaves tomorrow's class empty.
  const later = (await between(owner, day(2), day(3))).find(
    ({ description }) => description === 'Early Stretch',
  );
  await owner.set('clients_event', { event_id: later?.id, client_ids: [client?.id] });
  await signIn('owner@example.com', '/tabs/calendar');
  await page.getByRole('tab', { name: 'Day' }).click();
  await page.getByRole('button', { name: 'Next' }).click();
  const event = page.locator('app-calendar').getByRole('button', { name: 'Early Stretch' });
  await event.click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  const removal = page.locator('app-event-delete-component');
  await expect(removal).not.toContainText('will be notified');
  // The warning appears with this switch, because it widens the removal from an empty class to
  // later ones that may have clients.
  await removal.getByRole('switch', { name: /future recurring/ }).check();
  await expect(removal).toContainText('Clients who are booked or on the waiting list will be notified.');
  await removal.getByRole('button', { name: 'Back' }).click();

  await event.click();
  await page.getByRole('menuitem', { name: 'Cancel' }).click();
  const question = page.locator('app-event-cancel-component');
  await question.getByRole('switch', { name: /future recurring/ }).check();
  await question.getByRole('button', { name: 'Cancel', exact: true }).click();
  // No reason was typed and the email switch was left alone, so nobody is told, although the later
  // class has a client.
  await expect(page.locator('.toast')).toContainText('Nobody was notified.');
  // The old toast contains 'notified', which would upset the last check of this test.
  await expect(page.locator('.toast')).toHaveCount(0);

  // This class has no clients, and the app doesn't know about the later ones.
  await event.click();
  await page.getByRole('menuitem', { name: 'Uncancel' }).click();
  await question.getByRole('switch', { name: /email notification/ }).check();
  await question.getByRole('switch', { name: /future recurring/ }).check();
  await question.getByRole('button', { name: 'Uncancel', exact: true }).click();
  // This has to come first: it proves that the new toast is there before the next line checks what
  // it leaves out.
  await expect(page.locator('.toast')).toContainText('Class uncanceled');
  await expect(page.locator('.toast')).not.toContainText('notified');
});
