/*
 * Asks for the current password and a new address, and saves the address itself. Input is checked
 * first, and the popup closes with the new address only once the write has succeeded. Cancelling
 * closes it without a value, which the page behind it treats as an unknown outcome.
 */
import { Component, inject, signal } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { isEmail, isEmpty } from '@core/records/texts';
import { UserService } from '@core/session/user.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/** Changes the email address for signing in, which requires the password. */
@Component({
  selector: 'app-settings-profile-email-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Change email" [answers]="answers">
      <app-field label="Enter current password" [hasError]="errors.has('password')">
        <input type="password" autocomplete="current-password" [(ngModel)]="form.password" />
      </app-field>
      <app-field label="Enter new email address" [hasError]="errors.has('email')">
        <input
          type="text"
          inputmode="email"
          autocomplete="email"
          autocapitalize="off"
          spellcheck="false"
          maxlength="255"
          [(ngModel)]="form.email"
        />
      </app-field>
    </app-popup-frame>
  `,
})
export class SettingsProfileEmailComponent {
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);

  /**
   * The type is the agreement with the opening page: a result means that the address has been
   * saved.
   */
  readonly handle = injectModal<{ readonly email: string }>();
  readonly #record = signal({ email: '', password: '' });
  protected readonly form = fields(this.#record);
  /**
   * Wrapped in a function, so that each check sees what is typed at that moment.
   */
  protected readonly errors = new FieldErrors(() => this.#validate());
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Cancel', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.#save(), isMain: true },
  ];

  #validate() {
    const { email, password } = this.#record();
    // The format is judged only once both fields are filled. With 'abc' and no password, just the
    // password is marked; with both filled, the address gets the message about its format.
    const isReady = !isEmpty(email) && !isEmpty(password);
    return {
      password: isEmpty(password),
      email: isEmpty(email) || (isReady && !isEmail(email.trim()) && MessageConstants.INVALID_EMAIL_MESSAGE),
    };
  }

  async #save(): Promise<void> {
    if (!this.errors.check()) return;
    const { email: typed, password } = this.#record();
    // Only the address is trimmed. The password is sent exactly as typed, since spaces can be part
    // of it.
    const email = typed.trim();
    const saved = await this.#writes.runWrite({
      send: () => this.#users.updateEmail(email, password),
      ok: 'Your new email has been saved',
      refused: 'Unable to change email',
    });
    // After a refusal the popup stays open with the input, so the user can correct it and try
    // again.
    if (saved) await this.handle.dismiss({ email });
  }
}
