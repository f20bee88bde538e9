/*
 * Drives the bank account form through its rendered inputs and onSubmit, with fakes for the
 * toasts, popups and requests. Each bank lookup adds a Subject that a test answers by its index,
 * so replies can arrive late, out of order or after the form is gone. By default popups are
 * confirmed and saving succeeds at once, so whether an account is stored depends on the form's own
 * checks.
 */
import { TestBed } from '@angular/core/testing';
import { Subject, of } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { GatewayRequests } from '../gateway-requests';
import { PaymentGatewayGocardlessControlsComponent } from './gocardless-controls.component';

/**
 * The ë in the name lies outside the letters that the form accepts, which matters only where the
 * name is shown.
 */
const settings = {
  scheme: 'becs',
  account_number_text: 'Number',
  account_holder_name: 'Zoë',
  email: 'a@example.com',
};

describe('PaymentGatewayGocardlessControlsComponent', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  const modal = { openModal: vi.fn() };
  // One entry for each bank lookup, in the order in which they were requested.
  const replies: Subject<Reply>[] = [];
  const gateway = {
    getGoCardlessBankName: vi.fn(() => {
      replies.push(new Subject<Reply>());
      return replies.at(-1);
    }),
    saveGocardlessCard: vi.fn(() => of({ message: 'a', result: { a: { success: true } } })),
  };

  beforeEach(() => {
    // The fakes and the list of replies are shared by all tests, so leftovers from an earlier test
    // would shift the call counts and indexes.
    vi.clearAllMocks();
    replies.length = 0;
    modal.openModal.mockResolvedValue('confirmed');
    TestBed.configureTestingModule({
      providers: [
        { provide: ToastService, useValue: toast },
        { provide: ModalService, useValue: modal },
        { provide: GatewayRequests, useValue: gateway },
      ],
    });
  });

  async function open(inputs: object = {}) {
    const fixture = TestBed.createComponent(PaymentGatewayGocardlessControlsComponent);
    const show = async (changes: object) => {
      for (const [name, value] of Object.entries(changes)) fixture.componentRef.setInput(name, value);
      await fixture.whenStable();
    };
    await show({ clientId: '9', settings, ...inputs });
    const page = fixture.nativeElement as HTMLElement;
    // Fills only the empty inputs, so prefilled values such as the email stay. Setting the value
    // alone isn't enough, as listeners react to the event.
    for (const input of page.querySelectorAll('input'))
      if (!input.value) {
        // Three digits fit the mask of either BSB half.
        input.value = '123';
        input.dispatchEvent(new Event('input'));
      }
    await fixture.whenStable();
    return { fixture, page, show, form: fixture.componentInstance };
  }
  // The form waits with lastValueFrom, which resolves only on completion, so next alone would
  // leave it hanging.
  const answer = (at: number, bank_name?: string) => {
    replies[at].next({ message: 'a', result: { a: { bank_name } } });
    replies[at].complete();
  };

  it('uses only the latest bank lookup', async () => {
    const { form } = await open();
    // Two taps before any reply start two lookups. The second makes the first outdated, so the
    // first resolves to false although its reply comes last.
    const taps = [form.onSubmit(), form.onSubmit()];
    answer(1, 'Newest');
    answer(0, 'Late');
    expect(await Promise.all(taps)).toEqual([false, true]);
    expect(modal.openModal).toHaveBeenCalledExactlyOnceWith(
      expect.anything(),
      expect.objectContaining({ bankName: 'Newest' }),
      'modal-popup',
    );
    expect(gateway.saveGocardlessCard).toHaveBeenCalledOnce();
  });

  it('clears the form for another client, and ignores lookups after closing', async () => {
    const { fixture, form, page, show } = await open();
    const firstSubmit = form.onSubmit();
    // The settings change while the lookup is pending, so its reply must not lead to a popup.
    await show({ settings: { ...settings, email: 'b@example.com' } });
    answer(0);
    expect(await firstSubmit).toBe(false);
    // The inputs are the two BSB halves, the number and the email. The typed 123 is gone from the
    // first three.
    expect([...page.querySelectorAll('input')].map(({ value }) => value)).toEqual([
      '',
      '',
      '',
      'b@example.com',
    ]);

    const other = await open();
    const closed = other.form.onSubmit();
    other.fixture.destroy();
    // The first form's lookup took index 0, so this form's is at 1.
    answer(1);
    expect(await closed).toBe(false);
    expect(modal.openModal).not.toHaveBeenCalled();
    fixture.destroy();
  });

  it.each([
    [true, 'The account holder name is incorrect', 0],
    [false, undefined, 1],
  ])('checks the account holder name if it is shown: %s', async (show_account_holder_name, error, saved) => {
    // The scheme ach has no bank lookup, so onSubmit finishes without a reply from the test.
    const { form } = await open({ settings: { ...settings, scheme: 'ach', show_account_holder_name } });
    expect(await form.onSubmit()).toBe(!error);
    // Without a toast there is no first call, which gives undefined as the second case expects.
    expect(toast.danger.mock.calls[0]?.[0]).toBe(error);
    expect(gateway.saveGocardlessCard).toHaveBeenCalledTimes(saved);
  });

  it('shows a stored mandate without inputs', async () => {
    const stored = {
      bsb1: '062',
      bsb2: '104',
      account_number: '****11',
      next_possible_charge_date: '27/12/2026',
    };
    const { page } = await open({
      settings: { ...settings, ...stored, bank_name: 'Harbour' },
      isOnlyView: true,
    });
    expect(page.querySelectorAll('input')).toHaveLength(0);
    // Collapses the template's line breaks and indents, which could otherwise split the expected
    // texts.
    const text = page.textContent.replace(/\s+/g, ' ');
    for (const part of ['062 – 104', '****11', 'Earliest charge date: 27/12/2026', 'Bank name: Harbour'])
      expect(text).toContain(part);
  });
});
