/*
 * Covers writes to two sets of files: those shared with all clients, on a settings page, and those
 * of a single client, under Uploads. The cases are put together by spreading shared pieces, where
 * a later key replaces an earlier one. New files go through pick, which hands the browser's file
 * picker a file made in memory.
 */
import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const SHARED = { at: '/setting-shared-documents', form: 'app-setting-shared-documents' };
/**
 * The search narrows the client list to Hannah, so that the first step of the route can find her
 * by name.
 */
const UPLOADS = {
  open: async (page: Page) => {
    await page.getByRole('tab', { name: 'Clients' }).click();
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.getByRole('searchbox').fill('Hannah');
  },
  to: [/^Hannah Lindqvist/, 'Uploads'],
  form: 'app-clients-document-photos',
};
const RULES = 'Actions for House rules.pdf';
const KNEE = 'Actions for Physiotherapist, left knee.pdf';
/**
 * Spread after UPLOADS in the single-client case, so that the popup replaces the list as the form.
 */
const NEW_NAME = { form: 'app-shared-document-edit-popup-component', fill: { 'File name': 'Later' } };
const NEW_FILE = {
  form: 'app-shared-document-add-popup-component',
  fill: { 'File name': 'Later' },
  adds: true,
  taps: ['Save'],
} as const;

/** Chooses a file. The last tap opens the file picker of the browser. */
async function pick(page: Page): Promise<void> {
  // Waiting starts before the click, because the event fires in answer to it and could be missed
  // afterwards. The promise is awaited only once the click is done.
  const chooser = page.waitForEvent('filechooser');
  // The visibility filter leaves out hidden buttons of the same name, which would otherwise make
  // the click ambiguous.
  await page.getByRole('button', { name: 'Upload File' }).filter({ visible: true }).click();
  await (await chooser).setFiles({ name: 'a.pdf', mimeType: 'application/pdf', buffer: Buffer.from('A') });
}

writes({
  'a file for all clients': { ...NEW_FILE, at: SHARED.at, open: pick, sends: 'shared_documents' },
  'the name of a file for all clients': {
    ...NEW_NAME,
    at: SHARED.at,
    to: [RULES, inMenu('Edit')],
    sends: 'shared_documents',
    taps: ['Save'],
  },
  'a file no longer shared with clients': {
    ...SHARED,
    sends: 'shared_documents',
    taps: [RULES, inMenu('Unshare')],
  },
  'a removed file for all clients': {
    ...SHARED,
    sends: 'shared_documents',
    taps: [RULES, inMenu('Remove'), 'Yes'],
  },
  'a file for one client': {
    ...NEW_FILE,
    // The taps of UPLOADS.to are repeated here as clicks, since pick must come after them and is
    // itself part of opening.
    open: async (page) => {
      await UPLOADS.open(page);
      await page.getByRole('button', { name: /^Hannah Lindqvist/ }).click();
      await page.getByRole('button', { name: 'Uploads' }).click();
      await pick(page);
    },
    sends: 'client_files',
  },
  'the name of a file for one client': {
    ...UPLOADS,
    ...NEW_NAME,
    to: [...UPLOADS.to, KNEE, inMenu('Edit')],
    sends: 'client_files',
    taps: ['Save'],
  },
  'a file shared with one client': { ...UPLOADS, sends: 'client_files', taps: [KNEE, inMenu('Share')] },
  'a removed file for one client': {
    ...UPLOADS,
    sends: 'client_files',
    taps: [KNEE, inMenu('Remove'), 'Yes'],
  },
});
