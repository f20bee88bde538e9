/** Tab icons that are missing from the icon set, drawn on its grid of 512 × 512. */
const svg = (content: string, box = '0 0 512 512') =>
  `data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' class='ionicon' viewBox='${box}'>${content}</svg>`;

/**
 * Single quotes, as in the wrapper that `svg` adds.
 */
const LINE =
  "fill='none' stroke='currentColor' stroke-linecap='round' stroke-linejoin='round' stroke-width='32'";
/**
 * The path is closed, so one icon can stroke it and the other can fill it.
 */
const DIAL = 'M126 432a208 208 0 1 1 260 0c-18 14-40 8-56-6a112 112 0 0 0-148 0c-16 14-38 20-56 6z';
/** Enlarges the dial, as a round icon looks smaller than the square ones beside it. */
const DIAL_BOX = '17 17 478 478';
/**
 * Drawn as lines in the outlined icon, and cut out of the dial in the filled one.
 */
const TICKS = 'M256 128v24M152 170l17 17M108 272h24M380 272h24';

export const dashboardOutline = svg(
  `<path d='${DIAL}' ${LINE}/><path d='${TICKS}' ${LINE}/><path d='M256 284l84-92' ${LINE}/><circle cx='256' cy='284' r='26' fill='currentColor'/>`,
  DIAL_BOX,
);

/**
 * White parts of the mask keep the dial and black parts cut holes, so the ticks and the needle
 * show the background.
 */
export const dashboard = svg(
  `<mask id='m'><rect width='512' height='512' fill='white'/><path d='${TICKS}M256 284l84-92' fill='none' stroke='black' stroke-linecap='round' stroke-width='32'/><circle cx='256' cy='284' r='28' fill='black'/></mask><path mask='url(#m)' d='${DIAL}' fill='currentColor' stroke='currentColor' stroke-width='32' stroke-linejoin='round'/>`,
  DIAL_BOX,
);

/**
 * The last two strokes start on corners of the second: 208+88 and 176+24 give 296 200, then 248
 * 312. Move them together.
 */
const BODY =
  'M208 176l-64 24-32 64M208 176l88 24-48 112 80 48-24 104M296 200l32 56 72 8M248 312l-32 72-88 24';

export const runnerOutline = svg(`<circle cx='332' cy='96' r='40' ${LINE}/><path d='${BODY}' ${LINE}/>`);

/**
 * Open strokes have no area to fill, so they get thicker instead, 48 rather than 32.
 */
export const runner = svg(
  `<circle cx='332' cy='96' r='44' fill='currentColor'/><path d='${BODY}' fill='none' stroke='currentColor' stroke-linecap='round' stroke-linejoin='round' stroke-width='48'/>`,
);
