import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import type { ServerRecord } from '@core/data/reply';
import { CalendarConstants as Calendar } from './calendar.constants';

/** Only what is chosen among these kinds. One that is left out doesn't narrow anything. */
export interface EventFilter {
  readonly cats?: readonly string[];
  readonly locs?: readonly string[];
  readonly clients?: readonly string[];
}

/** What the business's calendar shows: the events, and when trainers are there. */
@Injectable({ providedIn: 'root' })
export class CalendarService extends BaseDataService {
  /** From the first day to the one before `calendar_to`. No trainers stand for all. */
  readonly getEvents = (
    calendar_from: string,
    calendar_to: string,
    trainer_ids: readonly string[] = [],
    filter: EventFilter = {},
  ) => this.hapiGet(Calendar.GET_EVENTS_REQUEST, { calendar_from, calendar_to, trainer_ids, ...filter });

  /** The month by its first day. */
  readonly getBlockedFrames = (load_month: string, filter_trainers_ids: readonly string[] = []) =>
    this.hapiGet(Calendar.GET_BLOCKED_FRAMES_REQUEST, { load_month, filter_trainers_ids });

  /** A trainer's hours in the roster. */
  readonly getRosterSlots = (roster_trainer_id: string) =>
    this.hapiGet(Calendar.GET_ROSTER_SLOTS_REQUEST, { roster_trainer_id });

  /** Reads, saves or removes a time window, as its `mode` says. */
  readonly setTimeSlot = (request: ServerRecord) =>
    this.hapiSet(Calendar.SET_CALENDAR_TIMESLOT_REQUEST, request);

  /** Whether a choice narrows nothing: none is chosen, or every one. */
  readonly isFullFilter = (ids: readonly string[] | null | undefined, all: readonly unknown[]): boolean =>
    !ids?.length || ids.length === all.length;
}
