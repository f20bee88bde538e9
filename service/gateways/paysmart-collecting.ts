import { format } from 'date-fns';
import { FEE_FREQUENCIES, faultsIn } from '../../src/app/client-payments/paysmart/suspension.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { plainMarkup } from '../../src/app/core/records/markup.ts';
import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { payerAsked, waysOf, waysToPay } from './ways-to-pay.ts';
import type { WayToPay } from './ways-to-pay.ts';

interface Suspension {
  readonly from: string;
  /** Without a last day it lasts until somebody resumes the payment. */
  readonly to: string | null;
  readonly fee: number;
  readonly frequency: string;
}

/** None any more when its last day is over. */
export function suspensionOf(context: Context, { extra }: Stored<WayToPay>): Suspension | null {
  const suspension = extra['suspension'] as Suspension | undefined;
  return suspension && (suspension.to ?? '9') >= dayOf(context.now) ? suspension : null;
}

const dayIn = (value: unknown) => (isDay(value) ? value : '');
const dayText = (value: unknown) => (isDay(value) ? format(dateOf(value), 'dd MMM yyyy') : '');

/** What is collected, as the provider words it. */
export function linesOf(context: Context, way: Stored<WayToPay>) {
  const payment = fieldsOf(way.extra['recpayment']);
  const count = flag(payment['unlimited_payment']) ? 0 : numberOf(payment['payment_term_count']);
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === payment['payment_term_period']);
  const suspension = suspensionOf(context, way);
  const frequency = FEE_FREQUENCIES.find(({ key }) => key === suspension?.frequency);
  return [
    ['Payment', plainMarkup(payment['payment_name'])],
    [
      'Amount',
      `${context.price(numberOf(payment['payment_amount']))} per ${period?.periodTitle ?? 'period'}`,
    ],
    ['Start date', dayText(payment['payment_start_date'])],
    ['Term', count ? `${count} ${period?.durationTitle ?? 'periods'}` : 'Until cancelled'],
    ['Suspended from', dayText(suspension?.from)],
    ['Suspended until', dayText(suspension?.to)],
    ['Suspension fee', suspension?.fee ? [context.price(suspension.fee), frequency?.title].join(', ') : ''],
  ]
    .filter(([, value]) => value)
    .map(([name, value]) => ({ name, value }));
}

const wayAsked = (request: Fields, context: Context) =>
  waysOf(context, payerAsked(context, request).id, Gateway.PAYSMART)[0];

export const suspend: Handler = (request, context) => {
  const way = wayAsked(request, context);
  if (!way) throw refuse('There is no recurring payment.');
  const asked = {
    is_unlimited_suspension: Boolean(flag(request['is_unlimited_suspension'])),
    suspension_start_date: dayIn(request['suspension_start_date']),
    suspension_end_date: dayIn(request['suspension_end_date']),
  };
  const fault = Object.values(faultsIn(asked, dayOf(context.now))).find(Boolean);
  if (fault) throw refuse(fault);
  const suspension: Suspension = {
    from: asked.suspension_start_date,
    to: asked.is_unlimited_suspension ? null : asked.suspension_end_date,
    fee: flag(request['show_suspension_fee']) ? numberOf(request['suspension_fee']) : 0,
    frequency: text(request['suspension_fee_frequency']),
  };
  waysToPay(context).change(way.id, { extra: { ...way.extra, suspension } });
};

/** Somebody else may have done it already. */
export const resume: Handler = (request, context) => {
  const way = wayAsked(request, context);
  if (way) waysToPay(context).change(way.id, { extra: { ...way.extra, suspension: undefined } });
};
