import { Injectable, inject } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { releaseWindow } from '@core/page/held-window';
import { AlertService } from './alert.service';
import { Guard } from './guard';
import { ToastService } from './toast.service';

/** Each browser has its own words for a file of the app that it couldn't load. */
const WORDS = /dynamically imported module|importing a module script|valid javascript mime type/i;
const LOADED_KEY = 'korvanta_loaded_anew';
/** So soon after the last time it wouldn't help either. */
const IN_VAIN = 60_000;
const FIELDS = 'input:not([type=search]), textarea, select, [contenteditable=true]';

export const isChunkLoadError = (error: unknown): boolean =>
  error instanceof TypeError && WORDS.test(error.message);

/**
 * Pages and large forms are fetched when they are needed. Without a network nothing comes, nor does a file that a newer build
 * has replaced: then the app has to be loaded anew.
 */
@Injectable({ providedIn: 'root' })
export class ChunkLoadErrors {
  readonly #alert = inject(AlertService);
  readonly #toast = inject(ToastService);
  readonly #telling = new Guard();
  #hasFailed = false;

  /** Says why something didn't open, and loads the app anew if that helps. `address` is where the user was going. */
  async tell(address = location.href): Promise<void> {
    await this.#telling.run(async () => {
      const fault = await this.#faultNow();
      if (fault) return this.#toast.danger(fault);
      if (!(await this.#mayLoad())) return;
      sessionStorage.setItem(LOADED_KEY, `${Date.now()}`);
      // It might give the old files again.
      const workers = (await navigator.serviceWorker?.getRegistrations()) ?? [];
      await Promise.all(workers.map((worker) => worker.unregister()));
      releaseWindow();
      if (address === location.href) location.reload();
      else location.assign(address);
    });
  }

  /** Nothing when the app has to be loaded anew. */
  async #faultNow(): Promise<string> {
    const start = await fetch(`${document.baseURI}?ngsw-bypass`, { cache: 'no-store' })
      .then((reply) => (reply.ok ? reply.text() : ''))
      .catch(() => '');
    if (!start) return MessageConstants.SERVER_ERROR_MESSAGE;
    const build = document.querySelector('script[type=module]')?.getAttribute('src') ?? '';
    // Some browsers ask for a file only once. Nobody sees that but by another try.
    const mayHelp = start.includes(build) && !this.#hasFailed;
    this.#hasFailed = true;
    const isInVain = Date.now() - Number(sessionStorage.getItem(LOADED_KEY)) < IN_VAIN;
    return mayHelp || isInVain ? MessageConstants.CLIENT_ERROR_MESSAGE : '';
  }

  /** Who may have typed something is asked. */
  async #mayLoad(): Promise<boolean> {
    if (!document.querySelector(FIELDS)) return true;
    const header = 'Load the app anew?';
    const message = 'Only then can this be opened. What you have not saved would be lost.';
    return this.#alert.ask({ header, message, yes: 'Load anew', no: 'Not now' }).then(
      (answer) => answer === 'yes',
      // What questions need may be lost as well.
      () => confirm(`${header}\n${message}`),
    );
  }
}
