/*
 * Renders the component with a handmade host and compares the texts of its buttons, in page order,
 * for combinations of permission, viewer and stored data. No button is clicked, so the tests cover
 * what is offered and not what the actions do.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { PagedList } from '@core/data/paged-list';
import type { ServerRecord } from '@core/data/reply';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { ClientsPaysmartIntegrationComponent } from './clients-paysmart-integration.component';

const account = { account_name: 'Ann Lee', account_no: '2211', bsb: '062104' };
/**
 * There is no `clientpay_paysmart_data` here, so the payment counts as running and Suspend is
 * expected.
 */
const collected = { clientpay_data: { direct_debit: account } };
/**
 * The same account with a suspension date, which swaps Suspend for Resume and leaves the two
 * Replace buttons in place.
 */
const suspended = { ...collected, clientpay_paysmart_data: { suspension_date: '2027-01-05' } };

const ADD = 'Add recurring paysmart payment';
const SUSPEND = 'Suspend recurring payment';
const RESUME = 'Remove suspension';
const REPLACE = ['Replace payment method', 'Replace recurring payment'];

describe('Paysmart payments', () => {
  // The services are empty objects, which is enough to inject them during rendering. A test that
  // clicks a button would need stubs with real methods.
  beforeEach(() =>
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        ...[AlertService, ModalService, PaymentGatewayService].map((provide) => ({ provide, useValue: {} })),
      ],
    }),
  );

  // The client's rows keep `may` true on purpose of the check: `!isOwn && may` is then `false &&
  // true`, which shows that being on the client's own pages is enough to hide the buttons.
  it.each<[who: string, may: boolean, isOwn: boolean, data: ServerRecord, actions: readonly string[]]>([
    ['staff who can take payments', true, false, {}, [ADD]],
    ['staff who can take payments', true, false, collected, [SUSPEND, ...REPLACE]],
    ['staff who can take payments', true, false, suspended, [RESUME, ...REPLACE]],
    ['other staff', false, false, {}, []],
    ['other staff', false, false, collected, []],
    ['other staff', false, false, suspended, []],
    ['the client', true, true, {}, []],
    ['the client', true, true, suspended, []],
  ])('offer %s only the actions they can use: %s, %s, %o', async (_, may, isOwn, data, actions) => {
    // The list is created outside any component, so the injection context is what permits
    // `inject()` during its construction.
    const stored = TestBed.runInInjectionContext(() => new PagedList<ServerRecord>({ load: async () => [] }));
    // Compares by identity, so a new data constant must be added here too, or its list stays
    // empty.
    stored.show(data === collected || data === suspended ? [data] : []);
    const fixture = TestBed.createComponent(ClientsPaysmartIntegrationComponent);
    fixture.componentRef.setInput('host', {
      stored,
      settings: signal(data),
      client: signal(new ClientModel({ id: '7' })),
      clientName: signal('Ann Lee'),
      isAllowAddPayment: may,
    });
    fixture.componentRef.setInput('isClientRecurring', isOwn);
    await fixture.whenStable();
    const page = fixture.nativeElement as HTMLElement;
    const shown = [...page.querySelectorAll('button')].map(({ textContent }) => textContent.trim());
    expect(shown).toEqual(actions);
    // In the rows with `{}` the empty text is checked as well, as it differs between the client
    // and the staff.
    if (!data['clientpay_data'])
      expect(page.textContent).toContain(isOwn ? 'No recurring payments' : 'No card/bank details stored yet');
  });
});
