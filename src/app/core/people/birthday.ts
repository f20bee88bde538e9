import { now } from '@core/records/clock';
import { format, isLeapYear } from '@core/records/days';
import type { ClientModel } from './client.model';

type Parts = Pick<ClientModel, 'birthday_day' | 'birthday_month' | 'birthday_year'>;

/**
 * Returns the birthday as a day. If the year of birth is missing, it uses this year, or the latest leap year
 * for 29 February.
 */
export function birthdayOf({ birthday_year, birthday_month, birthday_day }: Parts): string {
  if (!birthday_month || !birthday_day) return '';
  let year = Number(birthday_year) || new Date(now()).getFullYear();
  const isLeapDay = Number(birthday_month) === 2 && Number(birthday_day) === 29;
  while (isLeapDay && !isLeapYear(year)) year--;
  return [year, ...[birthday_month, birthday_day].map((part) => String(part).padStart(2, '0'))].join('-');
}

/** The birthday as text, without the year if it is missing. */
export const birthdayText = (client: Parts): string =>
  Number(client.birthday_year) ? birthdayOf(client) : format('dd MMMM', birthdayOf(client));

/** Returns the fields to save for the selected day. If it hasn't changed, the original values are kept. */
export function birthdayToSave(client: Parts, chosen: string, first: string): Parts {
  const { birthday_day, birthday_month, birthday_year } = client;
  if (chosen === first)
    return { birthday_day, birthday_month, birthday_year: Number(birthday_year) ? birthday_year : null };
  const [year = '', month = '', day = ''] = chosen.split('-');
  return { birthday_day: day, birthday_month: month, birthday_year: year || null };
}
