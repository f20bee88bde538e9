import { computed, signal } from '@angular/core';
import { Guard } from '@core/feedback/guard';
import { ClientSettingsModel } from '@core/people/client-settings.model';
import { UserModel } from '@core/session/user.model';

/** Whether work in progress shows the full-screen loader or a spinner in the form's button. */
export type WorkMark = 'screen' | 'form';

export class GlobalState {
  readonly user = signal(new UserModel());
  readonly clientSettings = signal(new ClientSettingsModel());
  readonly dateFormat = signal<string | undefined>(undefined);
  readonly currencySign = signal<string | undefined>(undefined);
  /** When the user last changed something. Totals and counts reload after that. */
  readonly latestChangeTime = signal(0);
  /**
   * When a change was last refused or got no response. Lists reload after that, as their data may be out of
   * date.
   */
  readonly latestRefusalTime = signal(0);
  /**
   * When a read was last refused. Permissions and hidden pages reload after that, as the business may have
   * changed them.
   */
  readonly latestRefusedReadTime = signal(0);

  readonly #running = signal({ screen: 0, form: 0 });
  /** Whether the full-screen loader shows. */
  readonly isLoadingScreen = computed(() => this.#running().screen > 0);
  /** Whether a form is being sent: its button is disabled and shows a spinner. */
  readonly isLoading = computed(() => this.#running().form > 0);
  /** Whether the screen is covered in the brand's colour while the brand loads. */
  readonly isShowLoadingCover = signal(false);
  /** Lets only one write run at a time. */
  readonly writes = new Guard();

  /** Marks the start of some work. Call the returned function when it has finished. */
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
