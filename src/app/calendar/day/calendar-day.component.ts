import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { BusinessService } from '@core/people/business.service';
import { now } from '@core/records/clock';
import { PlainDirective } from '@core/pipes/plain.directive';
import { format, toDay } from '@core/records/days';
import type { EventRowLists } from '@app/events/event-row/event-row-lists';
import type { EventModel } from '@app/events/event.model';
import type { BlockFrameModel } from '../block-frame.model';
import { CalendarConstants } from '../calendar.constants';
import { timeslotText } from '../timeslot-text';
import { CalendarEventComponent } from './calendar-event.component';
import { dayTiles, getSlotsPost, placeNames, startMinute } from './day-tiles';

const { TIME_SCALE_HEIGHT } = CalendarConstants;
const MINUTE = 60_000;
/** In seconds. */
const HOUR = 3600;
/** Minutes visible above the first event. */
const TOP_MARGIN = 45;

/** A day with its events side by side, and the trainers' time slots in the background. */
@Component({
  selector: 'app-calendar-day',
  imports: [CalendarEventComponent, PlainDirective],
  templateUrl: './calendar-day.component.html',
  styleUrl: './calendar-day.component.css',
})
export class CalendarDayComponent {
  readonly #business = inject(BusinessService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** "yyyy-MM-dd" */
  readonly day = input.required<string>();
  /** Sorted by time. */
  readonly events = input.required<readonly EventModel[]>();
  readonly blockFrames = input<readonly BlockFrameModel[]>([]);
  readonly lists = input.required<EventRowLists>();
  readonly canAdd = input(false);
  /** Set if only one trainer is shown. Hours that they have blocked can't be booked. */
  readonly onlyTrainerId = input<string | null>(null);
  /** The free hour that was tapped, "yyyy-MM-dd HH:mm". A text, as the phone's time zone may skip this hour. */
  readonly add = output<string>();
  /** The blocked time slot that was tapped. */
  readonly open = output<BlockFrameModel>();

  protected readonly hours = Array.from({ length: 24 }, (_, hour) => ({
    hour,
    name: `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`,
  }));
  protected readonly tiles = computed(() => dayTiles(this.events()));
  /**
   * Tapping a blocked time slot opens it. With several trainers only its name does, so the rest can still be booked.
   */
  protected readonly timeslots = computed(() =>
    this.blockFrames().map((timeslot) => {
      const isOnly = timeslot.trainer_id === this.onlyTrainerId();
      const opens = timeslot.is_blocked && this.#business.isAllowTrainerEdit(timeslot.trainer_id);
      return { timeslot, ...getSlotsPost(timeslot), opener: opens && (isOnly ? 'whole' : 'name') };
    }),
  );
  /** Names are placed so that they don't cover events or each other. */
  protected readonly names = computed(() => {
    const named = this.timeslots().filter(
      ({ timeslot, opener }) => timeslot.block_description || opener === 'name',
    );
    const places = placeNames(named, this.tiles());
    return named.map(({ timeslot, opener }, index) => {
      const place = places[index] as (typeof places)[number];
      const name = place.isBelow ? timeslotText(timeslot) : timeslot.block_description || 'Unavailable';
      return { timeslot, opener, ...place, name };
    });
  });
  protected readonly timeslotText = timeslotText;
  /** Whether the hour can be booked. */
  protected readonly isFree = (hour: number) =>
    !this.timeslots().some(
      ({ timeslot, opener }) =>
        opener === 'whole' &&
        timeslot.seconds_from <= hour * HOUR &&
        (hour + 1) * HOUR <= timeslot.seconds_to,
    );

  readonly #now = signal(now());
  protected readonly nowTop = computed(() => {
    const time = this.#now();
    return toDay(time) === this.day()
      ? (startMinute({ date: format('yyyy-MM-dd HH:mm', time) }) * TIME_SCALE_HEIGHT) / 60
      : null;
  });

  constructor() {
    const clock = setInterval(() => this.#now.set(now()), MINUTE);
    inject(DestroyRef).onDestroy(() => clearInterval(clock));
    afterRenderEffect(() => {
      this.day();
      const [first] = untracked(this.events);
      if (first) void this.#scrollTo(startMinute(first) - TOP_MARGIN);
    });
  }

  protected tap(hour: number): void {
    this.add.emit(`${this.day()} ${String(hour).padStart(2, '0')}:00`);
  }

  async #scrollTo(minute: number): Promise<void> {
    const content = this.#element.closest('ion-content');
    (await content?.getScrollElement())?.scrollTo(0, (minute * TIME_SCALE_HEIGHT) / 60);
  }
}
