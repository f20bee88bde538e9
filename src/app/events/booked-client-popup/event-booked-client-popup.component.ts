/*
 * Lists the clients removed from an event, with a tick box for each possible refund, and closes
 * with the user's decision. The rows in `templates` determine which refunds are offered, and those
 * start out ticked. Ticking changes `refunded`, which is read only when an answer is pressed. The
 * caller gets the result through the modal's handle and has to act on it.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import type { RemovedClient } from './booked-clients';

/** Asks whether to notify clients removed from an event, and whom to refund. Doesn't send the request. */
@Component({
  selector: 'app-event-booked-client-popup-component',
  imports: [PopupFrameComponent, SafePipe],
  template: `
    <app-popup-frame title="Notify removed clients" [answers]="answers">
      <div [innerHTML]="message() | safe"></div>
      @for (client of templates(); track client.clientId) {
        <div>
          <div [innerHTML]="client.header | safe"></div>
          @if (client.type === 'checkbox') {
            <label class="tick-row">
              <input
                #box
                type="checkbox"
                [attr.aria-label]="client.message ? null : 'Refund'"
                [checked]="refunded().includes(client.clientId)"
                (change)="refund(client.clientId, box.checked)"
              />
              <span [innerHTML]="client.message | safe"></span>
            </label>
          } @else {
            <p [innerHTML]="client.message | safe"></p>
          }
        </div>
      }
    </app-popup-frame>
  `,
  styles: `
    p {
      margin: 4px 0;
    }
  `,
})
export class EventBookedClientPopupComponent {
  readonly handle = injectModal<{
    readonly dismissed: true;
    /** Whether to email the clients. Absent if the user closed the dialog. */
    readonly confirm?: boolean;
    /**
     * Filled for "No" as well, since that answer only declines the email. "Back" gives an empty
     * list.
     */
    readonly refundClientIds: readonly string[];
  }>();
  readonly message = input('');
  readonly templates = input<readonly RemovedClient[]>([]);

  readonly #offered = computed(() =>
    this.templates()
      .filter(({ type }) => type === 'checkbox')
      .map(({ clientId }) => clientId),
  );
  /**
   * Starts with every offered refund ticked and stays writable. New `templates` reset it, which
   * drops the user's changes.
   */
  protected readonly refunded = linkedSignal(() => this.#offered());

  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss({ dismissed: true, refundClientIds: [] }) },
    { text: 'No', act: () => this.#answer(false) },
    { text: 'Yes, send email', act: () => this.#answer(true), isMain: true },
  ];

  constructor() {
    closeWithPage(this.handle);
  }

  protected refund(id: string, isOn: boolean): void {
    // Filters the offered ids instead of adding to the ticked ones, so the order stays that of the
    // rows and an id that isn't offered can't get in. With 1 and 3 offered, unticking 1 leaves 3,
    // and ticking it again gives 1, 3.
    this.refunded.update((ids) =>
      this.#offered().filter((other) => (other === id ? isOn : ids.includes(other))),
    );
  }

  #answer(confirm: boolean) {
    return this.handle.dismiss({ dismissed: true, confirm, refundClientIds: this.refunded() });
  }
}
