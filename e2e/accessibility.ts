import type { Page } from '@playwright/test';
import axe from 'axe-core';

/** By night only the colours are others. */
const RULES = {
  light: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  dark: ['color-contrast', 'link-in-text-block'],
};

/** What bars people from the page as it is now, by day and by night: each fault, and the element that has it. */
export async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  // A message on its way out is hard to read for half a second.
  await page.addStyleTag({ content: '.korvanta-toast { opacity: 1 !important; }' });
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
    const found: axe.AxeResults = await page.evaluate(`axe.run(document, ${JSON.stringify(options)})`);
    for (const { id, help, nodes } of found.violations)
      for (const { target, any, all, none } of nodes) {
        const reasons = [...any, ...all, ...none].map(({ message }) => message).join('; ');
        barriers.add(`${colorScheme}: ${id} (${help}) at ${target.flat().join(' ')}: ${reasons}`);
      }
  }
  return [...barriers];
}
