import type { StoreSettings } from '../shop.state';
import { StoreMembershipModel, StorePackageModel, withDiscount } from '../store-item.model';
import { paypalFor, buyFlowFor } from './buy-flow';

const pack = new StorePackageModel({ id: '1', price: 50 });
const membership = new StoreMembershipModel({ id: '2', price: 17.5 });
const free = new StorePackageModel({ id: '3' });
const given = withDiscount(pack, 'ALL', { discount: 100 });

const NOTHING: StoreSettings = { clientpay_is_empty: true, paypal_enabled: true };
const STORED: StoreSettings = { client_has_pay_method_connected: true, paypal_enabled: true };

const EACH = 'stripe gocardless stripe_and_gocardless ezidebit debitsuccess paysmart'.split(' ');
const USUAL = EACH.slice(0, 4);

it.each<[string, readonly string[], typeof pack | typeof membership, StoreSettings, boolean, string]>([
  ['is free', EACH, free, NOTHING, false, 'request'],
  ['is free, by who has a card', EACH, free, STORED, false, 'again? request'],
  ['costs nothing with a code', USUAL, given, NOTHING, false, 'again? sure? request'],
  ['costs nothing with a code at Paysmart', ['paysmart'], given, STORED, false, 'again? sure? request'],
  ['is paid by a stored card', EACH.slice(0, 5), pack, STORED, false, 'again? sure? request'],
  ['is paid by a new card', USUAL, pack, NOTHING, false, 'method again? sure? request'],
  // Its form has been filled in for this purchase.
  ['is paid first at DebitSuccess', ['debitsuccess'], membership, NOTHING, false, 'method again? request'],
  ['is paid first at Paysmart', ['paysmart'], pack, NOTHING, false, 'sure? paysmart'],
  ['is paid again at Paysmart', ['paysmart'], membership, STORED, false, 'again? sure? paysmart'],
  ['is paid with PayPal', [...USUAL, 'paysmart', ''], pack, NOTHING, true, 'again? sure? paypal'],
])('buys what %s, with %s', (_, gateways, item, settings, isPaypal, steps) => {
  for (const gateway of gateways) {
    const road = buyFlowFor(item, { settings, gateway }, isPaypal);
    const taken = [
      road.asksForMethod && 'method',
      road.asksWhetherAgain && 'again?',
      road.asksToConfirm && 'sure?',
      road.by,
    ];
    expect(taken.filter(Boolean).join(' '), gateway).toBe(steps);
  }
});

it.each<[string, typeof pack | typeof membership, StoreSettings, string, boolean, string]>([
  ['a card as well', pack, STORED, 'stripe', false, 'choice'],
  ['a card that the client could give', pack, NOTHING, 'stripe', false, 'choice'],
  ['no provider', pack, NOTHING, '', false, 'only'],
  ['PayPal for what is paid once', pack, STORED, 'stripe', true, 'only'],
  ['Paysmart', pack, STORED, 'paysmart', false, 'only'],
  ['no PayPal', pack, { ...STORED, paypal_enabled: false }, 'paysmart', true, 'no'],
  ['PayPal for nothing', given, NOTHING, '', true, 'no'],
  ['PayPal for a membership', membership, STORED, 'stripe', true, 'no'],
])('offers PayPal where there is %s', (_, item, settings, gateway, isOnceByPaypal, expected) => {
  expect(paypalFor(item, { settings, gateway }, isOnceByPaypal)).toBe(expected);
});
