import { type Page, expect } from '@playwright/test';

/** The time after which a form stores its draft, in milliseconds. */
export const DRAFT_PAUSE = 500;

/** The drafts on the phone, as JSON. */
export const storedDrafts = (page: Page): Promise<string> =>
  page.evaluate(() => localStorage.getItem('korvanta_drafts') ?? '[]');

/** Waits until a draft contains these words, and so survives a restart. */
export const expectDraft = (page: Page, words: string): Promise<void> =>
  expect.poll(() => storedDrafts(page)).toContain(words);
