/*
 * Edits the login part of the client form and sends login emails on request. The switches replace
 * the whole form in the `client` model through `withLogin` and `withLoginOption`, and nothing is
 * sent until the form is saved. The email button takes another path: it checks the address, has
 * the parent save the form, and then picks the activation or the reset email from the stored
 * client that comes back.
 */
import { Component, computed, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { diceOutline } from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { format, toDateTime, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { isTrue } from '@core/records/numbers';
import { isEmail, isEmpty } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import {
  type ClientErrors,
  type ClientForm,
  randomPassword,
  withLogin,
  withLoginOption,
} from './client-form';
import { ClientRecordService } from '../client-record.service';
import { activationMail, resetMail } from './client-mail';

addIcons({ diceOutline });

/** Whether a client can sign in, and how they get their password. */
@Component({
  selector: 'app-client-login',
  imports: [FORM, IonIcon],
  template: `
    @let form = client();
    <label class="heading">
      <h2>Client Login</h2>
      <input
        #box
        type="checkbox"
        class="switch"
        role="switch"
        [checked]="form.isSetLogin"
        (change)="switchLogin(box.checked)"
      />
    </label>
    @if (form.isSetLogin) {
      <app-field label="Email" [hasError]="errorFields().has('email')">
        <input
          type="text"
          inputmode="email"
          autocomplete="off"
          autocapitalize="none"
          maxlength="255"
          [(ngModel)]="fields.email"
        />
      </app-field>
      @if (hasPassword() || form.sent_activation_email_date) {
        <div class="send">
          <button type="button" class="text-button" (click)="sendMail()">
            {{ isInvited() ? 'Resend activation email' : 'Send password reset email' }}
          </button>
          @if (lastSent(); as day) {
            <span class="form-note">Last sent {{ day }}</span>
          }
        </div>
      } @else {
        <app-switch-field
          label="Send activation email"
          help="An email will be sent to the client with a link to set their own password and sign in"
          [isOn]="form.isSendResetPasswordEmail"
          (isOnChange)="choose('isSendResetPasswordEmail', $event)"
        />
      }
      <app-switch-field
        label="or set custom password"
        [isOn]="form.isSetCustomPassword"
        (isOnChange)="choose('isSetCustomPassword', $event)"
      />
      @if (form.isSetCustomPassword) {
        <app-field label="Password" [hasError]="errorFields().has('password')">
          <input
            type="text"
            placeholder="********"
            autocomplete="off"
            autocapitalize="none"
            spellcheck="false"
            maxlength="32"
            [(ngModel)]="fields.password"
          />
          <button
            type="button"
            class="icon-button"
            aria-label="Random password"
            (click)="fields.password.set(randomPassword())"
          >
            <ion-icon name="dice-outline" />
          </button>
        </app-field>
      }
    }
  `,
  styles: `
    .send {
      display: flex;
      flex-direction: column;
      align-items: flex-start;
      padding: 4px var(--side) 8px;
    }

    .send .form-note {
      margin: -8px 0 4px;
    }
  `,
})
export class ClientLoginComponent {
  readonly #clients = inject(ClientService);
  readonly #records = inject(ClientRecordService);
  readonly #toast = inject(ToastService);
  readonly #user = inject(StateService).globalState.user();
  readonly #writes = inject(WriteService);

  readonly client = model.required<ClientForm>();
  /**
   * Also written to from here: `sendMail` marks the email field if the address can't be used.
   */
  readonly errorFields = input.required<ClientErrors>();
  /** Saves the form's changes and returns the stored client, or null if that failed. */
  readonly save = input.required<() => Promise<ClientModel | null>>();
  protected readonly fields = fields(this.client);
  /**
   * A template can only reach members of its class, so the imported function is made available
   * here.
   */
  protected readonly randomPassword = randomPassword;
  /**
   * With a password or an earlier invitation, the template offers a button that sends an email at
   * once. Otherwise it shows the switch that sends one on saving.
   */
  protected readonly hasPassword = computed(() => isTrue(this.client().passw_exists));
  /**
   * Calls the function at the end of the file, not itself. It decides the button's text: a sent
   * date without a password gives 'Resend activation email'.
   */
  protected readonly isInvited = computed(() => isInvited(this.client()));
  protected readonly lastSent = computed(() =>
    format('dd MMM, yyyy', toDay(this.client().sent_activation_email_date)),
  );

  /**
   * Either direction clears `isSetLoginCore`. Switching a login off and on again thus counts as
   * new: the email option is selected, and a custom password can no longer be left empty.
   */
  protected switchLogin(isOn: boolean): void {
    this.client.update((client) => withLogin(client, isOn));
  }

  /**
   * Switching one option on turns the other off, but switching it off leaves the other as it is,
   * so both can be off.
   */
  protected choose(option: 'isSendResetPasswordEmail' | 'isSetCustomPassword', isOn: boolean): void {
    this.client.update((client) => withLoginOption(client, option, isOn));
  }

  protected async sendMail(): Promise<void> {
    const { email: typed } = this.client();
    // Checked here as well as on saving, because the form accepts an empty email for a family
    // member, and this email needs an address.
    if (!isEmail(typed?.trim())) {
      const text = isEmpty(typed) ? 'Please enter email address' : 'Email is invalid';
      this.errorFields().mark('email', text);
      this.#toast.danger(text);
      return;
    }
    // Otherwise, saving would send an email too.
    this.fields.isSendResetPasswordEmail.set(false);
    // The first call reads the input, the second runs the function in it. Saving comes first so
    // that a newly typed address is stored before the email is requested.
    const client = await this.save()();
    if (!client) return;
    const { id, email } = client;
    // Decided from the stored client and kept, since it selects the request, the message and the
    // steps after sending.
    const isActivation = isInvited(client);
    const mail = isActivation
      ? activationMail(this.#records, id)
      : resetMail(this.#records, email, this.#user.id);
    // `ok` stands after the spread, so it takes precedence over one in `mail`.
    const sent = await this.#writes.runWrite({
      ...mail,
      ok: isActivation ? 'Activation email sent' : 'Password reset email sent',
    });
    // A password reset has no date to record, so it ends here, as does a failed request.
    if (!sent || !isActivation) return;
    // Updates 'Last sent' in the open form without loading the client again.
    this.fields.sent_activation_email_date.set(toDateTime());
    await this.#clients.refreshStorage();
  }
}

/** Whether the invitation was sent, but the client hasn't set a password yet. */
const isInvited = ({ passw_exists, sent_activation_email_date: sent }: ClientModel): boolean =>
  !isTrue(passw_exists) && Boolean(sent);
