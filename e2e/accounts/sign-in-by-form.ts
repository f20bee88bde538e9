import type { Page } from '@playwright/test';
import { demoPassword } from '../../service/demo/logins.ts';

/** As people do it at first. Only the form has the phone remember them. */
export async function signInByForm(page: Page, email: string, password = demoPassword): Promise<void> {
  await page.getByLabel('Email', { exact: true }).fill(email);
  await page.getByLabel('Password', { exact: true }).fill(password);
  await page.getByLabel('Password', { exact: true }).press('Enter');
}
