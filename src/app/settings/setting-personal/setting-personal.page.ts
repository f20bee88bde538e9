/*
 * Edits the first and last name as a record, while the email address and password have their own
 * ways of being changed. The names are saved through the inherited write once both are filled in.
 * A new address is saved by the popup, which hands it back so that this page can update its stored
 * details. The password is changed on another page, and returning from there does not reload this
 * one.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import type { PersonalDetails } from '../profile';
import { ProfilePage } from '../profile-page';
import { SettingsProfileEmailComponent } from './settings-profile-email.component';

addIcons({ createOutline });

/** A trainer's own name, with links for changing the email address and password. */
@Component({
  selector: 'app-setting-personal',
  imports: [FORM, IonIcon, RecordFrameComponent],
  template: `
    <app-record-frame title="My Profile" [page]="this">
      <app-field label="Email">
        <span class="email" [plain]="person.email()"></span>
        <button type="button" aria-label="Change email" (click)="changeEmail()">
          <ion-icon name="create-outline" />
        </button>
      </app-field>
      <div class="field-pair">
        <app-field label="First name" [hasError]="errors.has('first')">
          <input
            type="text"
            autocomplete="given-name"
            autocapitalize="words"
            maxlength="255"
            [(ngModel)]="person.first"
          />
        </app-field>
        <app-field label="Last name" [hasError]="errors.has('last')">
          <input
            type="text"
            autocomplete="family-name"
            autocapitalize="words"
            maxlength="255"
            [(ngModel)]="person.last"
          />
        </app-field>
      </div>
      <app-link-field label="Change password" (follow)="changePassword()" />
    </app-record-frame>
  `,
  styles: `
    .email {
      flex: 1;
      min-width: 0;
      font-size: 17px;
      overflow-wrap: anywhere;
    }

    button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      margin: -20px -11px -10px;
      color: var(--icon);
      font-size: 22px;
    }
  `,
})
export default class SettingPersonalPage extends ProfilePage<PersonalDetails> {
  readonly #modal = inject(ModalService);

  readonly name = 'profile';
  protected readonly part = 'personal';
  protected readonly emptyRecord: PersonalDetails = { first: '', last: '', email: '' };
  protected readonly person = fields(this.record);
  /**
   * The function reads the record whenever it runs, so it judges the current input. Its keys are
   * the names that the template passes to errors.has.
   */
  protected readonly errors = new FieldErrors(() => ({
    first: isEmpty(this.record().first),
    last: isEmpty(this.record().last),
  }));

  /** Keeps unsaved changes when returning from the password page. */
  override async ngOnEnter(): Promise<void> {
    // Only a page that has not been loaded yet fetches its record. Loading on every entry would
    // replace names typed before leaving.
    if (!this.isLoaded()) await this.load();
  }

  protected override async write(typed: PersonalDetails): Promise<unknown> {
    // Nothing is sent while a name is empty; null ends the attempt.
    if (!this.errors.check()) return null;
    return super.write(typed);
  }

  /**
   * The popup returns an address only after it was saved, so there is nothing left to send here.
   */
  protected async changeEmail(): Promise<void> {
    const result = await this.#modal.openModal(SettingsProfileEmailComponent, {}, 'modal-popup');
    // The address may have changed even if the reply was lost.
    if (!result) return this.load();
    // Replaces only the address and keeps the stored names. This comes before showEverywhere, so
    // the stored details already hold the new address by then.
    this.stored.update((person) => ({ ...person, email: result.email }));
    await this.showEverywhere();
  }

  protected changePassword(): void {
    // The click does not wait for the navigation, so its promise is dropped explicitly.
    void this.router.navigate(['/change-password']);
  }
}
