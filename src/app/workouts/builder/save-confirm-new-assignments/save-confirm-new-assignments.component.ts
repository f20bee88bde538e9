/*
 * Asks, before a changed plan is saved, whether the copies that clients and bookings already have
 * should be overwritten or the changes kept for future assignments. The opener passes in the
 * plan's assignments, and the computed signals derive the wording, the headings and the tick rows
 * for adapted days from them. Ticking a row only changes a local selection. No request is sent
 * from here: pressing an answer dismisses the modal with a result, which the opener has to act on.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { firstOf } from '@core/records/texts';
import { PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { ClientPictureComponent } from '../../client-picture.component';
import type { AdaptedDay } from '../../assigned-plan';
import type { QzPlan } from '../plan-form';

/**
 * Both lists must be present, though either may be empty, because their lengths are read without a
 * check. `adapted_days` may be left out, and then no tick rows appear.
 */
export interface PlanAssignments {
  readonly clients_assigned: readonly {
    readonly client_id: string;
    readonly client_name?: string;
    /** Markup. */
    readonly client_avatar?: string;
  }[];
  readonly events_assigned: readonly { readonly event_id: string; readonly event_name: string }[];
  readonly adapted_days?: readonly AdaptedDay[];
}

/** Asks whether to update the existing copies of clients and events. */
@Component({
  selector: 'app-save-confirm-new-assignments',
  imports: [ClientPictureComponent, PlainDirective, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="title()" [answers]="answers">
      <p>{{ text() || message() }}</p>
      <div class="list" tabindex="0">
        @if (isBoth()) {
          <h3>Clients</h3>
        }
        @for (client of assignsList().clients_assigned; track client.client_id) {
          <div class="person">
            @if (client.client_avatar) {
              <app-client-picture [picture]="client.client_avatar" />
            }
            <span [plain]="client.client_name"></span>
          </div>
        }
        @if (isBoth()) {
          <h3>Bookings</h3>
        }
        @for (event of assignsList().events_assigned; track event.event_id) {
          <div class="person" [plain]="event.event_name"></div>
        }
      </div>
      @if (adapted().length) {
        <p>
          Days changed for individual clients will be kept. Tick the clients whose days you want to overwrite
          too.
        </p>
        @for (client of adapted(); track client.id) {
          <label class="tick-row">
            <input type="checkbox" [checked]="chosen().includes(client.id)" (change)="toggle(client.id)" />
            <span>
              <b [plain]="client.name"></b>
              <span class="days">{{ client.days }}</span>
            </span>
          </label>
        }
      }
    </app-popup-frame>
  `,
  styles: `
    p {
      margin: 0 0 12px;
      line-height: 22px;
    }

    .days {
      display: block;
      color: var(--text-2);
    }

    .list {
      max-height: 230px;
      overflow-y: auto;
    }

    h3 {
      margin: 8px 0 4px;
      font: 700 16px/21px var(--ion-font-family);
    }

    .person {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 40px;
      padding: 4px 0;
    }

    app-client-picture {
      --picture: 32px;
      flex: none;
    }
  `,
})
export class SaveConfirmNewAssignments {
  readonly #dates = inject(DateTimePipe);

  /**
   * Despite its name, `newAssignOnly` means that existing copies are updated too. `adaptedToo` has the clients
   * whose own changes are overwritten.
   */
  readonly handle = injectModal<{
    readonly newAssignOnly?: true;
    /**
     * Client ids from `chosen`. An empty array means that nobody was ticked, while the field is
     * absent when the changes are for new assignments only.
     */
    readonly adaptedToo?: readonly string[];
  }>();
  readonly workout = input<QzPlan>({});
  readonly title = input('Save workout plan');
  /** Replaces the default question, e.g. for nutrition plans. */
  readonly text = input('');
  readonly assignsList = input<PlanAssignments>({ clients_assigned: [], events_assigned: [] });

  protected readonly chosen = signal<readonly string[]>([]);
  /**
   * Turns the flat list of days into one row per client. The set drops repeated ids but keeps the
   * order of first appearance, so days of clients A, B, A give row A built from two days, then row
   * B from one.
   */
  protected readonly adapted = computed(() => {
    const days = this.assignsList().adapted_days ?? [];
    return [...new Set(days.map(({ client_id }) => client_id))].map((id) => {
      const clientDays = days.filter(({ client_id }) => client_id === id);
      // A null date has nothing to format, so the day is named 'Unscheduled' instead.
      const textOf = (day: string | null) => (day ? this.#dates.transform(day) : 'Unscheduled');
      const text = firstOf(clientDays.map(({ assigned_date }) => textOf(assigned_date))).join(', ');
      // Index 0 exists for every id, since the ids were taken from these same days.
      return { id, name: clientDays[0].client_name, days: text };
    });
  });

  protected readonly isBoth = computed(() => {
    const { clients_assigned, events_assigned } = this.assignsList();
    return Boolean(clients_assigned.length && events_assigned.length);
  });
  /**
   * Clients alone give 'previously been assigned to the clients' and later 'assigned client
   * workout plans'. Bookings alone give 'been' and 'bookings' in both places, and a plan with both
   * says 'clients & bookings' twice.
   */
  protected readonly message = computed(() => {
    const { clients_assigned, events_assigned } = this.assignsList();
    const whose = this.isBoth() ? 'clients & bookings' : events_assigned.length ? 'bookings' : 'client';
    // Only a list of clients alone needs a second form: plural here, but singular in `whose`,
    // which stands before 'workout plans'.
    const listed = clients_assigned.length && !this.isBoth() ? 'clients' : whose;
    const before = listed === 'clients' ? 'previously been' : 'been';
    return (
      `As this workout plan has ${before} assigned to the ${listed} listed below, would you like these new saved changes ` +
      `to apply & overwrite to those already assigned ${whose} workout plans, or to only apply for new assignments?`
    );
  });
  protected readonly answers = [
    {
      text: 'Save for existing & new assignments',
      // `chosen` is read when the button is pressed, not when this array is built, so the latest
      // ticks are sent.
      act: () => this.handle.dismiss({ newAssignOnly: true, adaptedToo: this.chosen() }),
    },
    { text: 'Save for new assignments only', act: () => this.handle.dismiss({}), isMain: true },
  ];

  protected toggle(id: string): void {
    // Builds a new array each time, because a signal compares by reference and would not update
    // the checkboxes after a change in place.
    this.chosen.update((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]));
  }
}
