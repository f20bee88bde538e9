/*
 * Lists what undoing a reconciliation will reverse and asks the user to confirm it. The info input
 * drives nearly all of the text: the title, the clients with any refunds, and the notes about
 * packages, memberships and what is kept. Prices pass through a formatter that is withheld from
 * trainers who may not see them. Confirming runs the function supplied by the opener, and the
 * modal closes with a confirmation if that succeeds.
 */
import { Component, computed, inject, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { titleOf } from '../event-row/event-display';
import { eventText } from '../event-text';
import { EventModel } from '../event.model';
import { type UnreconcileInfo, reversedClients } from './unreconcile-info';

/** Shows what undoing a reconciliation reverses, asks, and stays open until that is done. */
@Component({
  selector: 'app-event-unreconcile-component',
  imports: [PlainDirective, PopupFrameComponent, SafePipe],
  template: `
    <app-popup-frame [title]="title()" [answers]="answers()">
      <p [innerHTML]="about() | safe"></p>
      <p>
        Are you sure you want to unreconcile this {{ info().event_type }}? The following data will be
        reversed/removed:
      </p>
      <h3>Reconciled clients</h3>
      @for (client of clients(); track $index) {
        <p><b [plain]="client.name"></b> <span [plain]="' ' + client.info"></span></p>
        @if (client.refund !== null) {
          <p class="danger">This will also refund their {{ client.refund }} payment</p>
        }
      } @empty {
        <p class="danger">No client found</p>
      }
      @if (info().package_note; as note) {
        <p class="note">Unreconcile action will update related package: <b [innerHTML]="note | safe"></b></p>
      }
      @if (info().membership_note; as note) {
        <p class="note">
          Unreconcile action will update related membership: <b [innerHTML]="note | safe"></b>
        </p>
      }
      @if (info().kept_note; as note) {
        <p class="note">{{ note }}</p>
      }
      @for (note of info().notes; track note) {
        <p class="note" [innerHTML]="note | safe"></p>
      }
    </app-popup-frame>
  `,
  styles: `
    h3 {
      margin: 14px 0 0;
      font: 700 16px/21px var(--ion-font-family);
    }

    p {
      margin: 6px 0 0;
    }

    .danger {
      color: var(--danger);
    }

    .note {
      margin-top: 14px;
    }
  `,
})
export class EventUnreconcileComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();
  readonly #price = inject(PricePipe);
  /**
   * Looked up once, when the popup is created. The clients list depends on it to decide whether
   * amounts may appear.
   */
  readonly #hidesPrices = inject(BusinessService).isLimitedBy(
    TrainerModel.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION,
  );

  readonly event = input(new EventModel());
  /**
   * The empty default lets the title and the list be computed without null checks. Each note is
   * optional, and its paragraph is skipped if it is missing or empty.
   */
  readonly info = input<UnreconcileInfo>({});
  /** Sends the request, and resolves to whether it succeeded. */
  readonly send = input.required<() => Promise<boolean>>();

  /**
   * Leaves out the client count that the cancel and remove popups pass, as the clients are listed
   * by name below.
   */
  protected readonly about = computed(() => eventText(titleOf(this.event()), this.event()));
  /**
   * Serves as both the heading and the main button's text. For the event_type "class" it reads
   * "Unreconcile class?". The fallback keeps the word "undefined" out of it.
   */
  protected readonly title = computed(() => `Unreconcile ${this.info().event_type ?? ''}?`);
  /**
   * Without a formatter, reversedClients leaves the amounts out: a client who missed the event
   * gets "(missed) " instead of "(missed) charged $20 + payment added $5". The formatter must
   * therefore stay undefined for limited trainers, not return an empty text. A refund that isn't
   * null adds the red line under the client.
   */
  protected readonly clients = computed(() =>
    reversedClients(this.info(), this.#hidesPrices ? undefined : (amount) => this.#price.transform(amount)),
  );
  /**
   * Computed because the main button repeats the title, which changes with info.
   */
  protected readonly answers = computed((): readonly PopupAnswer[] => [
    { text: 'Close', act: () => this.handle.dismiss() },
    { text: this.title(), act: () => this.#confirm(), isMain: true },
  ]);

  constructor() {
    closeWithPage(this.handle);
    // Lets a tap outside the popup close it, which like the Close button gives no confirmation.
    this.handle.backdropDismiss = true;
  }

  /**
   * The first call reads the input, the second sends the request. Dismissing waits for true, so a
   * failed request leaves the list on screen.
   */
  async #confirm(): Promise<void> {
    if (await this.send()()) await this.handle.dismiss({ dismissed: true, isConfirm: true });
  }
}
