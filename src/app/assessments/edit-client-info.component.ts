/*
 * Shows a popup with the client's birthday and saves it through ClientChange. The popup closes
 * with the changed client after a successful save, and with no value if the user goes back.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { birthdayOf, birthdayToSave } from '@core/people/birthday';
import type { ClientModel } from '@core/people/client.model';
import { isFuture, parse } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { ClientChange } from './client-change';

/** Changes the client's birthday, and so the age. */
@Component({
  selector: 'app-edit-client-info-modal',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Edit client info" [hasClose]="false" [answers]="answers">
      <app-field label="Birthday" [isShort]="true" [hasError]="errors.has('birthday')">
        <app-date-control [(model)]="birthday" />
      </app-field>
    </app-popup-frame>
  `,
})
export class EditClientInfoModal {
  readonly #change = inject(ClientChange);

  readonly handle = injectModal<{ readonly client: ClientModel }>();
  readonly client = input.required<ClientModel>();
  /**
   * Starts with the stored birthday and can be edited without touching the client. It's set again
   * if the client input changes.
   */
  protected readonly birthday = linkedSignal<string>(() => birthdayOf(this.client()));
  /**
   * An unchanged birthday is accepted even if it's in the future, so a wrong stored date doesn't
   * block saving. Each `&&` gives false when there is nothing to report.
   */
  protected readonly errors = new FieldErrors(() => ({
    birthday:
      this.birthday() !== birthdayOf(this.client()) &&
      isFuture(parse(this.birthday())) &&
      'Birthday must not be in the future',
  }));

  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.onSave(), isMain: true },
  ];

  protected async onSave(): Promise<void> {
    if (!this.errors.check()) return;
    const client = this.client();
    // Gets the stored birthday as well as the entered one, in the same format as the control's
    // value.
    const birthday = birthdayToSave(client, this.birthday(), birthdayOf(client));
    const changed = await this.#change.save(client, birthday, {
      ok: "Client's info has been changed!",
      refused: 'Unable to edit client',
    });
    // The result is null if the client wasn't saved. The popup then stays open with the entered
    // date.
    if (changed) await this.handle.dismiss({ client: changed });
  }
}
