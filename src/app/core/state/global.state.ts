import { computed, signal } from '@angular/core';
import { Guard } from '@core/feedback/guard';
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { UserModel } from '@core/session/user.model';

/** How work in progress shows: as the loader over the whole screen, or as a spinner in the button of its form. */
export type WorkMark = 'screen' | 'form';

export class GlobalState {
  readonly user = signal(new UserModel());
  readonly clientSettings = signal(new ClientSettingsModel());
  readonly dateFormat = signal<string | undefined>(undefined);
  readonly currencySign = signal<string | undefined>(undefined);
  /** When the user last changed something: figures that count everything are asked for again after that. */
  readonly lastestChangeTime = signal(0);
  /** When a change was last refused, or never answered. What it was about may be another by now, or gone. */
  readonly lastestRefusalTime = signal(0);
  /** When it last refused to tell something. The business may have hidden the page since it was opened. */
  readonly lastestRefusedRead = signal(0);

  readonly #running = signal({ screen: 0, form: 0 });
  /** Something runs under the full-screen loader. */
  readonly isLoadingScreen = computed(() => this.#running().screen > 0);
  /** A form is being submitted: its button is disabled and shows a spinner. */
  readonly isLoading = computed(() => this.#running().form > 0);
  /** The brand-coloured cover under the loader, while the brand loads. */
  readonly isShowLoadingCover = signal(false);
  /** The user does one thing at a time. */
  readonly writes = new Guard();

  /** Begins a piece of work, which ends when what this returns is called, or with the session. */
  begin(mark: WorkMark = 'screen'): () => void {
    const add = (count: number) =>
      this.#running.update((running) => ({ ...running, [mark]: running[mark] + count }));
    let own = 1;
    add(own);
    return () => {
      add(-own);
      own = 0;
    };
  }
}
