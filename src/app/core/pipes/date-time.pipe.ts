/*
 * Turns a date into text by choosing a pattern from the preset, with a row of underscores when
 * `format` returns nothing. Presets that go through `write` read the value with `parsePattern`.
 * The event and default presets first pass it through `toDay` and ignore `parsePattern`.
 */
import { Injectable, Pipe, type PipeTransform, inject } from '@angular/core';
import { DateFormats } from '@core/constants/date-formats';
import { type DateValue, format, toDay } from '@core/records/days';
import { StateService } from '@core/state/state.service';

const NO_DATE = '____, __ ____ ____';
const TIME = 'h:mm aa';
const LONG_DAY = 'dd MMMM, EEEE';

/** Formats a date: by default as the business does, or in one of the `DateFormats`. */
@Pipe({ name: 'dateTime' })
@Injectable({ providedIn: 'root' })
export class DateTimePipe implements PipeTransform {
  readonly #state = inject(StateService);

  transform(
    value: DateValue,
    preset: string = DateFormats.TRAINER_FORMAT,
    parsePattern?: string,
    extra?: string,
  ): string {
    const write = (pattern: string) => format(pattern, value, parsePattern);
    switch (preset) {
      case DateFormats.FULL_DATE_PIPE:
        return write(LONG_DAY) || NO_DATE;
      case DateFormats.HOUR_MIN_12H:
        return write(TIME) || NO_DATE;
      case DateFormats.SHORT_DAY_MONTH:
        return write('dd MMM') || NO_DATE;
      case DateFormats.START_TIME_DETAILS:
        // Without `extra`, `filter` drops the gap: '9:05 AM | 05 March, Tuesday'. An unreadable
        // time gives the placeholder, not a lone `extra`.
        return write(TIME) ? [write(TIME), extra, write(LONG_DAY)].filter(Boolean).join(' | ') : NO_DATE;
      case DateFormats.EVENT_DATE:
        return format('EEEE, dd MMMM yyyy', toDay(value)) || NO_DATE;
      default:
        return format(this.#state.globalState.dateFormat(), toDay(value)) || NO_DATE;
    }
  }
}
