import type { Page } from '@playwright/test';

/** What the journeys' build of the app has beyond the app (`e2e/app`). */
interface Extended {
  shortcuts(): Promise<{
    openPage(path: string, state: object): Promise<boolean>;
    tapNotification(eventId: string): Promise<void>;
  }>;
}

/** Opens a page with what another one hands over, where the way there is another journey's. */
export async function openPage(page: Page, path: string, state: object = {}): Promise<void> {
  await page.waitForFunction(() => 'shortcuts' in window);
  await page.evaluate(
    async ([to, given]) => (await (window as unknown as Extended).shortcuts()).openPage(to, given),
    [path, state] as const,
  );
}

/** Somebody taps a notification about an event on the phone. */
export const tapNotification = (page: Page, eventId: string): Promise<void> =>
  page.evaluate(
    async (id) => (await (window as unknown as Extended).shortcuts()).tapNotification(id),
    eventId,
  );
