import { Component, computed, input, signal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { now } from '@core/records/clock';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { EventModel, eventWords } from '../event.model';

/** Asks before an event is removed, alone or with the later ones of its series. It stays open until that is done. */
@Component({
  selector: 'app-event-delete-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="'Remove ' + mode()" [answers]="answers">
      <p>
        Are you sure you want to remove this {{ mode() }}?
        @if (isAwaited()) {
          Clients who are booked or waiting will be notified.
        }
      </p>
      @if (isInSeries()) {
        <app-switch-field
          [label]="'Also remove future recurring ' + mode() + '?'"
          [(isOn)]="isDeleteRecurring"
        />
      }
    </app-popup-frame>
  `,
})
export class EventDeleteComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();
  readonly event = input(new EventModel());
  readonly isInSeries = input(false);
  /** Does it, and tells whether it was done. */
  readonly send = input.required<(isDeleteRecurring: boolean) => Promise<boolean>>();

  protected readonly isDeleteRecurring = signal(false);
  protected readonly isAwaited = computed(() => {
    const { start, cancelled, event_clients, in_waiting_list_count } = this.event();
    return !cancelled && start.getTime() > now() && event_clients.length + in_waiting_list_count > 0;
  });
  protected readonly mode = computed(() => eventWords(this.event().is_class).mode);

  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Remove', act: () => this.#confirm(), isMain: true },
  ];

  constructor() {
    closeWithPage(this.handle);
  }

  async #confirm(): Promise<void> {
    if (await this.send()(this.isDeleteRecurring()))
      await this.handle.dismiss({ dismissed: true, isConfirm: true });
  }
}
