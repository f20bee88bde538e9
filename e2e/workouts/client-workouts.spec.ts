/*
 * Walks through the workout planner in a browser, first as a client who completes today's workout,
 * then as a trainer who schedules, ends, emails, archives and restores plans. The tests find rows
 * with planIn and dayIn, act on them, and wait for the page's message before they check what the
 * list shows. Steps within a test build on each other, so a rest day is added before it is
 * shifted, and shifted before it is removed. The last test stores its plan through owner before
 * the page is opened.
 */
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { dayIn, openTraining, planIn } from './training.ts';

test.describe('far from the business, where it is still yesterday,', () => {
  // This zone is eleven hours behind UTC, so its date is the previous one for much of the day. The
  // row for dayAhead(0) must still be marked as today.
  test.use({ business: { timezone: 'Pacific/Pago_Pago' } });

  test("a client opens today's workout with two taps and completes it", async ({ page, signIn }) => {
    await signIn('client@example.com');
    const tile = page.getByRole('button', { name: /^Workout Plans/ });
    // Reading the text below doesn't wait. Without a digit on the tile, the match would be null
    // and the count NaN.
    await expect(tile).toContainText(/\d/);
    // The first number is followed by the number of undated workouts.
    const count = Number(/\d+/.exec(await tile.innerText())?.[0]);
    await tile.click();
    await planIn(page).click();
    const preview = page.locator('app-qz-workout-plan-preview-modal');
    await expect(preview.getByRole('button', { name: 'Start workout' })).toBeEnabled();
    // The plan is left without starting it, so the completion below comes from the button in the
    // list alone.
    await preview.getByRole('button', { name: 'Back' }).click();

    const today = dayIn(page, dayAhead(0));
    await expect(today.getByText('Today')).toBeVisible();
    await planIn(page, 'Complete Full body A').click();
    await expect(page.getByText('Workout completed')).toBeVisible();
    await expect(today.getByRole('img', { name: 'Completed' })).toBeVisible();
    // Clients can't change rest days.
    await expect(page.getByText('Rest day').first()).toBeVisible();
    // The line above has shown that a rest day is on screen, so a count of zero means that it
    // isn't a button, not that the list is empty.
    await expect(planIn(page, 'Rest day')).toHaveCount(0);
    await page
      .locator('app-client-workout-planner')
      .getByRole('button', { name: 'Back', exact: true })
      .click();
    // With 5 on the tile at the start, this waits for 4.
    await expect(tile).toContainText(String(count - 1));
  });
});

test('a trainer adds a rest day and ends a repeating plan', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openTraining(page);
  // Names match by substring unless exact is set, so 'Remove' would also fit 'Remove/Unassign
  // Workout'.
  const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();
  const restOn = (days: number) => dayIn(page, dayAhead(days)).getByRole('button', { name: 'Rest day' });
  // The same dialog adds and shifts a rest day. Only its button differs, 'Add' or 'Save'.
  const form = page.locator('app-add-rest-day-modal');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await choose('Add Rest Day');
  await form.getByLabel('Date').fill(dayAhead(2));
  await form.getByRole('button', { name: 'Add' }).click();
  await restOn(2).click();
  await choose('Shift');
  await form.getByLabel('Date').fill(dayAhead(0));
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Rest date has been updated')).toBeVisible();
  // The old day must be empty, or the rest day would have been copied instead of moved.
  await expect(restOn(2)).toHaveCount(0);
  await restOn(0).click();
  await choose('Remove');
  await expect(page.getByText('Rest day has been removed')).toBeVisible();
  await expect(restOn(0)).toHaveCount(0);

  // The plan comes back a week later, which makes it a repeating one.
  await expect(dayIn(page, dayAhead(7)).getByText('Full body A')).toBeVisible();
  await planIn(page).click();
  await page.getByRole('button', { name: 'More' }).click();
  await choose('Remove/Unassign Workout');
  const question = page.locator('app-remove-recurring-workout');
  await expect(question).toContainText('remove this workout from Hannah Lindqvist?');
  await question.getByRole('switch').check();
  await question.getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByText('Workout removed')).toBeVisible();
  await expect(planIn(page)).toHaveCount(0);
  await page.getByRole('tab', { name: 'Past' }).click();
  // The plan has ended but isn't erased: it has left the current list and is still found among the
  // past ones.
  await expect(planIn(page)).toBeVisible();
});

test("a trainer emails, archives and restores a client's own version of a plan", async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const name = 'For a sore knee';
  const clients: { id: string; first: string }[] = Object.values(await owner.get('clients'));
  const client_id = clients.find(({ first }) => first === 'Hannah')?.id;
  const plans: { name: string; assign_id: string }[] = await owner.get('client_workouts', { client_id });
  const assigned_id = plans.find((plan) => plan.name === 'Hotel room, 20 minutes')?.assign_id;
  const exercises = { 1: [{ name: 'Wall sit' }] };
  // Saving against assigned_id changes the plan as this client has it, here with a new name and a
  // single exercise.
  await owner.set('qz_workout', { assigned_id, qzworkout: { qz_workout_name: name, exercises } });
  await signIn('owner@example.com');
  await openTraining(page);
  await page.getByRole('tab', { name: 'Unscheduled' }).click();
  const choose = async (action: string) => {
    await page.getByRole('button', { name: 'More' }).click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  const show = async (state: string) => {
    await page.getByRole('button', { name: 'Filter' }).click();
    await page.getByRole('menuitem', { name: state }).click();
  };
  await planIn(page, name).click();
  await choose('Email');
  const email = page.locator('app-workout-email-to-client-modal');
  // The wait starts before the click and is awaited after it, as a download that begins earlier
  // would be missed.
  const file = page.waitForEvent('download');
  await email.getByRole('button', { name: 'PDF document' }).click();
  expect((await file).suggestedFilename()).toBe(`workout ${name}.pdf`);
  // This message would replace the next one.
  await expect(page.getByText('File download completed')).toBeVisible();
  await email.getByRole('button', { name: 'Preview email' }).click();
  const text = email.getByRole('textbox', { name: 'Enter Text' });
  // The suggested text has to arrive before it is cleared, or it could fill the box again.
  await expect(text).toContainText(name);
  await text.fill('');
  await expect(email.getByRole('button', { name: 'Send Email' })).toBeDisabled();
  await text.fill('For your week in Oslo.');
  await email.getByRole('button', { name: 'Send Email' }).click();
  await expect(page.getByText('Email has been sent successfully')).toBeVisible();
  // This reads the outbox once, without retrying, so it has to follow the success message.
  expect(await (await fetch(`${service.url}/outbox`)).text()).toContain('For your week in Oslo.');

  await choose('Move to Archived');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Workout archived')).toBeVisible();
  await expect(planIn(page, name)).toHaveCount(0);
  await show('Archived');
  await planIn(page, name).click();
  await choose('Restore to Active');
  await expect(page.getByRole('alertdialog')).toContainText("Hannah Lindqvist and move to 'Active' tab?");
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Workout restored')).toBeVisible();
  // The list still shows archived plans here, so the restored one must be gone from it.
  await expect(planIn(page, name)).toHaveCount(0);
  await show('Active');
  await expect(planIn(page, name)).toBeVisible();
});
