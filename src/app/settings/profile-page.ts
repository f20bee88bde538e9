import { Directive, inject, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { RecordPage } from '@core/page/record-page';
import { TrainerService } from '@core/people/trainer.service';
import { profileState } from '@core/session/profile.state';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { type Organization, type PersonalDetails, type Profile, profileRequest } from './profile';

/**
 * Base of the pages about a trainer and about the business. The service stores both as one record, and each
 * page edits its part.
 */
@Directive()
export abstract class ProfilePage<T extends PersonalDetails | Organization> extends RecordPage<T> {
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);
  protected readonly users = inject(UserService);
  protected abstract readonly part: 'personal' | 'organization';
  /** The complete record when it was last loaded. */
  protected readonly profile = signal<Profile | null>(null);

  protected async read(): Promise<T> {
    const reply = await lastValueFrom(this.users.hapiGet(UserModel.GET_USER_PROFILE_REQUEST));
    const profile = payloadOf<Partial<Profile>>(reply);
    // Both parts are saved together, so a missing one would be lost.
    if (!profile.personal || !profile.organization) throw new RefusedRead('');
    this.profile.set(profile as Profile);
    return profile[this.part] as T;
  }

  protected async write(typed: T): Promise<unknown> {
    const saved = await this.storeChanges(typed, {
      send: (part) =>
        this.users.updateUserAccountSettings(
          profileRequest({ ...(this.profile() as Profile), [this.part]: part }),
        ),
      names: { first: 'First name', last: 'Last name', country_id: 'Country', phone_code: 'Calling code' },
      ok: 'Settings saved successfully!',
      refused: 'Unable to save settings',
    });
    if (saved) await this.#loader.during(() => this.showEverywhere());
    return saved;
  }

  /** The name, currency and date format are shown throughout the app. */
  protected async showEverywhere(): Promise<void> {
    this.#state.markStale(this.#state.of(profileState).personal);
    try {
      await this.users.refreshUserLogined();
      await this.#trainers.updateTrainerLoginedInStorage(this.#state.globalState.user());
    } catch {
      // The changes are saved already, and will show with the next reply.
    }
  }
}
