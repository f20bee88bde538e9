import { markup } from '@core/records/markup';
import { counted, firstOf } from '@core/records/texts';

/** How much has an entry of a list, and what by their names. */
export interface Uses {
  readonly coming?: number;
  readonly past?: number;
  readonly payments?: number;
  readonly expenses?: number;
  readonly templates?: readonly string[];
  /** What is sold, whose payments get it. */
  readonly services?: readonly string[];
}

/** What becomes of all that has what is to be removed, as markup; "" when nothing has it. */
export function usesText(uses: Uses = {}): string {
  const { coming = 0, past = 0, payments = 0, expenses = 0, templates = [], services = [] } = uses;
  const kept = Object.entries({ booking: coming + past, payment: payments, expense: expenses })
    .filter(([, count]) => count)
    .map(([noun, count]) => `Its ${counted(count, noun)} ${count === 1 ? 'keeps' : 'keep'} it.`);
  const lost = Object.entries({ templates, services })
    .filter(([, names]) => names.length)
    .map(([nouns, names]) => markup`These ${nouns} lose it: ${firstOf(names).join(', ')}.`);
  return [...kept, ...lost].map((line) => `<br/>${line}`).join('');
}
