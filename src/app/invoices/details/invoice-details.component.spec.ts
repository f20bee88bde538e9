/*
 * Tests the invoice modal through its page and its action menu, with all services replaced by
 * mocks. The `open` helper renders the modal and returns functions that press buttons and run menu
 * actions by name. Tests often change what `getInvoice` returns after opening, to show that an
 * action works with the invoice as it is then and not as it was passed in.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { of } from 'rxjs';
import { WriteService } from '@core/data/write.service';
import { DownloadService } from '@core/device/download.service';
import { ModalService } from '@core/feedback/modal.service';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { InvoiceModel, InvoicePreviewModel } from '../invoice.model';
import { InvoiceService } from '../invoice.service';
import { InvoiceDetailsComponent } from './invoice-details.component';

/**
 * Serves both as the invoice passed in and as the server's default reply. With a total of 100 and
 * nothing paid, it has an amount due, so a payment can be assigned.
 */
const row = { id: '1001', number: 'NT-1001', client_id: '7', total: 100, status: 'Not paid' };

describe('InvoiceDetailsComponent', () => {
  const dismiss = vi.fn();
  const runWrite = vi.fn();
  const openModal = vi.fn();
  const openMenu = vi.fn();
  const getPreview = vi.fn();
  const getInvoicePayments = vi.fn();
  const getInvoice = vi.fn();

  beforeEach(() => {
    // The mocks are shared by all tests, so their calls and replies have to be reset first. The
    // default replies are then set again below.
    vi.resetAllMocks();
    getPreview.mockReturnValue(of(new InvoicePreviewModel({ view: '<p>Training</p>', status: 'not_paid' })));
    getInvoicePayments.mockReturnValue(of([]));
    getInvoice.mockReturnValue(of(row));
    const mock = (provide: unknown, useValue: object) => ({ provide, useValue });
    TestBed.configureTestingModule({
      providers: [
        mock(IonModalToken, { dismiss }),
        mock(ActionMenuService, { open: openMenu }),
        mock(DownloadService, {}),
        mock(InvoiceService, { getPreview, getInvoicePayments, getInvoice }),
        mock(ModalService, { openModal }),
        mock(WriteService, { runWrite }),
      ],
    });
  });

  async function open(inputs: Record<string, unknown> = {}) {
    const fixture = TestBed.createComponent(InvoiceDetailsComponent);
    fixture.componentRef.setInput('invoice', new InvoiceModel(row));
    // Set after the default invoice, so a test can replace it by passing its own `invoice`.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    const press = (selector: string) => page.querySelector<HTMLElement>(selector)?.click();
    const menu = () => {
      press('[aria-label=Actions]');
      // The menu itself is mocked and nothing is displayed. The actions are taken from the second
      // argument of the latest call that opened it.
      const actions: readonly MenuAction[] = openMenu.mock.lastCall?.[1];
      // An action is hidden only by an explicit false, so one without `isShown` counts as shown.
      return actions.filter(({ isShown }) => isShown !== false);
    };
    // Opens the menu anew each time, so that the actions fit the current state. A name that isn't
    // in the menu does nothing, so a test has to check an effect of the action.
    const act = async (name: string) => {
      await menu()
        .find(({ text }) => text === name)
        ?.act();
      await fixture.whenStable();
    };
    return { page, press, menu, act };
  }

  // Each row lists the actions taken and the change with which the modal then closes. Sending an
  // email after assigning a payment still reports `update_invoice`, so the lesser change doesn't
  // replace the greater one. Without any action, no change is reported.
  it.each([
    [[], undefined],
    [['Email to client'], 'email_invoice'],
    [['Remove Invoice'], 'delete_invoice'],
    [['Edit Invoice'], 'update_invoice'],
    [['Assign payment', 'Email to client'], 'update_invoice'],
    [['Edit Invoice', 'Remove Invoice'], 'update_invoice'],
  ])('after the actions %j, the modal closes with the change %s', async (actions, action) => {
    const { press, act } = await open();
    openModal.mockResolvedValue({ role: 'updated', id: '1001' });
    runWrite.mockResolvedValue({ success: true, details: [{ is_sent: true, status: 'Emailed' }] });
    for (const name of actions) await act(name);
    // An action may already have closed the modal. The back button is pressed only if it hasn't,
    // since exactly one dismissal is expected.
    if (!dismiss.mock.calls.length) press('.back');
    await vi.waitFor(() => expect(dismiss).toHaveBeenCalledTimes(1));
    const [change] = dismiss.mock.lastCall ?? [];
    expect(change?.action).toBe(action);
  });

  it.each([
    [90, 'Ada will then owe 90.00.'],
    [-5, 'Ada will then have 5.00 in credit.'],
    [0, 'Ada will then owe nothing.'],
    [undefined, undefined],
  ])('shows what the client will owe before an invoice is removed: %s', async (owing_without, said) => {
    const { act } = await open();
    // Changed after opening, so the sentence can only come from the invoice that is requested when
    // the removal is chosen.
    getInvoice.mockReturnValue(of({ ...row, client_name: 'Ada', owing_without }));
    await act('Remove Invoice');
    // The second line of the confirmation holds the sentence. Without `owing_without` there is no
    // such line, and `text` is undefined.
    const [, text] = runWrite.mock.lastCall?.[0].ask.message.split('<br/>') ?? [];
    expect(text).toBe(said);
  });

  it('offers no payment for an invoice with nothing due', async () => {
    getInvoice.mockReturnValue(of({ ...row, total: 0, paid: 0, status: '' }));
    getPreview.mockReturnValue(of(new InvoicePreviewModel({ view: '<p>Training</p>', status: '' })));
    const { menu } = await open();
    expect(menu().map(({ text }) => text)).not.toContain('Assign payment');
  });

  // The server's invoice changes before each step. Editing has to start from the new total of 150,
  // and assigning from 150 less 30, which is 120.
  it('edits and pays the latest version of the invoice', async () => {
    const { act } = await open();
    getInvoice.mockReturnValue(of({ ...row, total: 150 }));
    await act('Edit Invoice');
    expect(openModal.mock.lastCall?.[1]._invoice.total).toBe(150);
    getInvoice.mockReturnValue(of({ ...row, total: 150, paid: 30 }));
    await act('Assign payment');
    expect(openModal.mock.lastCall?.[1].invoice.remainTotal).toBe(120);
    // Forgets the earlier calls, so that the last check covers only the step below. There the
    // invoice has been paid in full in the meantime, and no modal may open.
    openModal.mockClear();
    getInvoice.mockReturnValue(of({ ...row, total: 150, paid: 150 }));
    await act('Assign payment');
    expect(openModal).not.toHaveBeenCalled();
  });

  it('lets a client only read and download the invoice', async () => {
    const { page, menu } = await open({ isClientApp: true });
    // The code that sanitizes the markup is loaded on demand.
    await vi.waitFor(() => expect(page.textContent).toContain('Training'));
    expect(menu().map(({ text }) => text)).toEqual(['Download PDF']);
    expect(page.querySelector('app-save-footer')).toBeNull();
    // Clients aren't shown the assigned payments, so these aren't even requested.
    expect(getInvoicePayments).not.toHaveBeenCalled();
  });

  // The id is 1001 in all cases. A number that ends with it gives the id, so the digits in the
  // prefix of 2026-1001 do no harm. NT-88 doesn't end with it and loses its prefix instead, which
  // leaves 88. A number without digits, or none at all, falls back to the id.
  it.each([
    ['NT-1001', '1001'],
    ['2026-1001', '1001'],
    ['NT-88', '88'],
    ['none', '1001'],
    [undefined, '1001'],
  ])('requests the client’s invoice "%s" by the number %s', async (number, iid) => {
    await open({ isClientApp: true, invoice: new InvoiceModel({ ...row, number }) });
    expect(getPreview).toHaveBeenCalledExactlyOnceWith(iid);
  });
});
