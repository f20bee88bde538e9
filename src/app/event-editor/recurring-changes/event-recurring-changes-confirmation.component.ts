/*
 * Turns the changes that a save would make to a series into a list of clients and a radio group
 * for each full class, then dismisses the modal with the answer. The inputs feed computed signals
 * for the template, and the radios write to a signal that starts from the full classes. If there
 * are no client actions, the modal is dismissed on init without isConfirm, which is how a caller
 * tells this from a click on Proceed.
 */
import { Component, type OnInit, computed, input, linkedSignal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { eventWords } from '@app/events/event.model';
import { type FullChoice, INCREASE_MAX_NUMBER, type SeriesChanges, TO_WAIT_LIST } from './series-changes';

/** Shows which clients of a series will be added or removed, and asks what to do if a later class is full. */
@Component({
  selector: 'app-event-recurring-changes-confirmation',
  imports: [ModalFrameComponent, SafePipe, SaveFooterComponent],
  template: `
    <app-modal-frame title="Confirmation of recurring" [subtitle]="words().mode + ' changes'">
      <p class="form-note">
        The following changes will be applied to this {{ words().mode }}, as well as on all future
        {{ words().plural }} in this recurring set:
      </p>
      @for (client of clients(); track client.key) {
        <div class="client">
          <p [innerHTML]="'✔ ' + client.key + ' ' + client.action | safe"></p>
          @for (event of client.events; track $index) {
            <p class="event" [innerHTML]="'- ' + event | safe"></p>
          }
        </div>
      }
      @if (fullEvents().length) {
        <p class="form-note">
          The following future recurring classes are already full, choose which action you'd like for each:
        </p>
        @for (event of fullEvents(); track event.id) {
          <fieldset>
            <legend [innerHTML]="event.date + ':' | safe"></legend>
            @for (option of options; track option.key) {
              <label class="tick-row">
                <input
                  type="radio"
                  [name]="'full-' + event.id"
                  [checked]="choices()[event.id] === option.key"
                  (change)="choose(event.id, option.key)"
                />
                <span>{{ option.title }}</span>
              </label>
            }
          </fieldset>
        }
      }
      <app-save-footer slot="foot" text="Proceed" [save]="proceed" />
    </app-modal-frame>
  `,
  styles: `
    .client {
      padding: 6px var(--side);
    }

    .client p {
      margin: 0;
    }

    .event {
      padding-left: 22px;
      color: var(--text-2);
      font-size: 15px;
    }

    fieldset {
      min-width: 0;
      margin: 0;
      padding: 8px 0;
      border: 0;
    }

    legend {
      padding: 0 var(--side);
      font-weight: 700;
    }
  `,
})
export class EventRecurringChangesConfirmation implements OnInit {
  static readonly TO_WAIT_LIST = TO_WAIT_LIST;
  static readonly INCREASE_MAX_NUMBER = INCREASE_MAX_NUMBER;

  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isConfirm?: true;
    readonly fullEvents?: Readonly<Record<string, FullChoice>>;
  }>();
  readonly info = input<SeriesChanges>({});
  readonly isClass = input(false);
  readonly eventId = input('');

  protected readonly options: readonly { readonly key: FullChoice; readonly title: string }[] = [
    { key: TO_WAIT_LIST, title: 'add to wait-list' },
    { key: INCREASE_MAX_NUMBER, title: 'increase class spaces' },
  ];
  protected readonly words = computed(() => eventWords(this.isClass()));
  /**
   * Events can be an array or a record, and Object.values reads both. Missing or null events
   * become an empty list, so a client who just "stays" gets a line without dates.
   */
  protected readonly clients = computed(() =>
    Object.entries(this.info().action_for_clients ?? {}).map(([key, { action, events }]) => ({
      key,
      action,
      events: Object.values(events ?? {}),
    })),
  );
  /**
   * Leaves out the event being edited: with eventId 7 and full classes 7, 8 and 9, only 8 and 9
   * are asked about. Anything but an array counts as no full classes.
   */
  protected readonly fullEvents = computed(() => {
    const { full_events } = this.info();
    return Array.isArray(full_events) ? full_events.filter(({ id }) => id !== this.eventId()) : [];
  });
  /**
   * Preselects the increase for each class, so Proceed has a complete answer even if no radio is
   * touched. When the full classes are recomputed, earlier choices are replaced by this default.
   */
  protected readonly choices = linkedSignal((): Readonly<Record<string, FullChoice>> =>
    Object.fromEntries(this.fullEvents().map(({ id }) => [id, INCREASE_MAX_NUMBER])),
  );

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Waits for init because the inputs still hold their defaults in the constructor. An empty
   * record of actions is truthy and keeps the modal open.
   */
  ngOnInit(): void {
    if (!this.info().action_for_clients) void this.handle.dismiss({ dismissed: true });
  }

  protected choose(id: string, choice: FullChoice): void {
    // A new object is needed, as a signal doesn't notify its readers when the same one is changed
    // in place.
    this.choices.update((choices) => ({ ...choices, [id]: choice }));
  }

  /**
   * An arrow function keeps `this` when the template passes it to the footer. Spreading a length
   * of 0 adds nothing, so fullEvents is absent, not empty, when there was nothing to choose.
   */
  protected readonly proceed = () =>
    this.handle.dismiss({
      dismissed: true,
      isConfirm: true,
      ...(this.fullEvents().length && { fullEvents: this.choices() }),
    });
}
