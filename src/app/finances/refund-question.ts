import type { WriteQuestion } from '@core/data/write.service';
import { markup } from '@core/records/markup';
import { firstOf } from '@core/records/texts';

/** What the service answers if a refund has further consequences. Nothing is refunded yet. */
export interface AfterRefund {
  /** What the payment was for. */
  readonly sold?: string;
  readonly sold_id?: string;
  /** It has taken place. */
  readonly is_over?: 1;
  /** What was booked with it, each with the price that it then costs, unless it stays paid. */
  readonly booked?: readonly string[];
  readonly stays_paid?: 1;
  /** What the client will owe, where nobody knows what was paid for. */
  readonly owed?: string;
}

/** So many are named. */
const NAMED = 6;

/** Asks what becomes of the item that the payment was for, or whether the client is to owe the money. */
export function refundQuestion(
  { sold, sold_id = '', is_over, booked = [], stays_paid, owed }: AfterRefund,
  name = '',
): WriteQuestion | null {
  const header = 'Refund payment';
  const kept = { end_sold: 0, sold_id };
  if (owed)
    return {
      header,
      message: markup`${name} will then owe <b>${owed}</b>.`,
      yes: 'Refund',
      no: 'Cancel',
      yesFields: kept,
    };
  if (!sold) return null;
  const answers = { header, no: 'Refund only', yesFields: { end_sold: 1, sold_id }, noFields: kept };
  if (is_over) {
    const message = markup`This was for <b>${sold}</b>, which will be owed again unless you charge nothing.`;
    return { ...answers, message, yes: 'Refund, charge nothing' };
  }
  const paid = markup`This was for <b>${sold}</b>, which will be owed again unless you end it.`;
  const lines = firstOf(booked, NAMED).map((line) => markup`${line}`);
  const title = stays_paid ? 'Bookings that stay paid:' : 'Bookings to pay for once it ends:';
  const rest = lines.length ? ['', title, ...lines] : [];
  return { ...answers, message: [paid, ...rest].join('<br/>'), yes: 'Refund and end it' };
}
