import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Observable, type Subscriber, distinctUntilChanged, throwError } from 'rxjs';

/** How often a window's address is looked at; nothing tells when it changes. */
const LOOK_INTERVAL = 100;

/** The browser lets a page open windows only right after a tap, if at all. */
export class WindowBlocked extends Error {}

/** Shows pages of others over the app and watches where they lead. */
@Injectable({ providedIn: 'root' })
export class PageBrowser {
  /**
   * Opens the page and gives every address that is loaded from then on. The stream completes when the user closes the
   * page; whoever leaves the stream closes it. A plain browser shows the addresses of the app's own origin only.
   */
  open(address: string): Observable<string> {
    if (!/^https?:\/\//i.test(address)) return throwError(() => new Error('Not a web page'));
    return new Observable<string>((addresses) =>
      Capacitor.isPluginAvailable('InAppBrowser') && Capacitor.isNativePlatform()
        ? openOnPhone(address, addresses)
        : openWindow(address, addresses),
    ).pipe(distinctUntilChanged());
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

function openWindow(address: string, addresses: Subscriber<string>): (() => void) | undefined {
  const page = window.open('', '_blank');
  if (!page) {
    addresses.error(new WindowBlocked('The browser has blocked the window'));
    return undefined;
  }
  // A page of others has no business with the app's own window.
  page.opener = null;
  page.location.href = address;
  const timer = setInterval(() => {
    if (page.closed) return addresses.complete();
    const current = readAddress(page);
    if (current) addresses.next(current);
  }, LOOK_INTERVAL);
  return () => {
    clearInterval(timer);
    page.close();
  };
}

/** The address of a page of another origin can't be read, and a new window starts out blank. */
function readAddress({ location }: Window): string | null {
  try {
    return location.href === 'about:blank' ? null : location.href;
  } catch {
    return null;
  }
}
