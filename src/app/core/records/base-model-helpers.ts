import { environment } from '@environment';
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
