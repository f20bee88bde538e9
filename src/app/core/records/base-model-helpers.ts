import { environment } from '@environment';
import { isTrue, isUnlimited } from './numbers';

/** Reads a flag in any of the formats that the service uses. */
export function toBoolean(value: unknown): boolean {
  return isTrue(value) || value === 'true';
}

/** The service sends unlimited counts as -1. */
export const isUnlimitedCount = isUnlimited;

/** Returns the URL of a stored photo. Full URLs and the app's own images stay unchanged. */
export function toPhotoUrl(path: string | null | undefined): string {
  if (!path || /^(?:[a-z][a-z\d+.-]*:|\/\/|assets\/)/i.test(path)) return path ?? '';
  return `${environment.BASE_URL}/${path.replace(/^\/+/, '')}`;
}
