/*
 * Checks two decisions about a purchase with one table each: the steps that `buyFlowFor` asks for,
 * and whether `paypalFor` offers PayPal. Both tables combine the same few items and store
 * settings, so a row differs from its neighbours only in what its title says.
 */
import type { StoreSettings } from '../shop.state';
import { StoreMembershipModel, StorePackageModel, withDiscount } from '../store-item.model';
import { paypalFor, buyFlowFor } from './buy-flow';

const pack = new StorePackageModel({ id: '1', price: 50 });
const membership = new StoreMembershipModel({ id: '2', price: 17.5 });
/**
 * Has no price at all, unlike `fullyDiscounted`, whose price of 50 is taken off by a code. The
 * tables expect a confirmation for the second but not for the first.
 */
const free = new StorePackageModel({ id: '3' });
const fullyDiscounted = withDiscount(pack, 'ALL', { discount: 100 });

const NOTHING_STORED: StoreSettings = { clientpay_is_empty: true, paypal_enabled: true };
const STORED: StoreSettings = { client_has_pay_method_connected: true, paypal_enabled: true };

/**
 * The order matters, as the rows take slices: the first four are `ONLINE_FORMS`, and the first
 * five add `debitsuccess` but leave out `paysmart`.
 */
const EACH = 'stripe gocardless stripe_and_gocardless ezidebit debitsuccess paysmart'.split(' ');
const ONLINE_FORMS = EACH.slice(0, 4);

// The columns are the title, the gateways, the item, the settings, whether PayPal is chosen, and
// the expected steps. All gateways of a row must give the same steps.
it.each<[string, readonly string[], typeof pack | typeof membership, StoreSettings, boolean, string]>([
  ['is free', EACH, free, NOTHING_STORED, false, 'request'],
  ['is free, with a stored card', EACH, free, STORED, false, 'again? request'],
  ['costs nothing with a code', ONLINE_FORMS, fullyDiscounted, NOTHING_STORED, false, 'again? sure? request'],
  [
    'costs nothing with a code at Paysmart',
    ['paysmart'],
    fullyDiscounted,
    STORED,
    false,
    'again? sure? request',
  ],
  ['is paid by a stored card', EACH.slice(0, 5), pack, STORED, false, 'again? sure? request'],
  ['is paid by a new card', ONLINE_FORMS, pack, NOTHING_STORED, false, 'again? method sure? request'],
  // The client has filled in the form for this purchase, so nothing is left to confirm.
  [
    'is the first payment at Debitsuccess',
    ['debitsuccess'],
    membership,
    NOTHING_STORED,
    false,
    'again? method request',
  ],
  ['is the first payment at Paysmart', ['paysmart'], pack, NOTHING_STORED, false, 'again? sure? paysmart'],
  ['is a later payment at Paysmart', ['paysmart'], membership, STORED, false, 'again? sure? paysmart'],
  [
    'is paid with PayPal',
    [...ONLINE_FORMS, 'paysmart', ''],
    pack,
    NOTHING_STORED,
    true,
    'again? sure? paypal',
  ],
])('buys an item that %s, with %s', (_, gateways, item, settings, isPaypal, steps) => {
  for (const gateway of gateways) {
    const flow = buyFlowFor(item, { settings, gateway }, isPaypal);
    // A step that doesn't apply is `false` and is filtered out below. With `pack`, nothing stored
    // and `stripe`, all three flags are set and `by` is `request`, which gives `again? method
    // sure? request`.
    const actual = [
      flow.asksAboutDuplicate && 'again?',
      flow.asksForMethod && 'method',
      flow.asksToConfirm && 'sure?',
      flow.by,
    ];
    // The second argument names the gateway in a failure, as the title lists all gateways of the
    // row.
    expect(actual.filter(Boolean).join(' '), gateway).toBe(steps);
  }
});

// The three `no` rows pass `true` for one-off payments by PayPal, so they also check that this
// can't force the offer.
it.each<[string, typeof pack | typeof membership, StoreSettings, string, boolean, string]>([
  ['a card is stored', pack, STORED, 'stripe', false, 'choice'],
  ['a card could be added', pack, NOTHING_STORED, 'stripe', false, 'choice'],
  ['the business has no other provider', pack, NOTHING_STORED, '', false, 'only'],
  ['one-off payments are made by PayPal', pack, STORED, 'stripe', true, 'only'],
  ['the provider is Paysmart', pack, STORED, 'paysmart', false, 'only'],
  ['the business has no PayPal', pack, { ...STORED, paypal_enabled: false }, 'paysmart', true, 'no'],
  ['there is nothing to pay', fullyDiscounted, NOTHING_STORED, '', true, 'no'],
  ['the item is a membership', membership, STORED, 'stripe', true, 'no'],
])('decides whether to offer PayPal if %s', (_, item, settings, gateway, isOneOffByPaypal, expected) => {
  expect(paypalFor(item, { settings, gateway }, isOneOffByPaypal)).toBe(expected);
});
