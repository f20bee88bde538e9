import type { Page } from '@playwright/test';

/** Functions that only the test build of the app has (see `e2e/app`). */
interface Extended {
  shortcuts(): Promise<{
    openPage(path: string, state: object): Promise<boolean>;
    tapNotification(eventId: string): Promise<void>;
  }>;
}

/** Opens a page directly with its navigation state, if the way there is tested elsewhere. */
export async function openPage(page: Page, path: string, state: object = {}): Promise<void> {
  await page.waitForFunction(() => 'shortcuts' in window);
  await page.evaluate(
    async ([to, given]) => (await (window as unknown as Extended).shortcuts()).openPage(to, given),
    [path, state] as const,
  );
}

/** Simulates a tap on a notification about an event. */
export const tapNotification = (page: Page, eventId: string): Promise<void> =>
  page.evaluate(
    async (id) => (await (window as unknown as Extended).shortcuts()).tapNotification(id),
    eventId,
  );
