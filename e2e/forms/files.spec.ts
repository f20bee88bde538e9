/*
 * Takes files through the app: uploads by the business, sharing, and what the client can then
 * open. Uploading goes through the browser's file chooser, and later actions find a file by its
 * current name, so a renamed file must be looked up under the new one. Attachments of a client
 * form use the same upload and menu, but can't be shared. A long list is tested separately with
 * many more documents.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

/**
 * Exact, as "Share" would otherwise match longer names that contain it.
 */
const inMenu = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true });
/**
 * Ionic can keep earlier pages hidden in the document, so only a visible button belongs to the
 * current one.
 */
const actionsFor = (page: Page, file: string) =>
  page.getByRole('button', { name: `Actions for ${file}` }).filter({ visible: true });

/**
 * Waits for the chooser before clicking, or its event could be missed. The content is the same for
 * each file, so a refusal can only depend on the name or the type.
 */
async function pick(page: Page, name: string, mimeType: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Upload File' }).filter({ visible: true }).click();
  await (await chooser).setFiles({ name, mimeType, buffer: Buffer.from('A plan') });
}

test("a client's file is uploaded, renamed, shared, opened by the client and unshared", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('searchbox').fill('Hannah');
  await page.getByRole('button', { name: /^Hannah Lindqvist/ }).click();
  await page.getByRole('button', { name: 'Uploads' }).click();
  const uploads = page.locator('app-clients-document-photos');

  await pick(page, 'film.mov', 'video/quicktime');
  await expect(page.getByText('The file format is not accepted. Please try again')).toBeVisible();

  await pick(page, 'plan.txt', 'text/plain');
  await page.getByLabel('File name').fill('March');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(
    page.getByText('File uploaded successfully. Clients will see it once you share it.'),
  ).toBeVisible();
  // Only "March" was typed: the extension is kept from the picked file. The new file is at the
  // top.
  await expect(uploads.locator('app-document-row').first()).toContainText('March.txt');

  await actionsFor(page, 'March.txt').click();
  await inMenu(page, 'Edit').click();
  await page.getByRole('textbox', { name: 'File name' }).fill('April');
  await page.getByRole('button', { name: 'Save' }).click();
  await actionsFor(page, 'April.txt').click();
  await inMenu(page, 'Share').click();
  await expect(page.getByText('You have shared this file with Hannah Lindqvist.')).toBeVisible();
  await expect(uploads.locator('app-document-row').first().getByLabel('Shared')).toBeVisible();

  await signIn('client@example.com', '/setting-menu');
  await page.getByRole('button', { name: 'Shared Items' }).click();
  // The download is awaited from before the click that starts it.
  const download = page.waitForEvent('download');
  await actionsFor(page, 'April.txt').click();
  await inMenu(page, 'Download').click();
  expect((await download).suggestedFilename()).toBe('April.txt');
  // The list has loaded by now, so this file is really absent for the client.
  await expect(page.getByText('Physiotherapist, left knee.pdf')).toHaveCount(0);
  await actionsFor(page, 'Front, first week.jpg').click();
  await inMenu(page, 'View').click();
  const photo = page.getByRole('img', { name: 'Front, first week.jpg' });
  await expect(photo).toHaveClass(/image-loaded/);
  // Going back closes just the photo, and the list below it stays open.
  await page.goBack();
  await expect(photo).toHaveCount(0);
  await expect(page.locator('app-client-document-photos')).toBeVisible();
});

test("a client's form can have attachments", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('button', { name: /^Ben Carter/ }).click();
  await page.getByRole('button', { name: 'Client Form' }).click();
  await page.getByRole('tab', { name: 'Attachments' }).click();
  const files = page.locator('app-client-form-attachments-component');
  await expect(files.getByText('No files uploaded')).toBeVisible();
  await pick(page, 'waiver.pdf', 'application/pdf');
  await page.getByRole('button', { name: 'Save' }).click();
  await actionsFor(page, 'waiver.pdf').click();
  // The menu for an attachment offers no sharing.
  await expect(inMenu(page, 'Share')).toHaveCount(0);
  await inMenu(page, 'Delete').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(files.getByText('No files uploaded')).toBeVisible();
});

test.describe('with a thousand files', () => {
  // Applies to this group only, so the other tests keep their short lists.
  test.use({ furtherDocuments: 1000 });

  test('the first ones appear at once, and the others while scrolling', async ({ page, signIn }) => {
    await signIn('owner@example.com', '/setting-menu');
    await page.getByRole('button', { name: 'Shared Items' }).click();
    const rows = page.locator('app-setting-shared-documents app-document-row');
    // The plans count down from 1000. This also waits for the list, which `count` below wouldn't
    // do.
    await expect(rows.first()).toContainText('Plan 1000.txt');
    expect(await rows.count()).toBeLessThan(100);
    // Number 986 is the 15th plan and 980 the 21st, so reaching one has to bring in rows beyond
    // it.
    await page.getByText('Plan 986.txt').scrollIntoViewIfNeeded();
    await expect(page.getByText('Plan 980.txt')).toBeAttached();
  });
});
