/** Red, green and blue in linear light, from 0 to 1. */
type LinearRgb = readonly [number, number, number];
/** Lightness from 0 to 1, then the green-red and the blue-yellow axis. */
export type Oklab = readonly [number, number, number];

/**
 * Undoes the sRGB curve, which is a straight line near black and a power above it. Mixing channels
 * by weight is only correct on linear values.
 */
const toLinear = (part: number): number => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4);

const fromLinear = (part: number): number =>
  part <= 0.0031308 ? part * 12.92 : 1.055 * part ** (1 / 2.4) - 0.055;

/** Converts `#rgb` and `#rrggbb` to `#rrggbb` in lower case. Returns undefined for anything else. */
export function normalizeHex(color: string | null | undefined): string | undefined {
  // A missing colour becomes an empty text, which doesn't match, so the chain ends in undefined.
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(color?.trim() ?? '')?.[1].toLowerCase();
  if (!digits) return undefined;
  // Doubles each digit: `#0af` becomes `#00aaff`.
  return '#' + (digits.length === 3 ? digits.replace(/./g, '$&$&') : digits);
}

/**
 * Needs the six-digit form. `#fff` would be read as 0x000fff, which has no red at all.
 */
function hexToLinear(hex: string): LinearRgb {
  const value = parseInt(hex.slice(1), 16);
  return [toLinear((value >> 16) / 255), toLinear(((value >> 8) & 255) / 255), toLinear((value & 255) / 255)];
}

function linearToHex(rgb: LinearRgb): string {
  // Clamps first, as a colour whose lightness was shifted can lie outside what sRGB can show. The
  // padding keeps 5 as `05`, so the result has six digits.
  const digits = rgb.map((part) =>
    Math.round(fromLinear(Math.min(1, Math.max(0, part))) * 255)
      .toString(16)
      .padStart(2, '0'),
  );
  return '#' + digits.join('');
}

export function hexToOklab(hex: string): Oklab {
  const [r, g, b] = hexToLinear(hex);
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b);
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b);
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b);
  return [
    0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  ];
}

/**
 * Reverses `hexToOklab`, with cubes in place of the cube roots. The result may fall below 0 or
 * above 1.
 */
function oklabToLinear([lightness, a, b]: Oklab): LinearRgb {
  const l = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3;
  const m = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3;
  const s = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3;
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ];
}

export function oklabToHex(color: Oklab): string {
  return linearToHex(oklabToLinear(color));
}

/**
 * The distance from the grey axis: 0 for a pure grey, whatever its lightness.
 */
export const chroma = ([, a, b]: Oklab): number => Math.hypot(a, b);

/**
 * A share of 0 gives the first colour and 1 the second. With 0.6, lightnesses of 0.5 and 0.7 give
 * 0.62.
 */
export function mixOklab(first: Oklab, second: Oklab, shareOfSecond: number): Oklab {
  const mix = (index: 0 | 1 | 2): number => first[index] + (second[index] - first[index]) * shareOfSecond;
  return [mix(0), mix(1), mix(2)];
}

function luminance(hex: string): number {
  const [r, g, b] = hexToLinear(hex);
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
}

/** The WCAG contrast of two colours, from 1 to 21. */
export function contrast(first: string, second: string): number {
  // Sorting makes the order of the arguments irrelevant. The comparator is needed because the
  // default sort compares numbers as text.
  const [dark, light] = [luminance(first), luminance(second)].sort((a, b) => a - b);
  // White on black gives 1.05 / 0.05 = 21, and the added 0.05 also prevents a division by zero.
  return (light + 0.05) / (dark + 0.05);
}
