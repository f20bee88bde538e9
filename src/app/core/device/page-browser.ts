import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Observable, type Subscriber, distinctUntilChanged, throwError } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';

/** How often a window's address is looked at; nothing tells when it changes. */
const LOOK_INTERVAL = 100;

/** The browser let no window open, and the user wants none by now. */
export class WindowBlocked extends Error {}

/** For the question that comes when the browser has blocked the window: what is shown there, such as "the sign-in page". */
export interface Shown {
  readonly header: string;
  readonly page: string;
}

/** Written as elements: `document.write` would give the window the app's own address. */
function fillEmpty({ document }: Window): void {
  document.title = 'One moment…';
  document.head.innerHTML += '<meta name="viewport" content="width=device-width">';
  document.body.innerHTML =
    '<p style="margin-top: 40vh; font: 17px system-ui; text-align: center">One moment…';
}

const isWebPage = (address: string) => /^https?:\/\//i.test(address);
const isOnPhone = () => Capacitor.isPluginAvailable('InAppBrowser') && Capacitor.isNativePlatform();

/**
 * Shows pages of others over the app. Browsers open a window only inside a tap. Who has to ask the service for the address
 * first calls `prepare` in the tap itself, and `giveUp` when there is none.
 */
@Injectable({ providedIn: 'root' })
export class PageBrowser {
  readonly #alert = inject(AlertService);
  /** It waits for its address. */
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

  /** Opens the page, and leaves it to the user. */
  async show(address: string, shown: Shown): Promise<void> {
    if (!isWebPage(address)) return this.giveUp();
    if (isOnPhone()) {
      const { InAppBrowser } = await import('@capgo/inappbrowser');
      await InAppBrowser.open({ url: address });
      return;
    }
    const page = await this.#take(shown).catch(() => null);
    if (page) lead(page, address);
  }

  /**
   * Opens the page and gives every address that is loaded from then on. The stream completes when the user closes the
   * page; whoever leaves the stream closes it. A plain browser shows the addresses of the app's own origin only.
   */
  watch(address: string, shown: Shown): Observable<string> {
    if (!isWebPage(address)) {
      this.giveUp();
      return throwError(() => new Error('Not a web page'));
    }
    return new Observable<string>((addresses) =>
      isOnPhone() ? openOnPhone(address, addresses) : this.#follow(address, shown, addresses),
    ).pipe(distinctUntilChanged());
  }

  #follow(address: string, shown: Shown, addresses: Subscriber<string>): () => void {
    let page: Window | undefined;
    const timer = setInterval(() => {
      if (page?.closed) return addresses.complete();
      const current = page && readAddress(page);
      if (current) addresses.next(current);
    }, LOOK_INTERVAL);
    this.#take(shown).then(
      (taken) => {
        page = taken;
        if (addresses.closed) page.close();
        else lead(page, address);
      },
      (error: unknown) => addresses.error(error),
    );
    return () => {
      clearInterval(timer);
      page?.close();
    };
  }

  /** The prepared window. Where the browser has blocked it, the user's answer is the tap that opens it. */
  async #take({ header, page }: Shown): Promise<Window> {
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
    // With an empty title the bar shows whose page it is.
    await InAppBrowser.openWebView({ url: address, title: '', toolbarType: ToolBarType.NAVIGATION });
    return async () => {
      await Promise.all(listeners.map((listener) => listener.remove()));
      if (isOpen) await InAppBrowser.close();
    };
  })();
  opened.catch((error: unknown) => addresses.error(error));
  return () => void opened.then((close) => close()).catch((error: unknown) => console.error(error));
}

function lead(page: Window, address: string): void {
  // Closed by the user meanwhile.
  if (page.closed) return;
  // A page of others has no business with the app's own window.
  page.opener = null;
  page.location.href = address;
}

/** The address of a page of another origin can't be read, and a new window starts out blank. */
function readAddress({ location }: Window): string | null {
  try {
    return location.href === 'about:blank' ? null : location.href;
  } catch {
    return null;
  }
}
