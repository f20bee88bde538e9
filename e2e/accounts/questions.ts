import type { Locator, Page } from '@playwright/test';

/** Signs the client form. */
export async function sign(page: Page, form: Locator): Promise<void> {
  const pad = form.getByRole('img', { name: 'Signature' });
  // The pad appears before it can be used.
  await form.getByLabel('Sign by typing your name').waitFor();
  // Wait until the page has scrolled to the first error.
  await pad.hover();
  const box = await pad.boundingBox();
  if (!box) throw new Error('There is nothing to sign on');
  const [x, y] = [box.x + 60, box.y + 60];
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 80, y + 50, { steps: 5 });
  await page.mouse.move(x + 160, y, { steps: 5 });
  await page.mouse.up();
  await form.getByRole('button', { name: 'Clear' }).waitFor();
}

/** Answers all required questions except the last checkbox. */
export async function answer(form: Locator): Promise<void> {
  await form.getByLabel('No', { exact: true }).check();
  await form.getByLabel('Asthma').check();
  await form.getByLabel('How often would you like to train?').selectOption('Twice a week');
  await form.getByLabel('What would you like to achieve').fill('Run to work');
}

/** Hides the signature. With one, clients can change their preferences only on the client form. */
export const withoutSignature = (page: Page) =>
  page.route('**/data/get/client_area_settings/', (route) =>
    route.fulfill({ json: { message: 'client_area_settings', result: { client_area_settings: {} } } }),
  );
