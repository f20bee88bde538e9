import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import type { ServerRecord } from '@core/data/reply';
import { CalendarConstants as Calendar } from './calendar.constants';

/** Only events with one of these ids. An omitted list doesn't filter. */
export interface EventFilter {
  readonly cats?: readonly string[];
  readonly locs?: readonly string[];
  readonly clients?: readonly string[];
}

/** Requests for the business's calendar: its events and the trainers' availability. */
@Injectable({ providedIn: 'root' })
export class CalendarService extends BaseDataService {
  /** `calendar_to` is exclusive. An empty `trainer_ids` means all trainers. */
  readonly getEvents = (
    calendar_from: string,
    calendar_to: string,
    trainer_ids: readonly string[] = [],
    filter: EventFilter = {},
  ) => this.hapiGet(Calendar.GET_EVENTS_REQUEST, { calendar_from, calendar_to, trainer_ids, ...filter });

  /** `load_month` is the first day of the month. */
  readonly getBlockedFrames = (load_month: string, filter_trainers_ids: readonly string[] = []) =>
    this.hapiGet(Calendar.GET_BLOCKED_FRAMES_REQUEST, { load_month, filter_trainers_ids });

  /** Loads a trainer's working hours. */
  readonly getRosterSlots = (roster_trainer_id: string) =>
    this.hapiGet(Calendar.GET_ROSTER_SLOTS_REQUEST, { roster_trainer_id });

  /** Loads, saves or deletes a time slot, depending on `mode`. */
  readonly setTimeSlot = (request: ServerRecord) =>
    this.hapiSet(Calendar.SET_CALENDAR_TIMESLOT_REQUEST, request);

  /** Whether a selection doesn't filter anything: either none or all are selected. */
  readonly isFullFilter = (ids: readonly string[] | null | undefined, all: readonly unknown[]): boolean =>
    !ids?.length || ids.length === all.length;

  /**
   * Returns the ids to filter by, without deleted items, which users can't see or deselect. If all are selected, returns
   * an empty list (no filter), as a full one would hide events with deleted or new items.
   */
  toFilter(ids: readonly string[], all: readonly { readonly id: string }[]): readonly string[] {
    const known = new Set(all.map(({ id }) => id));
    const present = ids.filter((id) => known.has(id));
    return this.isFullFilter(present, all) ? [] : present;
  }
}
