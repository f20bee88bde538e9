/*
 * Shows three password fields below a locked email, checks them locally and sends them through one
 * of two service calls, depending on whether this is the client app. The inputs write through
 * `passwords` into the `record` signal. `save` first lets `#isReady` check that record and mark
 * the fields at fault in `errors`, then stores it and leaves through `back`, which the frame also
 * uses.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { EditorPage } from '@core/page/editor-page';
import { fields } from '@core/records/fields';
import { PASSWORD_MIN_LENGTH } from '@core/records/password';
import { StorageService } from '@core/session/storage.service';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { NavService } from '@core/utilities/nav.service';

/** Changes the password, which requires the current one. */
@Component({
  selector: 'app-change-password',
  imports: [EditorFrameComponent, FORM],
  template: `
    <app-editor-frame title="Change password" [back]="back" [save]="save">
      <app-field label="Email" [isLocked]="true">
        <input type="email" autocomplete="username" readonly [value]="email()" />
      </app-field>
      @for (field of passwords; track field.name) {
        <app-field [label]="field.label" [hasError]="errors.has(field.name)">
          <input
            type="password"
            [attr.autocomplete]="field.autocomplete"
            [(ngModel)]="field.value"
            (ngModelChange)="errors.clear(field.name)"
          />
        </app-field>
      }
    </app-editor-frame>
  `,
})
export default class ChangePassword extends EditorPage {
  readonly #nav = inject(NavService);
  readonly #storage = inject(StorageService);
  readonly #users = inject(UserService);

  protected readonly home = this.#storage.isClientApp() ? '/setting-personal-settings' : '/setting-personal';
  readonly #user = inject(StateService).globalState.user;
  /** A new address may still be loading when this page opens. */
  protected readonly email = computed(() => this.#user().email ?? '');
  protected readonly record = signal({
    old_password: '',
    new_password: '',
    new_password_confirm: '',
  });
  readonly #password = fields(this.record);
  /**
   * Each `value` is a handle on one key of `record`, so typing in the template changes the record
   * without separate handlers. `as const` keeps the names literal, which gives `errors` its key
   * type below.
   */
  protected readonly passwords = [
    {
      name: 'old_password',
      label: 'Enter current password',
      value: this.#password.old_password,
      autocomplete: 'current-password',
    },
    {
      name: 'new_password',
      label: 'New password',
      value: this.#password.new_password,
      autocomplete: 'new-password',
    },
    {
      name: 'new_password_confirm',
      label: 'Re-enter new password',
      value: this.#password.new_password_confirm,
      autocomplete: 'new-password',
    },
  ] as const;
  protected readonly errors = new FieldErrors<(typeof this.passwords)[number]['name']>();

  ngOnEnter(): void {
    // There is nothing to load, as passwords are never returned.
  }

  /** Returns to the profile page that opened this one. */
  protected override readonly back = async (): Promise<void> => {
    // The user may have moved on while `save` was waiting for its reply. A late success must not
    // navigate away from another page.
    if (!this.isOnTop()) return;
    // `returnUrl` is expected without a leading slash: `setting-personal-settings` becomes
    // `/setting-personal-settings`. Without the parameter, `home` is used.
    const from = this.router.routerState.snapshot.root.queryParamMap.get('returnUrl');
    await this.#nav.navigateBack(from ? `/${from}` : this.home);
  };

  protected readonly save = async (): Promise<void> => {
    if (!this.#isReady()) return;
    const record = { email: this.email(), ...this.record() };
    const send = () =>
      this.#storage.isClientApp()
        ? this.#users.updateClientPersonalSettings(record)
        : this.#users.updateUserPersonalSettings(record);
    // A falsy result from `store` keeps the page open with the typed values.
    if (await this.store({ send, ok: 'Your password was changed!' })) await this.back();
  };

  /**
   * Checks that all fields are filled, then that the new passwords match, then the length, so one
   * attempt shows at most one toast. The result is read from `errors`, so a failing branch has to
   * mark a field: one that only showed a toast would let the save go ahead.
   */
  #isReady(): boolean {
    const { new_password, new_password_confirm } = this.record();
    // A mismatch marks two fields, but typing clears only the edited one. Without this reset, the
    // other mark would keep `isClean` false after a correction.
    this.errors.clear();
    if (
      !this.errors.require(
        this.record(),
        this.passwords.map(({ name }) => name),
      )
    )
      this.toast.danger('Please enter all password fields.');
    else if (new_password !== new_password_confirm) {
      this.errors.mark('new_password');
      this.errors.mark('new_password_confirm');
      this.toast.danger('The passwords do not match.');
    } else if (new_password.length < PASSWORD_MIN_LENGTH) {
      this.errors.mark('new_password');
      this.toast.danger(`Password must be at least ${PASSWORD_MIN_LENGTH} characters.`);
    }
    return this.errors.isClean;
  }
}
