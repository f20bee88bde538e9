import { markup } from '@core/records/markup';
import { counted } from '@core/records/texts';

/** So many are named; a favourite package has hundreds. */
const NAMED = 5;

/** The question before a package or membership leaves the catalogue, with those who have it: for them nothing changes. */
export function removalQuestion(kind: 'package' | 'membership', holders: readonly string[]): string {
  const question = `Are you sure you want to remove this ${kind}?`;
  const names = [...new Set(holders)];
  if (!names.length) return question;
  const [shown, more] = [names.slice(0, NAMED), names.length - NAMED];
  const others = more > 0 ? ` and ${counted(more, 'other client')}` : '';
  const have = names.length > 1 ? 'have' : 'has';
  const keep = names.length > 1 ? 'They keep' : 'This client keeps';
  return markup`${question}<br/><b>${shown.join(', ')}</b>${others} still ${have} it. ${keep} it as it is.`;
}
