import { readFileSync } from 'node:fs';
import { type Page, expect } from '@playwright/test';
import type axe from 'axe-core';

const AXE = readFileSync('node_modules/axe-core/axe.min.js', 'utf8');

/** Ignores pages that are hidden below this one. */
const SCOPE = "{ exclude: [['.ion-page-hidden']] }";

/** In dark mode, only the colours differ. */
const RULES = {
  light: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  dark: ['color-contrast', 'link-in-text-block'],
};

/**
 * Everything that looks as if it can be tapped, including the icons of rows that are buttons. The hours of a calendar
 * are left out, as events lie on top of them.
 */
const TAPPABLE =
  'button:not(.hour), a[href], select, [role=button], .pill, .main-button, .quiet-button, .text-button, .icon-button, .dots, u, .row-opener ~ ion-icon';

/** Finds buttons, pills and links that don't react to a tap in their middle. */
const findUntappable = (page: Page) =>
  page.evaluate((tappable) => {
    const interactive = 'button, a[href], select, input, label, summary, [role=button], [role=option]';
    const isReachable = (element: Element) => {
      // People aim at the text or icon, as part of a wide button may be covered.
      const content = document.createRange();
      content.selectNodeContents(element);
      const boxes = [...content.getClientRects(), ...element.getClientRects()];
      const { left, top, width, height } = boxes.find((box) => box.width > 1) ?? new DOMRect();
      const hit = document.elementFromPoint(left + width / 2, top + height / 2);
      return element.matches(interactive) ? element.contains(hit) : !!hit?.closest(interactive);
    };
    const covers = document.querySelectorAll(
      'ion-modal:not(.overlay-hidden), ion-alert:not(.overlay-hidden)',
    );
    return [...([...covers].at(-1) ?? document).querySelectorAll<HTMLElement>(tappable)]
      .filter(
        (element) =>
          element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
          element.offsetWidth > 1 &&
          !element.closest(':disabled, [inert], [aria-hidden=true]:not(.dots, ion-icon), .ion-page-hidden'),
      )
      .filter((element) => {
        if (isReachable(element)) return false;
        // It may only be below a footer or outside the visible area.
        element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
        return !isReachable(element);
      })
      .map((element) => `no tap reaches "${element.textContent.trim()}": ${element.outerHTML.slice(0, 200)}`);
  }, TAPPABLE);

/** Finds accessibility errors in the current page, in light and dark mode. */
export async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(AXE);
  // Fading messages and colours would be reported as hard to read.
  const still =
    '.korvanta-toast { opacity: 1 !important; pointer-events: none; } *, ::before, ::after { transition: none !important; }';
  await page.addStyleTag({ content: still });
  const errors = new Set<string>();
  for (const colorScheme of ['light', 'dark'] as const) {
    const options: axe.RunOptions = {
      runOnly: RULES[colorScheme],
      // The app turns off zooming on phones.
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
      // Animations of inherited colours start after those of the parent element.
      for (let ending = running(); ending.length; ending = running()) {
        await Promise.allSettled(ending.map(({ finished }) => finished));
        await new Promise(requestAnimationFrame);
      }
    });
    const found: axe.AxeResults = await page.evaluate(`axe.run(${SCOPE}, ${JSON.stringify(options)})`);
    for (const { id, help, nodes } of found.violations)
      for (const { target, any, all, none } of nodes) {
        const at = target.flat().join(' ');
        // The height of an event in the calendar depends on its duration.
        if (id === 'target-size' && at.includes('.day-tile')) continue;
        const reasons = [...any, ...all, ...none].map(({ message }) => message).join('; ');
        errors.add(`${colorScheme}: ${id} (${help}) at ${at}: ${reasons}`);
      }
  }
  // After something closes, the page ignores taps for a moment.
  let untappable: string[] = [];
  const isTappable = async () => (untappable = await findUntappable(page)).length === 0;
  await expect
    .poll(isTappable)
    .toBe(true)
    .catch(() => undefined);
  return [...errors, ...untappable];
}
