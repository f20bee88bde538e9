export class CalendarConstants {
  static readonly GET_EVENTS_REQUEST = 'calendar_events';
  static readonly GET_BLOCKED_FRAMES_REQUEST = 'calendar_blocked_frames';
  static readonly GET_ROSTER_SLOTS_REQUEST = 'calendar_roster_slots';
  static readonly SET_CALENDAR_TIMESLOT_REQUEST = 'calendar_timeslot';

  /** Height of an hour in the day view. The sizes here are in pixels. */
  static readonly TIME_SCALE_HEIGHT = 40;
  static readonly MIN_EVENT_HEIGHT = 20;
  static readonly MIN_LEFT_DAYVIEW_OVERLAY = 60;
  static readonly LAST_HOUR = 24;
}
