/*
 * Shows one day's events under its date, and leads from there to editing a time slot of that day.
 * While the events are undefined, the template draws three skeleton rows; an empty array counts as
 * loaded and gives the empty state. The edit button depends on both the input flag and `editable`,
 * so it appears only if at least one slot can be edited. A tap then picks a slot, directly or
 * through a modal, and opens the event page with it.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { DateFormats } from '@core/constants/date-formats';
import { Guard } from '@core/feedback/guard';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { EventSkeletonItemComponent } from '@core/ui/event-skeleton/event-skeleton-item.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import type { EventRowLists } from '@app/events/event-row/event-row-lists';
import type { EventModel } from '@app/events/event.model';
import type { BlockFrameModel } from '../block-frame.model';
import { CalendarMultiTimeslotModalComponent } from './calendar-multi-timeslot-modal.component';
import { EventRowsComponent } from './event-rows.component';

// Registers the icon under the name that the template's `ion-icon` refers to.
addIcons({ createOutline });

/** The events of the day selected in the month, with a button to edit its time slots. */
@Component({
  selector: 'app-calendar-month-events-component',
  imports: [DateTimePipe, EmptyStateComponent, EventRowsComponent, EventSkeletonItemComponent, IonIcon],
  template: `
    <div class="head">
      <h2>{{ day() | dateTime: fullDate }}</h2>
      @if (isShowEditTimeslot() && editable().length) {
        <button type="button" aria-label="Edit time slots" (click)="onEditTimeSlot()">
          <ion-icon name="create-outline" />
        </button>
      }
    </div>
    @if (events(); as shown) {
      @if (shown.length) {
        <app-event-rows [events]="shown" [lists]="lists()" [isClasses]="isClasses()" />
      } @else {
        <div class="none">
          <app-empty-state [text]="isClasses() ? 'No available classes' : 'No bookings'" />
        </div>
      }
    } @else {
      @for (_ of [1, 2, 3]; track $index) {
        <app-event-skeleton-item-component />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: 88px;
    }

    .head {
      display: flex;
      align-items: center;
      min-height: 44px;
      margin: 8px 0 0 16px;
    }

    h2 {
      font: 900 18px/24px var(--ion-font-family);
    }

    button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      color: var(--brand-ink);
      font-size: 22px;
    }

    .none {
      height: 280px;
    }
  `,
})
export class CalendarMonthEventsComponent {
  readonly #business = inject(BusinessService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #tap = new Guard();

  /** "yyyy-MM-dd" */
  readonly day = input.required<string>();
  /** Undefined until loaded. */
  readonly events = input.required<readonly EventModel[] | undefined>();
  /**
   * May include slots that the user can't edit. Use `editable` for anything that leads to editing.
   */
  readonly blockFrames = input<readonly BlockFrameModel[]>([]);
  readonly lists = input.required<EventRowLists>();
  /** For clients: shows bookable classes instead of the business's events. */
  readonly isClasses = input(false);
  /**
   * Necessary but not sufficient for the button, which also needs an editable slot.
   */
  readonly isShowEditTimeslot = input(false);
  protected readonly fullDate = DateFormats.FULL_DATE_PIPE;
  /** Staff may see calendars that they aren't allowed to edit. */
  protected readonly editable = computed(() =>
    this.blockFrames().filter(({ trainer_id }) => this.#business.isAllowTrainerEdit(trainer_id)),
  );

  /**
   * Returns what the guard returns. The whole choice runs inside `run`, including the wait for the
   * modal and the navigation.
   */
  protected readonly onEditTimeSlot = (): unknown => this.#tap.run(() => this.#chooseTimeSlot());

  async #chooseTimeSlot(): Promise<void> {
    // Read once, so that the test for a single slot and the list in the modal agree even if the
    // input changes while the modal is open.
    const blockFrames = this.editable();
    const inputs = { blockFrames, trainers: this.lists().trainers.rows() };
    // One editable slot needs no question. With three slots of which one is editable, that one is
    // opened at once; with two editable ones, the modal asks and its result carries the slot.
    const timeslot =
      blockFrames.length === 1
        ? blockFrames[0]
        : (await this.#modal.openModal(CalendarMultiTimeslotModalComponent, inputs))?.timeslot;
    // Closing the modal without a choice gives no slot, and the user stays on this page.
    if (!timeslot) return;
    // Must be set before navigating, as the slot isn't part of the URL and the next page could
    // otherwise look for it too early.
    this.#navParams.state = { timeslot };
    await this.#nav.navigateForward('/event');
  }
}
