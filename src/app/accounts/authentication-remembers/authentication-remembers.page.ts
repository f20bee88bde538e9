/*
 * Lists the accounts kept in the device's storage and signs in with the session id of the one that
 * is picked. Entering the page reads the storage and passes the users to #show, which fills the
 * list or, if there are none, moves on to the sign-in page. Removing an account goes through the
 * server first, then the storage, then #show again, so removing the last one also leads to the
 * sign-in page.
 */
import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { addIcons } from 'ionicons';
import { closeOutline, personAddOutline } from 'ionicons/icons';
import { MessageConstants } from '@core/constants/message.constants';
import { outcome } from '@core/data/outcome';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import type { LoginResult } from '@core/session/login-result';
import { RememberedUserModel } from '@core/session/remembered-user.model';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';
import { SignUpNavigation } from '../sign-up-navigation';

addIcons({ closeOutline, personAddOutline });

/**
 * A remembered user with the parts of the name split off by #show. The user object itself is what
 * clearRemember compares and stores.
 */
interface Account {
  readonly user: RememberedUserModel;
  readonly first?: string;
  readonly last?: string;
}

/** Accounts remembered on this device, for signing in with one tap. */
@Component({
  selector: 'app-authentication-remembers',
  imports: [AvatarRandomComponent, IonIcon, PlainDirective, SignInFrameComponent],
  templateUrl: './authentication-remembers.page.html',
  styleUrl: './authentication-remembers.page.css',
})
export default class AuthenticationRemembersPage extends BasePage {
  readonly #storage = inject(StorageService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  readonly #navigation = inject(SignUpNavigation);
  readonly #nav = inject(NavController);

  protected readonly brand = this.#state.brand;
  protected readonly accounts = signal<readonly Account[]>([]);

  /**
   * Reads the storage on each entry, so the list follows changes made elsewhere. Anything but an
   * array, such as nothing stored yet, counts as no accounts.
   */
  ngOnEnter(): void {
    const stored = this.#storage.getNativeStorage<readonly object[]>(UserModel.REMEMBER_USERS_REQUEST);
    this.#show(Array.isArray(stored) ? stored.map((user) => new RememberedUserModel(user)) : []);
  }

  async restoreRemember(user: RememberedUserModel): Promise<void> {
    // Ignores a tap while the loading screen is up, so that a second tap can't start another
    // sign-in.
    if (this.#state.globalState.isLoadingScreen()) return;
    await this.#users.restoreRememberMe(user.session_id, (reply) => this.restoreRememberSuccess(reply));
  }

  async restoreRememberSuccess(reply: Reply): Promise<void> {
    // The reply's own error is shown if it has one, otherwise a general message. handleAfterLogin
    // runs only for a successful reply.
    const { done, error } = outcome(reply, 'result');
    if (!done) return this.#toast.danger(error || MessageConstants.CLIENT_ERROR_MESSAGE);
    return this.#users.handleAfterLogin(this.#users.stripData<LoginResult>(reply));
  }

  async clearRemember(user: RememberedUserModel): Promise<void> {
    const done = await this.#writes.runWrite({ send: () => this.#users.clearRememberMe(user.session_id) });
    // If the server didn't forget the session, the account stays in both the storage and the list.
    if (!done) return;
    // Compares objects, not ids, so the user must be one that the list holds. A copy with the same
    // session id would remove nothing.
    const remaining = this.accounts()
      .map((account) => account.user)
      .filter((other) => other !== user);
    this.#storage.setNativeStorage(UserModel.REMEMBER_USERS_REQUEST, remaining);
    this.#show(remaining);
  }

  async gotoSignIn(): Promise<void> {
    await this.#nav.navigateForward('/authentication-login');
  }

  readonly gotoSignUp = (): Promise<void> => this.#navigation.gotoSignUp();

  #show(users: readonly RememberedUserModel[]): void {
    // Replaces the current URL. The code below still runs and empties the list.
    if (!users.length) void this.#nav.navigateRoot('/authentication-login', { replaceUrl: true });
    this.accounts.set(
      users.map((user) => {
        // Only the first two words count: "Ann Lee Smith" gives "Ann" and "Lee". Without a name,
        // first is an empty string and last is undefined.
        const [first, last] = (user.name ?? '').split(' ');
        return { user, first, last };
      }),
    );
  }
}
