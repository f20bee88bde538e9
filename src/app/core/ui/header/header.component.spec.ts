/*
 * Runs the header against a fake server and a fixed clock, to check when it asks for the number of
 * unread messages. Every header shares the state in `messagingState`, so a new header stands for
 * the next visit to a page.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { setClock } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { HeaderComponent } from './header.component';
import { messagingState } from './messaging.state';

describe('HeaderComponent', () => {
  afterEach(() => setClock());

  it('counts unread messages every five minutes, and again after a failure', async () => {
    setClock('2026-03-05 09:00');
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClientTesting(),
        { provide: ToastService, useValue: { danger: vi.fn() } },
        { provide: ModalService, useValue: {} },
      ],
    });
    const http = TestBed.inject(HttpTestingController);
    const { unread, lastestUpdateUnread } = TestBed.inject(StateService).of(messagingState);
    // The constructor already asks for the number, so this second call must be dropped while the
    // first is loading. That is why one request is expected, not two.
    const enter = () => {
      const header = TestBed.createComponent(HeaderComponent).componentInstance;
      void header.checkUnreadExpired();
      return http.match(({ url }) => url.endsWith('/data/get/unread_messages/'));
    };
    // A timeout runs after the pending promises, so `finally` has ended the loading before the
    // next header asks.
    const settle = () => new Promise((resolve) => setTimeout(resolve));

    const [failing, ...others] = enter();
    expect(others).toHaveLength(0);
    failing.flush(null, { status: 500, statusText: 'x' });
    await settle();

    const [asked] = enter();
    asked.flush({ message: 'unread_messages', result: { unread_messages: 3 } });
    await settle();
    expect(unread()).toBe(3);

    setClock('2026-03-05 09:05');
    // Exactly five minutes after the load at 09:00 the number still counts as fresh; at 09:06 it
    // has expired.
    expect(enter()).toHaveLength(0);
    setClock('2026-03-05 09:06');
    const [late] = enter();
    // The user reads a message before the number arrives, which still includes it.
    lastestUpdateUnread.set(0);
    late.flush({ message: 'unread_messages', result: { unread_messages: 3 } });
    await settle();
    // The time was 0 instead of the remembered 09:00 when the answer came, so it stayed 0 and the
    // number is loaded again.
    expect(enter()).toHaveLength(1);
  });
});
