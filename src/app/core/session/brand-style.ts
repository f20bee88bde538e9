import { brandColors } from '@core/theme/brand-colors';
import type { BrandModel } from './brand.model';

const WHITE = '#fff';

/**
 * Applies the brand's colours to the app. Sets the shades for light and dark mode together, so that switching
 * needs no code.
 */
export function applyBrandStyle(brand: BrandModel, { style } = document.body): void {
  const { color = '', secondColor = '', loginColor, loginBackground, isDark } = brand;
  const set = (name: string, value?: string) => value && style.setProperty(name, value);
  set('--brand-color', color);
  set('--brand-second-color', secondColor);
  set('--login-color', loginColor);
  // The text colour of a light brand needs a white background, even in dark mode.
  set('--login-background', isDark ? loginBackground : loginColor && WHITE);
  for (const appearance of ['light', 'dark']) {
    const { fill, secondFill, ink } = brandColors(color, secondColor, appearance === 'dark');
    set(`--brand-fill-${appearance}`, fill);
    set(`--brand-second-fill-${appearance}`, secondFill);
    set(`--brand-ink-${appearance}`, ink);
  }
}
