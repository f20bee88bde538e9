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
  /** Start of the gradient, and flat ground under white text. */
  readonly fill: string;
  /** End of the gradient. */
  readonly secondFill: string;
  /** The brand as text on the page. */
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
/** Below this a colour reads as grey, and a link in it could not be told from a second line of text. */
const GREY_CHROMA = 0.035;
/** Yellows and pales up to here turn muddy long before they carry white initials. */
const LIGHT_DISC_CONTRAST = 1.7;

const LIGHTNESS_STEP = 0.01;

/** Moves the lightness alone, so that the hue stays recognisable, until the colour stands off the ground. */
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
 * The three colours that carry a brand, readable whatever the business chose. Without a readable first colour
 * the default brand stands in; without a second one the brand stays flat.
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

/** Ground and text of the initials that stand in for a photo. */
export function avatarColors(disc: string): AvatarColors {
  const background = normalizeHex(disc) ?? DEFAULT_DISC;
  if (contrast(background, WHITE) <= LIGHT_DISC_CONTRAST) return { background, color: DARK_INITIALS };
  return { background: fillUnderWhite(hexToOklab(background), false), color: WHITE };
}

/** The chosen text colour, or another one if that can't be read on this background. */
export function readableTextOn(background: string, chosen: string): string {
  const readable = [chosen, WHITE].find((color) => contrast(background, color) >= TEXT_CONTRAST);
  return readable ?? oklabToHex(shiftLightness(hexToOklab(DARK_INITIALS), -1, background, TEXT_CONTRAST));
}
