import { SettingsConstants } from '@core/constants/settings.constants';
import { readRecord } from '@core/records/read-record';

/** Settings of the business that several areas use. Flags that weren't requested are false. */
export class SettingsModel extends SettingsConstants {
  declare readonly hide_watch_exercise_video: boolean;
  declare readonly calendar_hide_prices: boolean;
  declare readonly start_calendar_week_on_sunday: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['hide_watch_exercise_video', 'calendar_hide_prices', 'start_calendar_week_on_sunday'],
    });
  }
}
