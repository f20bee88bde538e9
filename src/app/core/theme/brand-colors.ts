import {
  chroma,
  contrast,
  hexToOklab,
  mixOklab,
  normalizeHex,
  type Oklab,
  oklabToHex,
} from './color-math.ts';

export interface BrandColors {
  /** Start of the gradient, and the background of white text. */
  readonly fill: string;
  /** End of the gradient. */
  readonly secondFill: string;
  /** The brand's colour for text on the page. */
  readonly ink: string;
}

export interface AvatarColors {
  readonly background: string;
  readonly color: string;
}

const DEFAULT_BRAND_COLOR = '#7956ec';
const DEFAULT_SECOND_BRAND_COLOR = '#2fb9f8';

const WHITE = '#ffffff';
const LIGHT_PAGE = '#ffffff';
const DARK_PAGE = '#111419';
const DEFAULT_DISC = '#838c9e';
const DARK_INITIALS = '#2e3947';

const TEXT_CONTRAST = 4.5;
const DARK_PAGE_TEXT_CONTRAST = 6.5;
const DARK_PAGE_FILL_CONTRAST = 1.9;
/** Below this, a colour looks grey, and a link in it would look like normal text. */
const GREY_CHROMA = 0.035;
/**
 * Lighter discs than this get dark initials. Yellow and pale colours would look muddy if they were dark enough for
 * white ones.
 */
const LIGHT_DISC_CONTRAST = 1.7;

const LIGHTNESS_STEP = 0.01;

/** Changes only the lightness until the contrast is high enough, so that the hue stays recognisable. */
function shiftLightness(color: Oklab, direction: 1 | -1, ground: string, ratio: number): Oklab {
  const [start, a, b] = color;
  let shifted = color;
  for (let step = 1; contrast(oklabToHex(shifted), ground) < ratio && step <= 100; step++) {
    shifted = [start + direction * step * LIGHTNESS_STEP, a, b];
  }
  return shifted;
}

function fillUnderWhite(color: Oklab, dark: boolean): string {
  const lowered = shiftLightness(color, -1, WHITE, TEXT_CONTRAST);
  return oklabToHex(dark ? shiftLightness(lowered, 1, DARK_PAGE, DARK_PAGE_FILL_CONTRAST) : lowered);
}

function inkOnPage(color: Oklab, dark: boolean): string {
  if (chroma(color) < GREY_CHROMA) return 'var(--text)';
  return oklabToHex(
    dark
      ? shiftLightness(color, 1, DARK_PAGE, DARK_PAGE_TEXT_CONTRAST)
      : shiftLightness(color, -1, LIGHT_PAGE, TEXT_CONTRAST),
  );
}

/**
 * The colours of a brand, adjusted so that text is readable. If the first colour is invalid, the default brand is used.
 * If only the second one is, there is no gradient.
 */
export function brandColors(color: string, secondColor: string, dark: boolean): BrandColors {
  const own = normalizeHex(color);
  const first = hexToOklab(own ?? DEFAULT_BRAND_COLOR);
  const second = hexToOklab(own ? (normalizeHex(secondColor) ?? own) : DEFAULT_SECOND_BRAND_COLOR);
  return {
    fill: fillUnderWhite(first, dark),
    secondFill: fillUnderWhite(mixOklab(first, second, 0.6), dark),
    ink: inkOnPage(first, dark),
  };
}

/** Background and text colour of a person's initials. */
export function avatarColors(disc: string): AvatarColors {
  const background = normalizeHex(disc) ?? DEFAULT_DISC;
  if (contrast(background, WHITE) <= LIGHT_DISC_CONTRAST) return { background, color: DARK_INITIALS };
  return { background: fillUnderWhite(hexToOklab(background), false), color: WHITE };
}

/** The chosen text colour, or another one if it isn't readable on this background. */
export function readableTextOn(background: string, chosen: string): string {
  const readable = [chosen, WHITE].find((color) => contrast(background, color) >= TEXT_CONTRAST);
  return readable ?? oklabToHex(shiftLightness(hexToOklab(DARK_INITIALS), -1, background, TEXT_CONTRAST));
}
