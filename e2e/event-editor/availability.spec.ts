/*
 * Tests the form for a trainer's available and unavailable time slots, with the browser on one
 * side and direct calls to the service on the other. Slots are prepared through the helper
 * calendar(), changed in the form, and then read back from the service to see what was really
 * stored. The slots lie in March 2031, and the tests compare complete lists of that month, so a
 * slot left there by anything else would break them.
 */
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { expectClosed, openTimeslot } from './event-page.ts';

interface Timeslot {
  readonly id: string;
  readonly date: string;
  readonly trainer_id: string | null;
  readonly is_recurring: 0 | 1;
  readonly block_description: string;
}

/** Adds and lists time slots in a month without any demo data. */
async function calendar(url: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const trainers: { id: string }[] = await owner.get('trainers');
  const slots = async (): Promise<Timeslot[]> => {
    // The service returns available and blocked slots as two lists. They are merged and sorted by
    // date, so tests can rely on positions; "yyyy-MM-dd" dates sort correctly as text.
    const { avail, blocked } = await owner.get('calendar_blocked_frames', {
      load_month: '2031-03-01',
      filter_trainers_ids: [],
    });
    return [...avail, ...blocked].sort((one, other) => one.date.localeCompare(other.date));
  };
  const add = async (fields: object) => {
    // The defaults describe a blocked slot of the second trainer on 3 March, from 9:00 to 12:30.
    // As the given fields are spread last, they replace defaults of the same name.
    await owner.set('calendar_timeslot', {
      mode: 'edit',
      type: 'blocked',
      slot_trainer_id: trainers[1]?.id,
      block_description: 'Physio',
      'selected-date-value': '2031-03-03',
      time_from: '9:00 am',
      time_to: '12:30 pm',
      frequency: 1,
      ...fields,
    });
    // This returns the earliest slot of the month, which is the one just added only if the month
    // was empty before. For a series it is the first slot.
    const [slot] = await slots();
    if (!slot) throw new Error('There is no time slot');
    return slot;
  };
  return { trainers, slots, add };
}

/**
 * Repeats on Mondays from the default date 2031-03-03 until 2031-03-24, which gives four slots: 3,
 * 10, 17 and 24 March.
 */
const WEEKLY = {
  is_recurring_options: 'on',
  repeatype_rec: '7',
  RepeatDays: ['1'],
  until_date: '2031-03-24',
};

test('recurring availability can overlap other time slots after confirmation', async ({
  page,
  signIn,
  service,
}) => {
  const { trainers, slots, add } = await calendar(service.url);
  // This slot is on one of the days that the new series will cover, which is what causes the
  // question about overlaps. It keeps the default description "Physio", by which it is told apart
  // from the new slots later.
  await add({ type: 'avail', slot_trainer_id: trainers[0]?.id, 'selected-date-value': '2031-03-10' });
  await signIn('owner@example.com');
  await openTimeslot(page, { date: '2031-03-03T00:00:00' });
  await page.getByRole('tab', { name: 'Set Availability' }).click();
  const form = page.locator('app-event-availability-component');
  await form.getByLabel('Whole day').uncheck();
  await form.getByLabel('Recurring', { exact: true }).check();
  // 3 March 2031 is a Monday, so the form has ticked that weekday by itself.
  await expect(form.getByLabel('Monday')).toBeChecked();
  await form.getByLabel('Wednesday').check();
  await form.getByLabel('Until date').fill('2031-03-12');
  const set = form.getByRole('button', { name: 'Set availability' });
  await set.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByLabel('Type').selectOption('Available');

  const question = page.getByRole('alertdialog');
  // Even a double click must lead to a single question. After the answer "No", only the slot added
  // at the start may exist.
  await set.dblclick();
  await expect(question).toContainText('This overlaps/conflicts with existing set time windows:');
  await question.getByRole('button', { name: 'No' }).click();
  expect(await slots()).toHaveLength(1);
  await set.click();
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Timeslot is saved')).toBeVisible();
  await expectClosed(page);
  // The new slots have no description, which leaves out the old one. Mondays and Wednesdays from 3
  // to 12 March are the 3rd, 5th, 10th and 12th, and the 10th is made in spite of the overlap.
  const made = (await slots()).filter(({ block_description }) => !block_description);
  expect(made.map(({ date, trainer_id }) => `${date} ${trainer_id}`)).toEqual(
    ['03', '05', '10', '12'].map((day) => `2031-03-${day} ${trainers[0]?.id}`),
  );
});

test("a time slot can't be saved until it has loaded, and keeps its trainer", async ({
  page,
  signIn,
  service,
}) => {
  const { trainers, slots, add } = await calendar(service.url);
  const timeslot = await add({});
  await signIn('owner@example.com');
  // The form also loads a slot through this "set" address. Only the first request is aborted, so
  // "Try again" and the later save reach the service.
  await page.route('**/data/set/calendar_timeslot/', (route) => route.abort(), { times: 1 });
  await openTimeslot(page, { timeslot });
  const form = page.locator('app-event-availability-component');
  await expect(form.getByText('Unable to load the time slot.')).toBeVisible();
  // Everything else has loaded.
  await expect(form.getByLabel('Trainer')).toHaveValue(trainers[1]?.id ?? '');
  // Saving now could overwrite the slot with values that were never loaded, while removing it
  // needs none of them.
  await expect(form.getByRole('button', { name: 'Save' })).toBeDisabled();
  await expect(form.getByRole('button', { name: 'Remove' })).toBeEnabled();
  await form.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('9:00am - 12:30pm')).toBeVisible();

  await form.getByLabel('Description').fill('Dentist');
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('Would you like to save the changes?');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Timeslot is saved')).toBeVisible();
  await expectClosed(page);
  // The list has exactly one entry, so the slot was changed and not added a second time. The
  // trainer is compared because the form was first shown without the slot's data.
  expect(await slots()).toMatchObject([
    { id: timeslot.id, block_description: 'Dentist', trainer_id: trainers[1]?.id },
  ]);

  // Without changes, closing doesn't ask.
  await openTimeslot(page, { timeslot });
  await expect(form.getByLabel('Description')).toHaveValue('Dentist');
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await expectClosed(page);
});

test('a time slot can be edited and deleted alone or with the later ones', async ({
  page,
  signIn,
  service,
}) => {
  const { slots, add } = await calendar(service.url);
  const first = await add(WEEKLY);
  await signIn('owner@example.com');
  const form = page.locator('app-event-availability-component');
  await openTimeslot(page, { timeslot: first });
  await form.getByLabel('Description').fill('Dentist');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expectClosed(page);
  const texts = async () => (await slots()).map(({ block_description }) => block_description);
  // The plain "Save" changes only the opened slot. The other three of the series keep their text.
  expect(await texts()).toEqual(['Dentist', 'Physio', 'Physio', 'Physio']);

  const popup = page.locator('app-timeslot-delete-popup-component');
  await openTimeslot(page, { timeslot: first });
  await form.getByRole('button', { name: 'Remove' }).click();
  await expect(popup).toContainText('Would you like to remove this single Unavailable time window');
  await popup.getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('Timeslot is removed')).toBeVisible();
  await expectClosed(page);
  expect(await texts()).toEqual(['Physio', 'Physio', 'Physio']);

  // The slots of 10, 17 and 24 March are left, and index 1 is the 17th. With the switch on, the
  // 17th and the 24th are removed, and only the 10th stays.
  await openTimeslot(page, { timeslot: (await slots())[1] });
  await form.getByRole('button', { name: 'Remove' }).click();
  await popup.getByRole('switch').check();
  await popup.getByRole('button', { name: 'Delete' }).click();
  await expectClosed(page);
  expect(await texts()).toEqual(['Physio']);
});

test('removing available time lists the sessions booked in it', async ({ page, signIn, service, owner }) => {
  const { trainers, slots, add } = await calendar(service.url);
  const timeslot = await add({ type: 'avail' });
  // The session at 10:00 has the same trainer as the slot and lies between its 9:00 and 12:30, so
  // it has to be listed in the question.
  const session = newClass({ date: '2031-03-03', time: '10:00', trainer_id: trainers[1]?.id });
  await save(owner, { ...session, is_class: false });
  await signIn('owner@example.com');
  await openTimeslot(page, { timeslot });
  await expect(page.getByText('9:00am - 12:30pm')).toBeVisible();
  await page.locator('app-event').getByRole('button', { name: 'Remove' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('These bookings will stay until you cancel them');
  await expect(question).toContainText('Mon 3 Mar 2031, 10:00 AM, Session');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expectClosed(page);
  expect(await slots()).toEqual([]);
});
