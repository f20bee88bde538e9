import { type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { rowsOf } from '@core/data/read-reply';
import { toDateTime } from '@core/records/days';
import { EventItemModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';
import {
  type DaySlot,
  type OwnSession,
  type SessionBookingModel,
  type TimeSlot,
  daySlots,
} from './session-booking';

/**
 * The available times of the chosen trainer and day, reloaded whenever one of them changes. Create this in a
 * field.
 */
export class SessionTimes {
  readonly #events = inject(EventService);

  readonly list = new Choices('times', () => this.#read());
  /** Sessions just paid for with PayPal, which the service may not know yet. */
  readonly justBooked = signal<readonly OwnSession[]>([]);
  /** Counts the requests to reload the times of the same trainer and day. */
  readonly #reloads = signal(0);

  constructor(private readonly session: Signal<SessionBookingModel>) {
    const timesKey = computed(() => {
      const { date, trainer_id } = session();
      return trainer_id && this.#reloads() ? [this.#reloads(), date, trainer_id].join() : '';
    });
    effect(() => {
      if (timesKey()) untracked(() => void this.list.renew());
    });
  }

  /** Nothing is loaded before the first call. */
  reload(): void {
    this.#reloads.update((count) => count + 1);
  }

  async #read(): Promise<readonly DaySlot[]> {
    const { date, trainer_id } = this.session();
    const [own, offered] = await Promise.all([
      lastValueFrom(this.#events.getClientBookingEvent({ from: date, to: date, trainer_ids: [trainer_id] })),
      lastValueFrom(this.#events.getTimeSlotsBooking(date, trainer_id)),
    ]);
    const booked = rowsOf(own)
      .map((event) => new EventItemModel(event))
      .filter((event) => !event.is_class && event.date >= toDateTime())
      .map((event) => ({ name: event.session_template_name ?? '', date: event.date, trainer_id }));
    return daySlots(
      rowsOf<TimeSlot>(offered),
      [...booked, ...this.justBooked()].filter(
        (session) => session.trainer_id === trainer_id && session.date.startsWith(date),
      ),
    );
  }
}
