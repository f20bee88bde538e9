import { signal } from '@angular/core';
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { UserModel } from '@core/session/user.model';

export class GlobalState {
  readonly user = signal(new UserModel());
  readonly clientSettings = signal(new ClientSettingsModel());
  readonly dateFormat = signal<string | undefined>(undefined);
  readonly currencySign = signal<string | undefined>(undefined);
  /** The one switch of the full-screen loader. */
  readonly isLoadingScreen = signal(false);
  /** A form is being submitted: its button is disabled and shows a spinner. */
  readonly isLoading = signal(false);
  /** The brand-coloured cover under the loader, while the brand loads. */
  readonly isShowLoadingCover = signal(false);
}
