import { markup } from '@core/records/markup';
import { enumerated } from '@core/records/texts';

/** Further names are only counted. */
const MAX_NAMED = 5;

/**
 * The question before removing a package or membership from the catalogue. Lists the clients who keep it, and the
 * classes that require it.
 */
export function removalQuestion(
  kind: 'package' | 'membership',
  holders: readonly string[],
  classes: readonly string[],
): string {
  const have = new Set(holders).size > 1 ? 'have' : 'has';
  return [
    `Are you sure you want to remove this ${kind}?`,
    holders.length && markup`<b>${namesOf(holders)}</b> still ${have} it and will keep it as it is.`,
    classes.length &&
      markup`Classes that require it: <b>${namesOf(classes)}</b>. Choose another ${kind} there, or new clients can't book.`,
  ]
    .filter(Boolean)
    .join('<br/>');
}

function namesOf(all: readonly string[]): string {
  const names = [...new Set(all)];
  const others = names.splice(MAX_NAMED).length;
  if (others) names.push(`${others} more`);
  return enumerated(names);
}
