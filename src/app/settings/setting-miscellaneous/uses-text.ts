import { counted } from '@core/records/texts';
import type { EventUses } from '@app/events/event-location.model';

/** What becomes of the bookings that have what is to be removed; "" when there are none. */
export function usesText({ coming, past }: EventUses = { coming: 0, past: 0 }): string {
  if (!coming && !past) return '';
  const uses = [coming && counted(coming, 'coming booking'), past && counted(past, 'past booking')];
  const text = uses.filter(Boolean).join(' and ');
  const isOne = coming + past === 1;
  return `<br/>${text} ${isOne ? 'has it. It keeps' : 'have it. They keep'} it, but it can't be chosen any more.`;
}
