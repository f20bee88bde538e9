import { Directive, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { overCurrent } from '@core/data/over-current';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { RecordPage } from '@core/page/record-page';
import { TrainerService } from '@core/people/trainer.service';
import { profileState } from '@core/session/profile.state';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { type Profile, profileRequest } from './profile';

/**
 * Base of the two pages about a trainer and the business, which the service stores as one record: each changes its part.
 */
@Directive()
export abstract class ProfilePage<T extends object> extends RecordPage<T> {
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);
  protected readonly users = inject(UserService);

  protected async readProfile(): Promise<Profile> {
    const profile = payloadOf<Partial<Profile>>(await lastValueFrom(this.#getProfile()));
    // Saved without its other half, the profile would lose it.
    if (!profile.personal || !profile.organization) throw new RefusedRead('');
    return profile as Profile;
  }

  protected async storeProfile(change: (profile: Profile) => Profile): Promise<unknown> {
    const saved = await this.store({
      send: () =>
        overCurrent<Profile>(
          this.#getProfile(),
          ({ personal, organization }) => Boolean(personal && organization),
          (profile) => this.users.updateUserAccountSettings(profileRequest(change(profile))),
        ),
      ok: 'Settings saved successfully!',
      refused: 'Unable to save settings',
    });
    if (saved) await this.#loader.during(() => this.showEverywhere());
    return saved;
  }

  /** The name, the currency and the looks of dates show all over the app. */
  protected async showEverywhere(): Promise<void> {
    this.#state.markStale(this.#state.of(profileState).personal);
    try {
      await this.users.refreshUserLogined();
      await this.#trainers.updateTrainerLoginedInStorage(this.#state.globalState.user());
    } catch {
      // It has been stored all the same, and shows with the next reply.
    }
  }

  #getProfile() {
    return this.users.hapiGet(UserModel.GET_USER_PROFILE_REQUEST);
  }
}
