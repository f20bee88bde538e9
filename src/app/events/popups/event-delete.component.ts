/*
 * Asks for confirmation before removing an event and words the consequences for clients from the
 * event's bookings, the series switch and the trainer's permission. The same switch is passed on
 * with the request, so what the user reads and what is sent follow one signal. The opener supplies
 * the function that does the removal, and its result decides whether the modal closes.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { isTrue } from '@core/records/numbers';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { titleOf } from '../event-row/event-display';
import { clientCount, eventText } from '../event-text';
import { EventModel, eventWords, hasUpcomingClients } from '../event.model';
import { type Settled, SettledComponent } from './settled.component';

/**
 * Asks before an event is removed, alone or with the later ones of its series, and stays open until that is
 * done.
 */
@Component({
  selector: 'app-event-delete-component',
  imports: [FORM, PopupFrameComponent, SettledComponent],
  template: `
    <app-popup-frame [title]="'Remove ' + mode()" [answers]="answers">
      <p [innerHTML]="about() | safe"></p>
      <p>
        Are you sure you want to remove this {{ mode() }}?
        @if (notifiesClients()) {
          Clients who are booked or on the waiting list will be notified.
        }
        @if (mayBePaid()) {
          If clients have paid online,
          {{ maySendMoney ? 'they get that back' : 'that stays in their balance' }}.
        }
      </p>
      @if (settled(); as settled) {
        <app-settled [settled]="settled" [(isUndone)]="isUndone" />
      }
      @if (isInSeries()) {
        <app-switch-field
          [label]="'Also remove future recurring ' + mode() + '?'"
          [(isOn)]="isDeleteRecurring"
        />
      }
    </app-popup-frame>
  `,
  styles: `
    p + p {
      margin-top: 8px;
    }
  `,
})
export class EventDeleteComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();
  readonly event = input(new EventModel());
  readonly isInSeries = input(false);
  readonly settled = input<Settled | null>(null);
  /** Sends the request, and resolves to whether it succeeded. */
  readonly send = input.required<(isDeleteRecurring: boolean, isUndone: boolean) => Promise<boolean>>();

  /**
   * Read once at construction and not a signal, so a later change of permission doesn't reach an
   * open popup. It just selects the wording and isn't part of the request.
   */
  protected readonly maySendMoney = inject(BusinessService).trainerAllowed(
    TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
  );
  protected readonly isDeleteRecurring = signal(false);
  /**
   * Changed through the two-way binding of app-settled, which is rendered when settled isn't null.
   * Otherwise it is sent as false.
   */
  protected readonly isUndone = signal(false);
  /** Any of the later events may have clients. */
  protected readonly notifiesClients = computed(
    () => this.isDeleteRecurring() || (!this.event().cancelled && hasUpcomingClients(this.event())),
  );
  /**
   * A booked client who isn't reconciled and has no package or membership may have paid online;
   * with the package "Ten", the same client doesn't count. Removing later events as well makes
   * this true at once, since their clients aren't in this event's list. Unlike notifiesClients, it
   * doesn't look at cancelled: clients of a cancelled class may still have money in it.
   */
  protected readonly mayBePaid = computed(
    () =>
      this.isDeleteRecurring() ||
      this.event().event_clients.some(
        ({ is_booked, is_reconciled, client_package_name, client_membership_name }) =>
          isTrue(is_booked) && !isTrue(is_reconciled) && !client_package_name && !client_membership_name,
      ),
  );
  protected readonly about = computed(() =>
    eventText(titleOf(this.event()), this.event(), clientCount(this.event())),
  );
  protected readonly mode = computed(() => eventWords(this.event().is_class).mode);

  /**
   * A plain array suffices because the texts are fixed. #confirm is a method here, so it exists
   * before the fields are initialized, and the arrow functions keep this.
   */
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Remove', act: () => this.#confirm(), isMain: true },
  ];

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Awaits the request before dismissing, so a result with isConfirm means that the removal
   * succeeded. If it resolves to false, the popup and its switches stay as they are.
   */
  async #confirm(): Promise<void> {
    if (await this.send()(this.isDeleteRecurring(), this.isUndone()))
      await this.handle.dismiss({ dismissed: true, isConfirm: true });
  }
}
