/*
 * Builds the small round of a client for use in a page, preferring the photo and falling back to
 * initials on the client's color.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { avatarColors } from '../../src/app/core/theme/brand-colors.ts';
import type { Client } from '../core/people.ts';

/** A client's picture or initials as markup. */
export function avatarOf({ first, last, photo_filename_webpath: photo, color: disc }: Client): string {
  if (photo) return markup`<img src="${photo}" alt="">`;
  // With just one name, both letters come from it: 'Ann' and '' give AA. Without any name the
  // result is empty.
  const initials = [first || last, last || first].map((name) => name.slice(0, 1)).join('');
  const { background, color } = avatarColors(disc);
  return markup`<span style="display: grid; place-items: center; background: ${background}; color: ${color}">${initials}</span>`;
}
