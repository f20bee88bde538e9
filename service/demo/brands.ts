/*
 * Turns short looks into the stored brands of a business. `addBrands` draws a logo from the sign
 * and title of each look, stores the drawing as an SVG file and adds a brand that refers to it.
 * `TIDEWAY` is a single look and `NORTHLANE` a list, so a caller has to wrap the first one in an
 * array.
 */
import { brands, contactOf } from '../accounts/brands.ts';
import type { Brand } from '../accounts/brands.ts';
import type { Service } from '../core/context.ts';
import { omit } from '../core/values.ts';

/** `sign` is the symbol in front of the title. */
type Look = Omit<Brand, 'business' | 'logo' | 'contact'> & { readonly title: string; readonly sign: string };

/**
 * `sign` is path data for the left part of a drawing of 240 by 48. The title starts at x = 50, so
 * a sign must end before that; this one reaches x = 40.
 */
export const TIDEWAY: Look = {
  name: 'tideway',
  title: 'Tideway',
  sign: 'M4 20c6 0 6-6 12-6s6 6 12 6 6-6 12-6M4 32c6 0 6-6 12-6s6 6 12 6 6-6 12-6',
  main_color: '#0f6b78',
  signin_fonts_color: '#12292d',
  signin_background_color: '#ffffff',
  css_template: 'light',
  sso_login_enabled: 0,
};

/** A light brand, a dark one, a partner's, and one whose clients sign in elsewhere. */
export const NORTHLANE: readonly Look[] = [
  {
    name: 'evergreen',
    title: 'Evergreen',
    sign: 'M20 44V30M20 32 9 20h7L9 12h7l4-8 4 8h7l-7 8h7Z',
    main_color: '#1f7a4d',
    signin_fonts_color: '#1c2b24',
    signin_background_color: '#ffffff',
    css_template: 'light',
    sso_login_enabled: 0,
  },
  {
    name: 'noir',
    title: 'NOIR',
    sign: 'M6 40V8h5l18 23V8h5v32h-5L11 17v23Z',
    main_color: '#c8a55a',
    signin_fonts_color: '#f4f1ea',
    signin_background_color: '#15161a',
    css_template: 'dark',
    sso_login_enabled: 0,
  },
  {
    name: 'halvorsund',
    title: 'Halvorsund',
    sign: 'M4 36c6 0 6-5 12-5s6 5 12 5 6-5 8-5M4 26 16 8l8 11 5-6 7 11',
    main_color: '#134a6e',
    signin_fonts_color: '#ffffff',
    signin_background_color: '#134a6e',
    css_template: 'dark',
    sso_login_enabled: 0,
  },
  {
    name: 'civic',
    title: 'Civic Club',
    sign: 'M34 12a16 16 0 1 0 0 20M26 17a8 8 0 1 0 0 10',
    main_color: '#a23b52',
    signin_fonts_color: '#2b1d21',
    signin_background_color: '#ffffff',
    css_template: 'light',
    sso_login_enabled: 1,
  },
];

/**
 * The main color of `halvorsund` is also its sign-in background, on which the sign would be
 * invisible, so that one is drawn in a lighter blue.
 */
const logo = ({ title, sign, main_color, signin_fonts_color, name }: Look) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="48" viewBox="0 0 240 48">
  <path d="${sign}" fill="none" stroke="${name === 'halvorsund' ? '#9fd3ef' : main_color}" stroke-width="3.5" stroke-linejoin="round" stroke-linecap="round"/>
  <text x="50" y="33" font-family="Lato, sans-serif" font-size="27" font-weight="700" fill="${signin_fonts_color}">${title}</text>
</svg>`;

export function addBrands(service: Service, business: string, looks: readonly Look[]): void {
  for (const look of looks) {
    // `title` and `sign` aren't fields of a brand and are taken out. The title lives on in the
    // logo and the contact, the sign only in the logo.
    brands(service).add({
      ...omit(look, 'title', 'sign'),
      business,
      logo: service.files.add(Buffer.from(logo(look)), 'image/svg+xml', `${look.name}.svg`, 'svg'),
      contact: contactOf(service.accounts.businesses.get(business), look.title),
    });
  }
}
