/*
 * One long test follows a single event through assigning two workouts, previewing one, deleting
 * its plan, unassigning it and writing notes. The steps build on each other and can't be
 * reordered: the deletion needs a saved assignment, and the final list needs both workouts to have
 * been there. Workouts are saved from their own chooser, while the notes are saved with the event.
 */
import { between, read } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { expectClosed, openEvent } from './event-page.ts';

test('workouts and notes can be added to an event', async ({ page, signIn, owner }) => {
  // Takes the first event from tomorrow onwards, and stops with a clear message if there is none.
  const [event] = await between(owner, dayAhead(1), '9999-01-01');
  if (!event) throw new Error('There is no event');
  // Asks the service again at each call, so the result is what was stored and not what the page
  // shows.
  const plans = async (): Promise<string[]> =>
    (await owner.get('event_workouts', { event_id: event.id })).map(({ name }: { name: string }) => name);
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByRole('tab', { name: 'Workout' }).click();
  await form.getByRole('button', { name: 'Assign workout' }).click();
  const chooser = page.locator('app-workout-selection-component');
  for (const name of ['Full body B', 'Kettlebell circuit']) {
    await chooser.getByRole('button', { name }).click();
    await page.getByRole('menuitem', { name: 'Assign' }).click();
  }
  await expect(chooser.getByText('2 workouts selected')).toBeVisible();
  const preview = page.locator('app-qz-workout-plan-preview-modal');
  await chooser.getByRole('button', { name: 'Full body B' }).click();
  await page.getByRole('menuitem', { name: 'Preview' }).click();
  await expect(preview.getByText('Trap bar deadlift')).toBeVisible();
  await preview.getByRole('button', { name: 'Back' }).click();
  await chooser.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Changes saved successfully')).toBeVisible();
  // The event keeps its copy of a deleted plan, but without actions.
  const [assigned] = await owner.get('event_workouts', { event_id: event.id });
  // The first stored workout has to be the one assigned first, because the steps below look for
  // that name after its plan is gone.
  await owner.remove('workout', assigned.id);
  await form.getByRole('button', { name: 'Full body B' }).click();
  await page.getByRole('menuitem', { name: 'Preview' }).click();
  await expect(preview.getByText('Trap bar deadlift')).toBeVisible();
  // The exercise is already visible, so the preview has been drawn and missing buttons really are
  // missing.
  await expect(preview.getByRole('button', { name: /More|Start workout|Workout Graph/ })).toHaveCount(0);
  await preview.getByRole('button', { name: 'Back' }).click();
  await signIn('owner@example.com');
  await openEvent(page, { event });
  await form.getByRole('tab', { name: 'Workout' }).click();
  await form.getByRole('button', { name: 'Add' }).click();
  // The chooser still has to list the deleted plan. Saving without a change must not drop it from
  // the event either, which is why the next step looks for it on the form.
  await expect(chooser.getByRole('button', { name: 'Full body B' })).toBeVisible();
  await chooser.getByRole('button', { name: 'Save' }).click();
  await expect(chooser).toHaveCount(0);
  await form.getByRole('button', { name: 'Full body B' }).click();
  await page.getByRole('menuitem', { name: 'Unassign' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Workout removed')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Full body B' })).toHaveCount(0);
  // Two were assigned and one was taken off, so the other one must be left alone.
  expect(await plans()).toEqual(['Kettlebell circuit']);

  await form.getByRole('tab', { name: 'Notes' }).click();
  await form.getByLabel('Other notes').fill('Bring water');
  await form.getByLabel('Private notes').fill('Mind the knee');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('has been changed')).toBeVisible();
  await expectClosed(page);
  // Only these two fields are compared. The rest of the event may hold anything.
  expect(await read(owner, event.id)).toMatchObject({
    notes: 'Bring water',
    reconcile_private_notes: 'Mind the knee',
  });
});
