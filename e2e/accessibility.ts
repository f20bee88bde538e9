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

/**
 * What people take for something to tap, whether or not it is a button itself, such as the signs of a row that is one. The hours
 * of a calendar lie beneath what takes place then.
 */
const TAPPABLE =
  'button:not(.hour), a[href], select, [role=button], .pill, .main-button, .quiet-button, .text-button, .sign-button, .dots, u, .row-opener ~ ion-icon';

/** What looks like a button, a pill or a link, and does nothing when a finger meets it in its middle. */
const findDeaf = (page: Page) =>
  page.evaluate((tappable) => {
    const answering = 'button, a[href], select, input, label, summary, [role=button], [role=option]';
    const isAnswered = (seen: Element) => {
      // People aim at its word or its sign: a wide button may lie beneath others elsewhere.
      const content = document.createRange();
      content.selectNodeContents(seen);
      const boxes = [...content.getClientRects(), ...seen.getClientRects()];
      const { left, top, width, height } = boxes.find((box) => box.width > 1) ?? new DOMRect();
      const hit = document.elementFromPoint(left + width / 2, top + height / 2);
      return seen.matches(answering) ? seen.contains(hit) : !!hit?.closest(answering);
    };
    const covers = document.querySelectorAll(
      'ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)',
    );
    return [...([...covers].at(-1) ?? document).querySelectorAll<HTMLElement>(tappable)]
      .filter(
        (seen) =>
          seen.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
          seen.offsetWidth > 1 &&
          !seen.closest(':disabled, [inert], [aria-hidden=true]:not(.dots, ion-icon), .ion-page-hidden'),
      )
      .filter((seen) => {
        if (isAnswered(seen)) return false;
        // It may only have been scrolled beneath a footer, or out of sight.
        seen.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
        return !isAnswered(seen);
      })
      .map((seen) => `no tap reaches "${seen.textContent.trim()}": ${seen.outerHTML.slice(0, 200)}`);
  }, TAPPABLE);

/** What bars people from the page as it is now, by day and by night: each fault, and the element that has it. */
export async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(AXE);
  // A message on its way out is hard to read for half a second, and so is a colour that gives way to another.
  const still =
    '.korvanta-toast { opacity: 1 !important; pointer-events: none; } *, ::before, ::after { transition: none !important; }';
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
        const at = target.flat().join(' ');
        // In a day an event is as high as it is long.
        if (id === 'target-size' && at.includes('.day-tile')) continue;
        const reasons = [...any, ...all, ...none].map(({ message }) => message).join('; ');
        barriers.add(`${colorScheme}: ${id} (${help}) at ${at}: ${reasons}`);
      }
  }
  let deaf = await findDeaf(page);
  if (deaf.length > 0) {
    // What has just closed keeps the page from late taps for a moment.
    await page.waitForTimeout(1000);
    deaf = await findDeaf(page);
  }
  return [...barriers, ...deaf];
}
