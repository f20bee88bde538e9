import { newClass, save } from '../../service/testing/events.ts';
import { dayAhead as day } from '../days.ts';
import { expect, test } from '../test.ts';

test('who cancels a class, brings it back or changes it learns who hears nothing of it', async ({
  page,
  signIn,
  owner,
}) => {
  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  const clients: readonly { id: string; parent_family_account_id: string | null; first: string }[] =
    await owner.get('clients');
  const member = clients.find((client) => client.parent_family_account_id);
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  const booked = { clients: [String(new_client.id), member?.id], trainer_id };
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
    // Who writes a reason writes it to the clients.
    if (action === 'Cancel') await question.getByPlaceholder('Cancellation reason').fill('Too much rain');
    else await told.check();
    await expect(told).toBeChecked();
    await question.getByRole('button', { name: action, exact: true }).click();
    await expect(page.locator('.toast')).toContainText(
      'Not everybody could be notified. No email address: Ada Test.',
    );
    await expect(page.locator('.toast')).toHaveCount(0);
  }

  await event.click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const form = page.locator('app-event');
  await form.getByRole('switch', { name: 'Send email now' }).check();
  await expect(form.getByText('Nobody is selected yet')).toBeVisible();
  // The main account hears for its family.
  await form.getByRole('checkbox', { name: member?.first }).check();
  await expect(form.getByText('Nobody is selected yet')).toHaveCount(0);
  await form.getByRole('checkbox', { name: member?.first }).uncheck();
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('.toast')).toContainText('Nobody was notified of this.');
});
