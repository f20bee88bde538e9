import { Injectable, inject } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { releaseWindow } from '@core/page/held-window';
import { AlertService } from './alert.service';
import { Guard } from './guard';
import { ToastService } from './toast.service';

/** Parts of the error messages of different browsers if a file of the app can't be loaded. */
const ERROR_MESSAGES = /dynamically imported module|importing a module script|valid javascript mime type/i;
const LOADED_KEY = 'korvanta_loaded_anew';
/** Reloading again so soon wouldn't help. */
const RELOAD_PAUSE = 60_000;
const FIELDS = 'input:not([type=search]), textarea, select, [contenteditable=true]';

export const isChunkLoadError = (error: unknown): boolean =>
  error instanceof TypeError && ERROR_MESSAGES.test(error.message);

/**
 * Handles errors in loading parts of the app, which are only downloaded when needed. This fails without a
 * network, and also after an update has replaced the files: then the app must be reloaded.
 */
@Injectable({ providedIn: 'root' })
export class ChunkLoadErrors {
  readonly #alert = inject(AlertService);
  readonly #toast = inject(ToastService);
  readonly #guard = new Guard();
  #hasFailed = false;

  /**
   * Tells the user why something didn't open, and reloads the app if that helps. `address` is the page to
   * open after that.
   */
  async tell(address = location.href): Promise<void> {
    await this.#guard.run(async () => {
      const message = await this.#findError();
      if (message) return this.#toast.danger(message);
      if (!(await this.#canReload())) return;
      sessionStorage.setItem(LOADED_KEY, `${Date.now()}`);
      // The service worker could serve the old files again.
      const workers = (await navigator.serviceWorker?.getRegistrations()) ?? [];
      await Promise.all(workers.map((worker) => worker.unregister()));
      releaseWindow();
      if (address === location.href) location.reload();
      else location.assign(address);
    });
  }

  /** Returns the error message, or "" if the app must be reloaded. */
  async #findError(): Promise<string> {
    const start = await fetch(`${document.baseURI}?ngsw-bypass`, { cache: 'no-store' })
      .then((reply) => (reply.ok ? reply.text() : ''))
      .catch(() => '');
    if (!start) return MessageConstants.SERVER_ERROR_MESSAGE;
    const build = document.querySelector('script[type=module]')?.getAttribute('src') ?? '';
    // Some browsers never request a failed file again. The only way to find out is to let the user try once
    // more.
    const mayHelp = start.includes(build) && !this.#hasFailed;
    this.#hasFailed = true;
    const hasJustReloaded = Date.now() - Number(sessionStorage.getItem(LOADED_KEY)) < RELOAD_PAUSE;
    return mayHelp || hasJustReloaded ? MessageConstants.CLIENT_ERROR_MESSAGE : '';
  }

  /** Asks first if the user may have typed something. */
  async #canReload(): Promise<boolean> {
    if (!document.querySelector(FIELDS)) return true;
    const header = 'Reload the app?';
    const message = "This can't be opened until you reload the app. Most forms keep what you've entered.";
    return this.#alert.ask({ header, message, yes: 'Reload', no: 'Not now' }).then(
      (answer) => answer === 'yes',
      // The code for dialogs may have failed to load too.
      () => confirm(`${header}\n${message}`),
    );
  }
}
