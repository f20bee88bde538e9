import { now } from '@core/records/clock';
import { format } from '@core/records/days';
import { isEmpty } from '@core/records/texts';

/** A card as entered. Never store or log it. */
export interface CardDetails {
  readonly name: string;
  readonly number: string;
  /** "01" to "12" */
  readonly expiryMonth: string;
  readonly expiryYear: string;
}

export const EXPIRED_MESSAGE = 'Your credit card is expired';
const YEARS_AHEAD = 10;

export const newCard = (): CardDetails => ({
  name: '',
  number: '',
  expiryMonth: format('MM', now()),
  expiryYear: format('yyyy', now()),
});

export const MONTHS = Array.from({ length: 12 }, (_, month) => {
  const value = String(month + 1).padStart(2, '0');
  return { value, title: `${value} - ${format('MMMM', new Date(2000, month))}` };
});

/** This year and the following ones. */
export const expiryYears = (): readonly string[] =>
  Array.from({ length: YEARS_AHEAD }, (_, offset) => String(Number(format('yyyy', now())) + offset));

/** Cards are valid until the end of the month. */
export const isExpired = ({ expiryMonth, expiryYear }: CardDetails): boolean =>
  `${expiryYear}-${expiryMonth}` < format('yyyy-MM', now());

export const missingInCard = ({ name, number }: CardDetails) => ({
  name: isEmpty(name),
  number: isEmpty(number),
});

/** The fields of the providers' requests. */
export const toSaveCard = ({ name, number, expiryMonth, expiryYear }: CardDetails) => ({
  name,
  ccnumber: number,
  exp_month: Number(expiryMonth),
  exp_year: Number(expiryYear),
});
