import { kind } from '../core/kind.ts';
import { requiredName } from '../core/list.ts';
import { flag, text } from '../core/values.ts';

/** Removed entries can't be selected any more, but stay on events and payments that use them. */
const kept = () => ({ is_removed: 0 as 0 | 1 });

export const eventCategories = kind(
  'event_category',
  { name: requiredName, is_class: flag, color: text, color_text: text },
  kept,
);
export const eventLocations = kind('event_location', { name: requiredName }, kept);
export const paymentCategories = kind('payment_category', { name: requiredName }, kept);
