import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { StateService } from '@core/state/state.service';
import { GatewayPageService } from './gateway-page.service';
import { clientMethod } from './gateways.state';

describe('GatewayPageService', () => {
  it.each([
    [null, null, 'stripe-gocardless', 'both'],
    [{ gocardless_info: {} }, { cards: [] }, 'gocardless', 'gocardless'],
    [{ gocardless_info: {} }, { cards: [{}] }, 'stripe', 'stripe'],
  ])('with %j and %j opens %s', async (gocardless, stripe, page, tab) => {
    const nav = { navigateRoot: vi.fn(() => Promise.resolve(true)) };
    TestBed.configureTestingModule({ providers: [{ provide: NavController, useValue: nav }] });
    const { tabs } = TestBed.inject(StateService).of(clientMethod);
    tabs.set([
      { key: 'invoices', title: 'Invoices' },
      { key: 'both', title: 'Both' },
    ]);
    await TestBed.inject(GatewayPageService).onSetupStripeGocardlessTab(gocardless, stripe);
    expect(tabs().map(({ key }) => key)).toEqual(['invoices', tab]);
    expect(nav.navigateRoot).toHaveBeenCalledWith(`/clients-payments/${page}`, expect.anything());
  });
});
