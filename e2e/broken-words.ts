/*
 * Measures words with DOM ranges after the page has settled: a word drawn as several boxes, or
 * with its right edge beyond the window, is returned.
 */
import type { Locator } from '@playwright/test';
import { settle } from './settle.ts';

/** The words in these elements that are broken into several lines or extend beyond the screen. */
export async function brokenWords(within: Locator): Promise<string[]> {
  await settle(within.page());
  return within.evaluateAll((elements) =>
    elements.flatMap((element) => {
      const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      const found: string[] = [];
      while (texts.nextNode()) {
        const text = texts.currentNode as Text;
        // Hyphens separate words too, so "check-in" is measured as "check" and "in", and may break
        // after its hyphen.
        for (const { index, 0: word } of text.data.matchAll(/[^\s-]+/g)) {
          const range = document.createRange();
          range.setStart(text, index);
          range.setEnd(text, index + word.length);
          const isOver = range.getBoundingClientRect().right > innerWidth;
          if (isOver || range.getClientRects().length > 1) found.push(word);
        }
      }
      return found;
    }),
  );
}
