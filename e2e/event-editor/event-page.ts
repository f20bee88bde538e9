import type { Page } from '@playwright/test';
import { between } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { openPage } from '../open-page.ts';
import { expect } from '../test.ts';

/** Opens the event page with navigation state, and waits for it to load. */
export async function openEvent(page: Page, state: object): Promise<void> {
  await openTimeslot(page, state);
  const form = page.locator('app-event');
  // An earlier one may still be closing.
  await expect(form).toHaveCount(1);
  await expect(form.getByLabel('Assigned trainer')).toHaveValue(/\d/);
  await expect(form.locator('.main-button:disabled')).toHaveCount(0);
}

/** Opens a time slot, which doesn't have the field "Assigned trainer". */
export const openTimeslot = (page: Page, state: object): Promise<void> => openPage(page, '/event', state);

export const expectClosed = (page: Page) => expect(page.locator('app-event')).toHaveCount(0);

/** The next class that is full, with three clients on its waiting list. */
export async function fullClass(url: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const event = (await between(owner, dayAhead(1), dayAhead(15))).find(
    (each) => each.in_waiting_list_count === 3,
  );
  if (!event) throw new Error('Nobody is waiting');
  const waiting = async (): Promise<string[]> =>
    (await owner.get('clients_for_waiting_list', { event_id: event.id })).map(
      ({ name }: { name: string }) => name,
    );
  return { owner, event, waiting, names: await waiting() };
}
