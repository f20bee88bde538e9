import { markup } from '@core/records/markup';
import { counted } from '@core/records/texts';
import type { EventUses } from '@app/events/event-location.model';

/** What becomes of the bookings and templates that have what is to be removed, as markup; "" when there are none. */
export function usesText({ coming, past, templates = [] }: EventUses = { coming: 0, past: 0 }): string {
  const uses = [coming && counted(coming, 'coming booking'), past && counted(past, 'past booking')];
  const text = uses.filter(Boolean).join(' and ');
  const isOne = coming + past === 1;
  const kept = isOne ? 'has it. It keeps' : 'have it. They keep';
  return [
    ...(text ? [`${text} ${kept} it, but it can't be chosen any more.`] : []),
    ...(templates.length ? [markup`These templates will be without it: ${templates.join(', ')}.`] : []),
  ]
    .map((line) => `<br/>${line}`)
    .join('');
}
