/*
 * Draws the summary of one event for a client: trainer, title, time, facts, status and a way to
 * its notes. The event and its row display come in as inputs, and the computed values derive the
 * texts from them with the help of the client's settings. The component changes neither input, and
 * its one action opens the notes in a modal.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  checkmarkCircle,
  chevronForward,
  documentTextOutline,
  informationCircleOutline,
} from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { EventDisplay } from '@app/events/event-row/event-display';
import type { EventModel } from '@app/events/event.model';
import { eventFacts, timeSpan } from './event-facts';
import { EventNoteInfoComponent } from './event-note-info.component';

// The icons have to be registered under these names before the template can refer to them, for
// example as checkmark-circle.
addIcons({ checkmarkCircle, chevronForward, documentTextOutline, informationCircleOutline });

/** A session or class as shown to clients. */
@Component({
  selector: 'app-event-info-box-component',
  imports: [AvatarRandomComponent, HelpTipDirective, IonIcon, PlainDirective],
  // Makes the page scrollable by keyboard, as it often has nothing to tap.
  host: { tabindex: '0' },
  template: `
    @let shown = eventDisplay();
    <div class="head">
      <app-avatar-random-component
        [src]="shown.photo"
        [first]="shown.first"
        [last]="shown.last"
        [isClient]="false"
        [size]="40"
      />
      <div class="texts">
        <h2>
          <span [plain]="shown.title"></span>
          @if (explanation(); as text) {
            <ion-icon name="information-circle-outline" aria-label="Description" [helpTip]="text" />
          }
        </h2>
        <p class="when parts">
          @for (part of span(); track $index) {
            <span>{{ part }}</span>
          }
        </p>
        <p class="note">Trainer: <span [plain]="shown.first + ' ' + shown.last"></span></p>
      </div>
    </div>
    @for (group of facts(); track $index) {
      <dl>
        @for (fact of group; track fact[0]) {
          <div>
            <dt>{{ fact[0] }}</dt>
            <dd [plain]="fact[1]"></dd>
          </div>
        }
      </dl>
    }
    @if (event().cancelled) {
      <p class="canceled">Canceled</p>
    } @else if (shown.isBooked) {
      <p class="done"><ion-icon name="checkmark-circle" />Booked in</p>
    }
    @if (event().workout_plan || event().notes) {
      <button type="button" class="row menu" (click)="onViewNote()">
        <span class="tile"><ion-icon name="document-text-outline" /></span>
        <span class="row-body"><span class="row-title">Notes</span></span>
        <ion-icon class="row-icon" name="chevron-forward" />
      </button>
    }
  `,
  styleUrl: './event-facts.css',
  styles: `
    :host {
      display: block;
      padding: 20px 0 4px;
    }

    .head {
      display: flex;
      gap: 12px;
      margin: 0 var(--side) 16px;
    }

    .texts {
      min-width: 0;
    }

    h2 {
      font: 900 18px/24px var(--ion-font-family);
      overflow-wrap: anywhere;
    }

    h2 ion-icon {
      padding: 13px;
      margin: -13px -13px -13px -9px;
      color: var(--icon);
      font-size: 18px;
      vertical-align: -3px;
    }

    p {
      margin-block: 0;
    }

    .when {
      font: 700 16px/22px var(--ion-font-family);
    }

    .canceled,
    .done {
      margin: 4px var(--side) 8px;
      font: 700 16px/24px var(--ion-font-family);
    }
  `,
})
export class EventInfoBoxComponent {
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);

  /**
   * Gives the times, the notes and the canceled state, while title, trainer, photo and booked
   * state come from the row display. A canceled event shows "Canceled" even if it is also booked.
   */
  readonly event = input.required<EventModel>();
  /** From the event's row. */
  readonly eventDisplay = input.required<EventDisplay>();

  /**
   * Splits the line so that each part gets its own element. "9:00 AM - 10:00 AM | 12 March,
   * Thursday" gives two parts, and an event that ends after midnight gives three, with the first
   * day and the end time together in the middle one.
   */
  protected readonly span = computed(() => timeSpan(this.event()).split(' | '));
  protected readonly explanation = computed(() => {
    const { is_class, big_description } = this.event();
    // Just classes that aren't booked yet offer the description as a help tip. An empty value
    // leaves out the icon altogether.
    return is_class && !this.eventDisplay().isBooked ? big_description : '';
  });
  /**
   * The template draws one list for each group that eventFacts returns, and uses the label as the
   * key of a row, so labels have to be unique within a group.
   */
  protected readonly facts = computed(() => {
    const { user, clientSettings } = this.#state.globalState;
    const { hide_schedule_rate, display_class_left_spaces } = clientSettings();
    return eventFacts(this.event(), this.eventDisplay(), {
      hidesClassPrices: Boolean(hide_schedule_rate || user().hide_schedule_rate),
      showsSpacesLeft: display_class_left_spaces,
    });
  });

  protected onViewNote(): void {
    // Passes on the event that is shown at the time of the tap. The button is there just if the
    // event has notes or a workout plan.
    void this.#modal.openModal(EventNoteInfoComponent, { event: this.event() });
  }
}
