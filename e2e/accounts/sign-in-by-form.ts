import type { Page } from '@playwright/test';
import { demoPassword } from '../../service/demo/logins.ts';

/** Signs in with the form, which is required for the phone to remember the account. */
export async function signInByForm(page: Page, email: string, password = demoPassword): Promise<void> {
  await page.getByLabel('Email', { exact: true }).fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByLabel('Password', { exact: true }).press('Enter');
}
