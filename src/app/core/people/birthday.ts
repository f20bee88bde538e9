import { now } from '@core/records/clock';
import { format, isLeapYear } from '@core/records/days';
import type { ClientModel } from './client.model';

type Parts = Pick<ClientModel, 'birthday_day' | 'birthday_month' | 'birthday_year'>;

/** Without a year of birth the day stands in this year, or in the last one that has it. */
export function birthdayOf({ birthday_year, birthday_month, birthday_day }: Parts): string {
  if (!birthday_month || !birthday_day) return '';
  let year = Number(birthday_year) || new Date(now()).getFullYear();
  const isLeapDay = Number(birthday_month) === 2 && Number(birthday_day) === 29;
  while (isLeapDay && !isLeapYear(year)) year--;
  return [year, ...[birthday_month, birthday_day].map((part) => String(part).padStart(2, '0'))].join('-');
}

/** The birthday where it is only read; without a year it has none there. */
export const birthdayText = (client: Parts): string =>
  Number(client.birthday_year) ? birthdayOf(client) : format('dd MMMM', birthdayOf(client));

/** What to store of the chosen day. While it is the one that the form began with, the stored parts stand. */
export function birthdayToSave(client: Parts, chosen: string, first: string): Parts {
  const { birthday_day, birthday_month, birthday_year } = client;
  if (chosen === first)
    return { birthday_day, birthday_month, birthday_year: Number(birthday_year) ? birthday_year : null };
  const [year = '', month = '', day = ''] = chosen.split('-');
  return { birthday_day: day, birthday_month: month, birthday_year: year || null };
}
