/*
 * Lets clients edit their contact details, with the names locked and, for family members, the
 * email too. Loading and the save request come from `OwnInfoPage`. After a successful save,
 * `write` passes the contact details on to the shared user, the stored user and the profile state,
 * so that other pages agree with this one. Changing the password happens on a separate page, which
 * returns here.
 */
import { Component, computed, inject } from '@angular/core';
import { fields } from '@core/records/fields';
import { PersonalInfoModel } from '@core/session/personal-info.model';
import { profileState } from '@core/session/profile.state';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { OwnInfoPage } from '../own-info-page';

/** A client's own contact details. */
@Component({
  selector: 'app-personal-settings',
  imports: [FORM, RecordFrameComponent],
  template: `
    <app-record-frame title="My Profile" [page]="this">
      @if (isInFamily()) {
        <app-field label="Email" [isLocked]="true"><span [plain]="info.email()"></span></app-field>
      } @else {
        <app-field label="Email">
          <input type="email" autocomplete="email" maxlength="255" [(ngModel)]="info.email" />
        </app-field>
      }
      <div class="field-pair">
        <app-field label="First name" [isLocked]="true"><span [plain]="record().first"></span></app-field>
        <app-field label="Last name" [isLocked]="true"><span [plain]="record().last"></span></app-field>
      </div>
      <app-field label="Address">
        <input type="text" autocomplete="street-address" maxlength="255" [(ngModel)]="info.address" />
      </app-field>
      <div class="field-pair">
        <app-field label="Mobile">
          <input type="tel" autocomplete="tel" maxlength="255" [(ngModel)]="info.phone1" />
        </app-field>
        <app-field label="Other number"
          ><input type="tel" maxlength="255" [(ngModel)]="info.phone2"
        /></app-field>
      </div>
      <app-field label="Emergency contact">
        <input type="text" autocomplete="off" maxlength="255" [(ngModel)]="info.emergency_contact" />
      </app-field>
      @if (!isInFamily()) {
        <app-link-field label="Change password" (follow)="changePassword()" />
      }
    </app-record-frame>
  `,
})
export default class PersonalSettings extends OwnInfoPage {
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);

  readonly name = 'profile';
  protected readonly emptyRecord = new PersonalInfoModel();
  protected readonly info = fields(this.record);
  /** A family signs in with the email address of its master account. */
  protected readonly isInFamily = computed(() =>
    Boolean(this.#state.globalState.user().parent_family_account_id),
  );

  /** Keeps unsaved changes when returning from the password page. */
  override async ngOnEnter(): Promise<void> {
    // Coming back to a loaded page skips `load`, which would replace the typed values with the
    // stored ones.
    if (!this.isLoaded()) await this.load();
  }

  protected override async write(info: PersonalInfoModel): Promise<unknown> {
    const saved = await super.write(info);
    // Runs only after a successful save, so other pages don't show details that were refused. It
    // reads `record` again instead of using `info`, which was passed in before the save.
    if (saved) await this.#showEverywhere(this.record());
    return saved;
  }

  protected changePassword(): void {
    // `returnUrl` has no leading slash, because the password page adds one.
    void this.router.navigate(['/change-password'], {
      queryParams: { returnUrl: 'setting-personal-settings' },
    });
  }

  /**
   * Updates the menu and the password page, which show these details. The stored user is updated too, or it
   * would restore the old ones.
   */
  async #showEverywhere(info: PersonalInfoModel): Promise<void> {
    // Picks only the contact fields. The record also holds texts such as goals and injuries, and
    // spreading all of it would copy those into the signed-in user and the profile.
    const { email, phone1, phone2, address, emergency_contact } = info;
    const contact = { email, phone1, phone2, address, emergency_contact };
    // Builds a new object instead of changing the current one, since a signal by default notifies
    // its readers only when the reference changes. `contact` comes last to replace the old
    // details.
    const user = new UserModel({ ...this.#state.globalState.user(), ...contact });
    this.#state.globalState.user.set(user);
    this.#storage.setUser(user);
    // `personal` may still be absent from the profile. Spreading `undefined` adds nothing, so the
    // contact details are then its only content.
    this.#state.of(profileState).personal.setting.update((profile) => ({
      ...profile,
      personal: { ...(profile['personal'] as object | undefined), ...contact },
    }));
    await this.users.refreshStorageTime(UserModel.USER_LOGINED_CODE);
  }
}
