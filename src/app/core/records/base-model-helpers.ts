import { environment } from '@environment';
import { RepeatTypes } from '@core/constants/repeat-types';
import { isTrue, isUnlimited } from './numbers';

/** A flag of the service's record, in any of the forms in which it travels. */
export function toBoolean(value: unknown): boolean {
  return isTrue(value) || value === 'true';
}

/** Unlimited counts travel as -1. */
export const isUnlimitedCount = isUnlimited;

/** The address under which a stored photo shows. Complete addresses and the app's own pictures stay as they are. */
export function toPhotoUrl(path: string | null | undefined): string {
  if (!path || /^(?:[a-z][a-z\d+.-]*:|\/\/|assets\/)/i.test(path)) return path ?? '';
  return `${environment.BASE_URL}/${path.replace(/^\/+/, '')}`;
}

/** The word for a period, as it stands after a count: "Week" in "2 Weeks". */
export function toPeriodTitle(code: string | number | null | undefined): string {
  const title = RepeatTypes.titleOf(code);
  return title.charAt(0).toUpperCase() + title.slice(1);
}
