import type { WriteQuestion } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** The service's reply if a refund has further consequences. Nothing has been refunded yet. */
export interface AfterRefund {
  /** The name of the item or event that was paid for. */
  readonly sold?: string;
  readonly sold_id?: string;
  /** The event is over, or the package or membership has ended. */
  readonly is_over?: 1;
  /** For a package or membership: the bookings that it would have paid for. */
  readonly booked?: readonly string[];
  /** The amount that the client will owe if what was sold is kept, or if that isn't known. Missing if it is nothing. */
  readonly owed?: string;
}

/** At most this many bookings are listed. */
const MOST_LISTED = 6;

/** Asks whether to end the item that was paid for, or whether the client keeps it and owes its price. */
export function refundQuestion(
  { sold, sold_id = '', is_over, booked, owed }: AfterRefund,
  name?: string,
): WriteQuestion | null {
  const client = name || 'the client';
  const header = 'Refund payment';
  const kept = { end_sold: 0, sold_id };
  if (!sold && !owed) return null;
  if (!sold)
    return {
      header,
      message: markup`${name || 'The client'} will then owe <b>${owed}</b> in total.`,
      yes: 'Refund',
      no: 'Cancel',
      yesFields: kept,
    };
  const answers = { header, yesFields: { end_sold: 1, sold_id }, noFields: kept };
  const debt = owed ?? 'nothing';
  // The client may also owe money for something else.
  const total = owed ? ' in total' : '';
  if (is_over) {
    const message = markup`This payment was for <b>${sold}</b>. If you keep the charge, ${client} will owe <b>${debt}</b>${total}.`;
    return { ...answers, message, no: 'Keep charge', yes: 'Remove charge' };
  }
  const paid = markup`This payment was for <b>${sold}</b>. If ${client} keeps it, they will owe <b>${debt}</b>${total}.`;
  if (!booked) return { ...answers, message: paid, no: 'Keep it', yes: 'Take it back' };
  const lines = firstOf(booked, MOST_LISTED).map((line) => markup`${line}`);
  const title = 'If you end it, these bookings stay, at the normal price:';
  const rest = lines.length ? ['', title, ...lines] : [];
  return { ...answers, message: [paid, ...rest].join('<br/>'), no: 'Keep it', yes: 'End it' };
}
