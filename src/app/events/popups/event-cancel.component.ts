/*
 * Collects the choices for cancelling or reinstating an event and hands them to a function
 * supplied by the opener. The switches and the reason write into one record signal, from which the
 * default for notifying clients is also derived. Confirming builds the request from that record
 * and awaits the supplied function. The modal closes with a confirmation if that resolves to true,
 * and otherwise stays open with the choices intact.
 */
import { Component, computed, input, signal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { now } from '@core/records/clock';
import { fields } from '@core/records/fields';
import { isTrue, toBit } from '@core/records/numbers';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { titleOf } from '../event-row/event-display';
import { clientCount, eventText } from '../event-text';
import { EventModel, eventWords } from '../event.model';
import { type Settled, SettledComponent } from './settled.component';

/** The user's choices for a cancellation. Fields that weren't changed are absent. */
export interface Cancellation {
  readonly show_canceled_in_dashboard?: boolean;
  /** Whether clients are notified by email. */
  readonly notify?: boolean;
  readonly reason?: string;
  /** 1 to include the later events of the series. */
  readonly all: 0 | 1;
}

/** Asks before an event is cancelled or reinstated, and stays open until that is done. */
@Component({
  selector: 'app-event-cancel-component',
  imports: [FORM, PopupFrameComponent, SettledComponent],
  template: `
    <app-popup-frame [title]="action() + ' ' + mode()" [answers]="answers()">
      <p [innerHTML]="about() | safe"></p>
      @if (isCancel()) {
        <p>
          Cancelled events will still be displayed in the Calendar but crossed out. You can still 'uncancel'
          if needed.
        </p>
        @if (isPrepaid()) {
          <p>What clients have already paid stays in their balance.</p>
        }
        <app-switch-field
          label="Still show this canceled event in the Dashboard's 'Past' list"
          [(isOn)]="form.show_canceled_in_dashboard"
        />
        <app-switch-field
          label="Send cancellation email notification to clients to let them know"
          [isOn]="isNotified()"
          (isOnChange)="form.notify.set($event)"
        />
        <app-field>
          <textarea
            rows="2"
            maxlength="500"
            placeholder="Cancellation reason"
            aria-label="Cancellation reason"
            [class.open]="isReasonOpen()"
            [(ngModel)]="form.reason"
            (focus)="isReasonOpen.set(true)"
          ></textarea>
        </app-field>
        @if (settled(); as settled) {
          <app-settled [settled]="settled" [(isUndone)]="isUndone" />
        }
      } @else {
        <p>
          Are you sure you want to <b>{{ action() }}</b> this {{ mode() }}?
        </p>
        <app-switch-field
          label="Send email notification to clients to let them know"
          [(isOn)]="form.notify"
        />
      }
      @if (isInSeries()) {
        <app-switch-field
          [label]="'Also ' + action() + ' future recurring ' + mode() + '?'"
          [(isOn)]="form.all"
        />
      }
    </app-popup-frame>
  `,
  styles: `
    p + p {
      margin-top: 8px;
    }

    /* Two lines, or five after the first tap. */
    textarea {
      min-height: 48px;
    }

    .open {
      min-height: 120px;
    }
  `,
})
export class EventCancelComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();

  readonly event = input(new EventModel());
  /** False to reinstate a cancelled event. */
  readonly isCancel = input(false);
  /** Offers to include the later events of the series. */
  readonly isInSeries = input(false);
  /**
   * With null, the part about settled charges isn't rendered. It is also left out when
   * reinstating, so isUndone then stays false.
   */
  readonly settled = input<Settled | null>(null);
  /** Sends the request, and resolves to whether it succeeded. */
  readonly send = input.required<(cancellation: Cancellation, isUndone: boolean) => Promise<boolean>>();

  /**
   * Starts empty so that untouched fields stay absent from the request. Here all is a boolean,
   * because a switch is bound to it, and it becomes 0 or 1 on confirming.
   */
  readonly #record = signal<Omit<Cancellation, 'all'> & { readonly all?: boolean }>({});
  /** The field stays large, as the buttons would otherwise move away under the user's thumb. */
  protected readonly isReasonOpen = signal(false);
  /**
   * Gives each field of the record its own readable and writable signal, which the template binds
   * to. Reading an untouched field gives undefined, and isNotified relies on this to tell "not
   * touched" from "switched off".
   */
  protected readonly form = fields(this.#record);
  /**
   * Kept out of the record because send takes it as a separate argument.
   */
  protected readonly isUndone = signal(false);
  protected readonly action = computed(() => (this.isCancel() ? 'Cancel' : 'Uncancel'));
  /** The reason is for the clients, so they are notified by default if there is one. */
  protected readonly isNotified = computed(
    () => this.form.notify() ?? (this.event().start.getTime() > now() && Boolean(this.form.reason()?.trim())),
  );
  protected readonly about = computed(() =>
    eventText(titleOf(this.event()), this.event(), clientCount(this.event())),
  );
  /**
   * True if at least one client has a charge that hasn't been reconciled. A client charged 20
   * counts, but not one charged 0 or one whose 20 was reconciled. Without clients it is false.
   */
  protected readonly isPrepaid = computed(() =>
    this.event().event_clients.some(({ charged, is_reconciled }) => charged && !isTrue(is_reconciled)),
  );
  /**
   * The word for this kind of event, chosen by is_class. The title, the question and the label
   * about the series all use it, so they can't disagree.
   */
  protected readonly mode = computed(() => eventWords(this.event().is_class).mode);

  /**
   * Computed because the main button's text follows isCancel. It also delays reading #confirm, a
   * field that is initialized further down: a plain array here would read the private field too
   * early and throw.
   */
  protected readonly answers = computed((): readonly PopupAnswer[] => [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: this.action(), act: this.#confirm, isMain: true },
  ]);

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * An arrow function, as it is passed to the button without a wrapper and still needs this
   * component as its this.
   */
  readonly #confirm = async (): Promise<void> => {
    const { all, ...rest } = this.#record();
    // The derived default must be added here, since it never enters the record. With a future
    // event, an untouched switch and the reason "Ill", the result has notify: true although rest
    // has no notify. If the user switched it off, isNotified is false, nothing is spread, and the
    // notify: false in rest remains.
    const cancellation = { ...rest, ...(this.isNotified() && { notify: true }), all: toBit(all) };
    // The first call reads the input signal, the second runs the function it holds. On false the
    // modal isn't dismissed, so the user can try again or go back.
    if (await this.send()(cancellation, this.isUndone()))
      await this.handle.dismiss({ dismissed: true, isConfirm: true });
  };
}
