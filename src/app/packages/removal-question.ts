import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** The question before a package or membership leaves the catalogue, with those who have it: for them nothing changes. */
export function removalQuestion(kind: 'package' | 'membership', holders: readonly string[]): string {
  const question = `Are you sure you want to remove this ${kind}?`;
  const names = [...new Set(holders)];
  if (!names.length) return question;
  const have = names.length > 1 ? 'have' : 'has';
  const keep = names.length > 1 ? 'They keep' : 'This client keeps';
  return markup`${question}<br/><b>${firstOf(names).join(', ')}</b> still ${have} it. ${keep} it as it is.`;
}
