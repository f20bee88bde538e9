import { markup } from '@core/records/markup';
import { counted, firstOf } from '@core/records/texts';

/** Where an entry of a list is used, as counts or names. */
export interface Uses {
  readonly upcoming?: number;
  readonly past?: number;
  readonly payments?: number;
  readonly expenses?: number;
  readonly templates?: readonly string[];
  /** Products, packages and memberships that pass the entry on to their payments. */
  readonly services?: readonly string[];
}

/** Markup that says what will keep a deleted entry, and what will lose it. Empty if it isn't used. */
export function usesText(uses: Uses = {}): string {
  const { upcoming = 0, past = 0, payments = 0, expenses = 0, templates = [], services = [] } = uses;
  const kept = Object.entries({ booking: upcoming + past, payment: payments, expense: expenses })
    .filter(([, count]) => count)
    .map(([noun, count]) => `${counted(count, noun)} will keep it.`);
  const lost = Object.entries({ template: templates, service: services })
    .filter(([, names]) => names.length)
    .map(([noun, names]) => {
      const where = names.length > 1 ? `these ${noun}s` : `this ${noun}`;
      return markup`It will be removed from ${where}: ${firstOf(names).join(', ')}.`;
    });
  return [...kept, ...lost].map((line) => `<br/>${line}`).join('');
}
