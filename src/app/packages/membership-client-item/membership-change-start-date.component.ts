/*
 * Shows a modal form with one date and saves it as the membership's new start date. The day begins
 * as the stored start date, is checked against the membership, the client and the current user,
 * and then goes to the merge service together with the value the form opened with and a way to
 * read the latest one. The modal closes with a result that reports changes when the save succeeds;
 * otherwise it stays open with the chosen day.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { MergeService } from '@core/data/merge.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { ClientMembershipModel } from '../client-membership.model';
import { unpaidQuestion } from '../kept-bookings';
import { startDateError } from '../membership-card';
import { MembershipService } from '../membership.service';

/** Changes the start date of a client's membership that hasn't begun yet. */
@Component({
  selector: 'app-membership-change-start-date-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Change membership start date">
      <app-field label="Start date" [isShort]="true" [hasError]="errors.has('start_date')">
        <app-date-control controlId="membership-change-start-date" [(model)]="day" />
      </app-field>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class MembershipChangeStartDateComponent {
  readonly #memberships = inject(MembershipService);
  readonly #merges = inject(MergeService);
  readonly #user = inject(StateService).globalState.user;

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly client = input.required<ClientModel>();

  /**
   * The date control writes to this signal, but a new value of the membership input replaces
   * whatever was picked with that membership's start date.
   */
  protected readonly day = linkedSignal(() => this.membership().start_date);
  protected readonly errors = new FieldErrors(() => ({
    start_date: startDateError(this.day(), this.membership(), this.client(), this.#user()),
  }));

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const membership = this.membership();
    // Cuts a membership down to the one field edited here, so that the opened, typed and latest
    // values have the same shape. A missing date becomes an empty string.
    const startOf = ({ start_date = '' }: ClientMembershipModel) => ({ start_date });
    const saved = await this.#merges.save({
      opened: startOf(membership),
      typed: { start_date: this.day() ?? '' },
      read: async () => startOf(await this.#memberships.getLatest(membership)),
      // The answers are spread last, so an answer named ask_booked replaces the 1 sent by default.
      send: ({ start_date }, answers) =>
        this.#memberships.saveStartDate(membership.id, start_date, { ask_booked: 1, ...answers }),
      questionIn: unpaidQuestion('Change start date', 'Change'),
      ok: 'Membership start date has been changed',
      refused: 'Unable to change membership start date',
      ignoresServiceText: true,
    });
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
