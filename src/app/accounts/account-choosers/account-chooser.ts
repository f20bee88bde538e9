import { Directive, type Signal, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { addIcons } from 'ionicons';
import { checkmarkCircle, chevronForward } from 'ionicons/icons';
import { filter } from 'rxjs';
import type { Reply, ServerRecord } from '@core/data/reply';
import { PlainDirective } from '@core/pipes/plain.directive';
import { toPhotoUrl } from '@core/records/base-model-helpers';
import type { ExtraAccount, LoginResult } from '@core/session/login-result';
import type { UserSignInModel } from '@core/session/user-sign-in.model';
import { UserService } from '@core/session/user.service';
import { BasePage } from '@core/page/base-page';
import { StateService } from '@core/state/state.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';

addIcons({ checkmarkCircle, chevronForward });

/** An account to choose. `fields` are sent with the login. */
export interface AccountRow {
  readonly name: string;
  readonly fields: ServerRecord;
  readonly avatar?: {
    readonly src?: string | null;
    readonly first?: string;
    readonly last?: string;
    readonly color?: string | null;
  };
}

export interface AccountGroup {
  readonly heading?: string;
  readonly rows: readonly AccountRow[];
}

/** Imports of the template that all choosers share. */
export const CHOOSER_IMPORTS = [
  AvatarRandomComponent,
  IonContent,
  IonIcon,
  PageHeaderComponent,
  PlainDirective,
];

/** Base of the pages for people whose login opens several accounts. Each offers one kind of choice, then signs in again. */
@Directive()
export abstract class AccountChooser extends BasePage {
  readonly #navParams = inject(NavParamsService);
  readonly #nav = inject(NavController);
  readonly #state = inject(StateService);
  protected readonly users = inject(UserService);
  /** The page to return to. Read it only once, as choosing an account and going back are navigations too. */
  readonly #origin = this.#state.previousRoute;
  /** Data from the previous page. Keep a copy, as the next chooser replaces it. */
  readonly #navState = signal<Readonly<Record<string, unknown>> | null>(null);

  readonly title: string = 'Choose Your Account';
  readonly notice: string = 'You have successfully signed in!';
  readonly text: () => string = () => '';
  abstract readonly groups: Signal<readonly AccountGroup[]>;
  /** Whether the reply to the choice may require another choice. */
  protected readonly canChooseAgain: boolean = false;
  protected readonly defaultBack: string = '/authentication-login';

  constructor() {
    super();
    // After going back, the user has to enter the password again, even if they then go forward.
    this.router.events
      .pipe(
        filter((event) => event instanceof NavigationStart && event.navigationTrigger === 'popstate'),
        takeUntilDestroyed(),
      )
      .subscribe(() => (this.#navParams.state = null));
  }

  ngOnEnter(): void {
    const { state } = this.#navParams;
    if (state) this.#navState.update((previous) => ({ ...previous, ...state }));
    else if (!this.#navState()) this.#navParams.backRouter();
  }

  readonly onBack = (): void => {
    this.#navParams.state = null;
    void this.#nav.navigateBack(this.#origin || this.defaultBack);
  };

  async onselect({ fields }: AccountRow): Promise<void> {
    if (this.#state.globalState.isLoadingScreen()) return;
    const user = this.fromState<UserSignInModel | undefined>('user');
    await this.users.login((reply) => this.onLoginSuccess(reply, user), user, fields);
  }

  onLoginSuccess(reply: Reply, user?: UserSignInModel): Promise<void> {
    return this.users.handleAfterLogin(
      (reply.result ?? {}) as LoginResult,
      this.canChooseAgain ? user : null,
    );
  }

  protected fromState<T>(name: string): T {
    return this.#navState()?.[name] as T;
  }

  protected listFromState<T>(name: string): readonly T[] {
    const list = this.fromState<unknown>(name);
    return Array.isArray(list) ? (list as readonly T[]) : [];
  }
}

/** A business as a row. Its initials come from the first and the last word of its name. */
export function toBusinessRow({ id, name, photo_url, avatar_color }: ExtraAccount): AccountRow {
  const words = (name ?? '').trim().split(' ');
  return {
    name: name ?? '',
    fields: { extra_pt_id: id },
    avatar: {
      src: toPhotoUrl(photo_url),
      first: words[0],
      last: words.length > 1 ? words.at(-1) : '',
      color: avatar_color,
    },
  };
}
