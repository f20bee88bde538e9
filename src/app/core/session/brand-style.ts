import { brandColors } from '@core/theme/brand-colors';
import type { BrandModel } from './brand.model';

const WHITE = '#fff';

/** Paints the app in the brand's colours. The shades for both appearances of the phone lie ready side by side. */
export function applyBrandStyle(brand: BrandModel, { style } = document.body): void {
  const { color = '', secondColor = '', loginColor, loginBackground, isDark } = brand;
  const set = (name: string, value?: string) => value && style.setProperty(name, value);
  set('--brand-color', color);
  set('--brand-second-color', secondColor);
  set('--login-color', loginColor);
  // The text colour of a light brand is made for white, which a phone in the dark doesn't give by itself.
  set('--login-background', isDark ? loginBackground : loginColor && WHITE);
  for (const appearance of ['light', 'dark']) {
    const { fill, secondFill, ink } = brandColors(color, secondColor, appearance === 'dark');
    set(`--brand-fill-${appearance}`, fill);
    set(`--brand-second-fill-${appearance}`, secondFill);
    set(`--brand-ink-${appearance}`, ink);
  }
}
