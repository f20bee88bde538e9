import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Observable, type Subscriber, distinctUntilChanged, throwError } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';

/** How often to check a window's URL, in milliseconds, as there is no event for changes. */
const LOOK_INTERVAL = 100;

/** The browser has blocked the window, and the user decided not to open it. */
export class WindowBlocked extends Error {}

/**
 * Texts for the question that appears if the browser has blocked the window. `page` names what would open,
 * such as "the sign-in page".
 */
export interface BlockedWindowTexts {
  readonly header: string;
  readonly page: string;
}

/** Don't use `document.write`, as it would give the window the app's own URL. */
function fillEmpty({ document }: Window): void {
  document.title = 'One moment…';
  document.head.innerHTML += '<meta name="viewport" content="width=device-width">';
  document.body.innerHTML =
    '<p style="margin-top: 40vh; font: 17px system-ui; text-align: center">One moment…';
}

const isWebPage = (address: string) => /^https?:\/\//i.test(address);
const isOnPhone = () => Capacitor.isPluginAvailable('InAppBrowser') && Capacitor.isNativePlatform();

/**
 * Shows pages of other websites, such as for signing in or paying. Browsers only open windows during a tap,
 * so if the URL must be loaded first, call `prepare` in the handler of the tap, and `giveUp` if there is no
 * URL.
 */
@Injectable({ providedIn: 'root' })
export class PageBrowser {
  readonly #alert = inject(AlertService);
  /** The window that was opened in advance and has no URL yet. */
  #window: Window | null = null;

  readonly prepare = (): void => {
    if (isOnPhone() || (this.#window && !this.#window.closed)) return;
    this.#window = window.open('', '_blank');
    if (this.#window) fillEmpty(this.#window);
  };

  giveUp(): void {
    this.#window?.close();
    this.#window = null;
  }

  /** Opens a page that the user closes again. */
  async show(address: string, shown: BlockedWindowTexts): Promise<void> {
    if (!isWebPage(address)) return this.giveUp();
    if (isOnPhone()) {
      const { InAppBrowser } = await import('@capgo/inappbrowser');
      await InAppBrowser.open({ url: address });
      return;
    }
    const page = await this.#getWindow(shown).catch(() => null);
    if (page) openAddress(page, address);
  }

  /**
   * Opens a page and returns each URL that it loads. The observable completes when the user closes the page,
   * and unsubscribing closes it. In a browser, only URLs of the app's own domain are visible.
   */
  watch(address: string, shown: BlockedWindowTexts): Observable<string> {
    if (!isWebPage(address)) {
      this.giveUp();
      return throwError(() => new Error('Not a web page'));
    }
    return new Observable<string>((addresses) =>
      isOnPhone() ? openOnPhone(address, addresses) : this.#watchInBrowser(address, shown, addresses),
    ).pipe(distinctUntilChanged());
  }

  #watchInBrowser(address: string, shown: BlockedWindowTexts, addresses: Subscriber<string>): () => void {
    let page: Window | undefined;
    const timer = setInterval(() => {
      if (page?.closed) return addresses.complete();
      const current = page && readAddress(page);
      if (current) addresses.next(current);
    }, LOOK_INTERVAL);
    this.#getWindow(shown).then(
      (taken) => {
        page = taken;
        if (addresses.closed) page.close();
        else openAddress(page, address);
      },
      (error: unknown) => addresses.error(error),
    );
    return () => {
      clearInterval(timer);
      page?.close();
    };
  }

  /**
   * Returns the window opened by `prepare`. If the browser has blocked it, asks the user, as it can open
   * during the tap on "Open".
   */
  async #getWindow({ header, page }: BlockedWindowTexts): Promise<Window> {
    const message = `Your browser has blocked ${page}. Please allow it to open.`;
    while (!this.#window) {
      const question = { header, message, yes: 'Open', no: 'Cancel', inTap: this.prepare };
      if ((await this.#alert.ask(question)) !== 'yes') throw new WindowBlocked(message);
    }
    const taken = this.#window;
    this.#window = null;
    return taken;
  }
}

function openOnPhone(address: string, addresses: Subscriber<string>): () => void {
  let isOpen = true;
  const opened = (async () => {
    const { InAppBrowser, ToolBarType } = await import('@capgo/inappbrowser');
    const listeners = await Promise.all([
      InAppBrowser.addListener('urlChangeEvent', ({ url }) => addresses.next(url)),
      InAppBrowser.addListener('closeEvent', () => {
        isOpen = false;
        addresses.complete();
      }),
    ]);
    // With an empty title, the bar shows the website's name.
    await InAppBrowser.openWebView({ url: address, title: '', toolbarType: ToolBarType.NAVIGATION });
    return async () => {
      await Promise.all(listeners.map((listener) => listener.remove()));
      if (isOpen) await InAppBrowser.close();
    };
  })();
  opened.catch((error: unknown) => addresses.error(error));
  return () => void opened.then((close) => close()).catch((error: unknown) => console.error(error));
}

function openAddress(page: Window, address: string): void {
  // The user has already closed the window.
  if (page.closed) return;
  // Other websites must not have access to the app's window.
  page.opener = null;
  page.location.href = address;
}

/**
 * Returns null for pages of another domain, whose URL can't be read, and for new windows, which start blank.
 */
function readAddress({ location }: Window): string | null {
  try {
    return location.href === 'about:blank' ? null : location.href;
  } catch {
    return null;
  }
}
