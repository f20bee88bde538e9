import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** The question before removing a package or membership from the catalogue. Lists the clients who keep it. */
export function removalQuestion(kind: 'package' | 'membership', holders: readonly string[]): string {
  const question = `Are you sure you want to remove this ${kind}?`;
  const names = [...new Set(holders)];
  if (!names.length) return question;
  const have = names.length > 1 ? 'have' : 'has';
  return markup`${question}<br/><b>${firstOf(names).join(', ')}</b> still ${have} it and will keep it as it is.`;
}
