/*
 * Checks that a failed sign-in to a new account ends on the login page with one toast that tells
 * why. The stub of `login` either passes a rejected reply to its callback or calls `onError`, and
 * fake timers skip the wait before it.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { Reply } from '@core/data/reply';
import { UserService } from '@core/session/user.service';
import { SignUpNavigation } from './sign-up-navigation';

it.each<[string, Reply | undefined, string]>([
  [
    'login rejected',
    { message: 'Your trainer has to let you in first.', error: true, result: undefined },
    'danger',
  ],
  ['no reply', undefined, 'info'],
])("explains why a new client isn't signed in: %s", async (_, reply, kind) => {
  vi.useFakeTimers();
  const login = vi.fn((callback, _user, _extra, onError) => (reply ? callback(reply) : onError()));
  const nav = { navigateRoot: vi.fn(async () => true) };
  const toast = { danger: vi.fn(), info: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: UserService, useValue: { login } },
      { provide: NavController, useValue: nav },
      { provide: ToastService, useValue: toast },
      { provide: ModalService, useValue: {} },
    ],
  });
  void TestBed.inject(SignUpNavigation).signIn('a@b.co', 'a-secret', '9');
  // `signIn` waits 1000 ms before it calls `login`. The async variant also lets promises settle,
  // so the navigation and the toast are done afterwards.
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  // The chosen business has to go out in the third argument, which overrides the brand's id.
  expect(login.mock.calls[0]?.[2]).toEqual({ diff_account_id: '9' });
  expect(nav.navigateRoot).toHaveBeenCalledWith('/authentication-login');
  expect(toast[kind as keyof typeof toast]).toHaveBeenCalledExactlyOnceWith(
    reply?.message ?? 'Your account has been created. Please sign in.',
  );
});
