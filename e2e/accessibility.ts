import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type axe from 'axe-core';

const AXE = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

/** Not the pages that lie hidden beneath this one. */
const SCOPE = "{ exclude: [['.ion-page-hidden']] }";

/** By night only the colours are others. */
const RULES = {
  light: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  dark: ['color-contrast', 'link-in-text-block'],
};

/** What bars people from the page as it is now, by day and by night: each fault, and the element that has it. */
export async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(AXE);
  // A message on its way out is hard to read for half a second, and so is a colour that gives way to another.
  const still =
    '.korvanta-toast { opacity: 1 !important; } *, ::before, ::after { transition: none !important; }';
  await page.addStyleTag({ content: still });
  const barriers = new Set<string>();
  for (const colorScheme of ['light', 'dark'] as const) {
    const options: axe.RunOptions = {
      runOnly: RULES[colorScheme],
      // The app keeps to its size on a phone.
      ...(colorScheme === 'light' && { rules: { 'meta-viewport': { enabled: false } } }),
      resultTypes: ['violations'],
    };
    await page.emulateMedia({ colorScheme });
    await page.evaluate(async () => {
      const running = () =>
        document
          .getAnimations()
          .filter(
            ({ effect, playState }) =>
              playState === 'running' && effect?.getComputedTiming().endTime !== Infinity,
          );
      // An inherited colour begins to change once the element around it has changed.
      for (let ending = running(); ending.length; ending = running()) {
        await Promise.allSettled(ending.map(({ finished }) => finished));
        await new Promise(requestAnimationFrame);
      }
    });
    const found: axe.AxeResults = await page.evaluate(`axe.run(${SCOPE}, ${JSON.stringify(options)})`);
    for (const { id, help, nodes } of found.violations)
      for (const { target, any, all, none } of nodes) {
        const reasons = [...any, ...all, ...none].map(({ message }) => message).join('; ');
        barriers.add(`${colorScheme}: ${id} (${help}) at ${target.flat().join(' ')}: ${reasons}`);
      }
  }
  return [...barriers];
}
