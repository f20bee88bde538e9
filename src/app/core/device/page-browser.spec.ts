/*
 * Checks how `PageBrowser` gets a window for an external page: from the tap, or from a second tap
 * if the first window was blocked. `window.open` returns either null or a fake window that closes
 * itself, and fake timers replace the waiting.
 */
import { TestBed } from '@angular/core/testing';
import { lastValueFrom, toArray } from 'rxjs';
import { AlertService, type Question } from '@core/feedback/alert.service';
import { PageBrowser } from './page-browser';

const SHOWN = { header: 'Sign in', page: 'the sign-in page' };
const PAGE = 'https://id.example.com/';

describe('PageBrowser', () => {
  const alert = { ask: vi.fn<(question: Question) => Promise<string>>() };
  const open = vi.spyOn(window, 'open');
  /** A window that the user closes after the page has opened. */
  const aWindow = () => {
    const page = {
      closed: false,
      opener: window as unknown,
      document: document.implementation.createHTMLDocument(),
    };
    const close = vi.fn(() => (page.closed = true));
    const location = { href: 'about:blank' };
    // Under fake timers this fires only when a test moves the clock by 1000 ms, as `watch` does
    // with its 2000.
    setTimeout(close, 1000);
    return Object.assign(page, { close, location }) as unknown as Window;
  };
  let browser: PageBrowser;

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    TestBed.configureTestingModule({ providers: [{ provide: AlertService, useValue: alert }] });
    browser = TestBed.inject(PageBrowser);
  });
  afterEach(() => vi.useRealTimers());

  const watch = async () => {
    // Resolves only when the observable completes, with every address it emitted, so closing the
    // window must end it.
    const addresses = lastValueFrom(browser.watch(PAGE, SHOWN).pipe(toArray()));
    await vi.advanceTimersByTimeAsync(2000);
    return addresses;
  };

  it('opens the page in the window from the tap', async () => {
    open.mockImplementation(aWindow);
    browser.prepare();
    browser.prepare();
    expect(await watch()).toEqual([PAGE]);
    expect(open).toHaveBeenCalledTimes(1);
    expect(alert.ask).not.toHaveBeenCalled();
  });

  it('opens a blocked window when the user taps "Open"', async () => {
    open.mockReturnValue(null);
    browser.prepare();
    alert.ask.mockImplementation(async ({ inTap }) => {
      // A window can be had only while `inTap` runs. Opening one after the answer would get null,
      // as in browsers that allow new windows only during a tap.
      open.mockImplementation(aWindow);
      inTap?.();
      open.mockReturnValue(null);
      return 'yes';
    });
    expect(await watch()).toEqual([PAGE]);
  });

  it('closes the window if there is no page to open', () => {
    const page = aWindow();
    open.mockReturnValue(page);
    browser.prepare();
    browser.giveUp();
    expect(page.close).toHaveBeenCalled();
  });
});
