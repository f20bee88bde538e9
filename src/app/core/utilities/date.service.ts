/*
 * Offers date and time functions by injection. The fields hold the imported functions themselves,
 * so the service adds no state and no conversion, and a change to one of those functions reaches
 * every caller of its field.
 */
import { Injectable } from '@angular/core';
import { isExpriedTime, now } from '@core/records/clock';
import * as days from '@core/records/days';

@Injectable({ providedIn: 'root' })
export class DateService {
  readonly parse = days.parse;
  readonly format = days.format;
  readonly addMonths = days.addMonths;
  readonly now = now;
  readonly isFuture = days.isFuture;
  readonly isPast = days.isPast;
  readonly isExpriedTime = isExpriedTime;
  readonly isAfter = days.isAfter;
  readonly isBefore = days.isBefore;
  readonly isWithinRange = days.isWithinRange;
  readonly isSameWeek = days.isSameWeek;
  readonly getAge = days.getAge;
  readonly isCorrectTimeRange = days.isCorrectTimeRange;
  readonly isCorrectDateRange = days.isCorrectDateRange;
}
