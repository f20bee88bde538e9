import { markup } from '@core/records/markup';

/** Further clients are only counted. */
const MAX_NAMED = 5;

/** The question before removing a package or membership from the catalogue. Lists the clients who keep it. */
export function removalQuestion(kind: 'package' | 'membership', holders: readonly string[]): string {
  const question = `Are you sure you want to remove this ${kind}?`;
  const names = [...new Set(holders)];
  if (!names.length) return question;
  const others = names.splice(MAX_NAMED).length;
  if (others) names.push(`${others} more`);
  const list = new Intl.ListFormat('en-GB').format(names);
  const have = names.length > 1 ? 'have' : 'has';
  return markup`${question}<br/><b>${list}</b> still ${have} it and will keep it as it is.`;
}
