/*
 * Checks the rules for merging the two settings replies, offering providers and changing the
 * gateway in the user's record. Several tests build their settings through connected(), which runs
 * the real mergeSettings(), so a change in merging can also fail the tests of availability and
 * disconnecting. The tables pair inputs with the expected outcome.
 */
import {
  availability,
  isSaved,
  isComplete,
  mergeSettings,
  withStatus,
  withoutGocardless,
  withoutStripe,
} from './provider-settings';

const ALL = ['stripe', 'gocardless', 'debitsuccess', 'ezidebit', 'paysmart', 'paypal'];
/**
 * Debitsuccess needs a username to count as connected, and PaySmart needs enabled before its
 * details are used. connected() passes on only the details of the providers it is given, as these
 * details would make the others look connected too.
 */
const DETAILS = {
  debitsuccess: { clientpay_debitsuccess_username: 'set' },
  paysmart: { enabled: 1, clientpay_paysmart_password: 'secret' },
};

/** All providers are available, and these are connected. */
const connected = (...names: string[]) =>
  mergeSettings(
    Object.fromEntries(
      ALL.map((name) => [name, { is_allowed: 1, is_connected: Number(names.includes(name)) }]),
    ),
    Object.fromEntries(Object.entries(DETAILS).filter(([name]) => names.includes(name))),
  );

// The expected names follow the order of the keys that availability() returns. The last row has
// 'ezidebit' stored but nothing connected: the stored name alone must not block the other
// providers.
it.each([
  [[], null, 'stripe gocardless debitsuccess ezidebit paysmart'],
  [['stripe'], 'stripe', 'stripe gocardless'],
  [['gocardless'], 'gocardless', 'stripe gocardless'],
  [['stripe', 'gocardless'], 'stripe_and_gocardless', 'stripe gocardless'],
  [['debitsuccess'], 'debitsuccess', 'debitsuccess'],
  [['ezidebit'], 'ezidebit', 'ezidebit'],
  [['paysmart'], 'paysmart', 'paysmart'],
  [[], 'ezidebit', 'stripe gocardless debitsuccess ezidebit paysmart'],
] as const)(
  'with %j connected and %s in the user record, these providers are available: %s',
  (names, stored, usable) => {
    const available = Object.entries(availability(connected(...names), stored));
    expect(available.flatMap(([name, isOn]) => (isOn ? [name] : [])).join(' ')).toBe(usable);
  },
);

it("keeps debit providers available beside GoCardless if Stripe isn't offered", () => {
  // stripe is left out, so it isn't allowed and stripe_and_gocardless stays false. That flag would
  // otherwise block Debitsuccess here.
  const settings = mergeSettings(
    {
      gocardless: { is_allowed: 1, is_connected: 1 },
      debitsuccess: { is_allowed: 1 },
      ezidebit: { is_allowed: 0 },
    },
    {},
  );
  expect(availability(settings, 'gocardless')).toEqual({
    stripe: false,
    gocardless: true,
    debitsuccess: true,
    ezidebit: false,
    paysmart: false,
  });
});

// A plain true counts for the provider asked about, but an object counts only through its own key.
// A result for paysmart says nothing about ezidebit.
it.each([
  [{ success: true }, true],
  [{ success: { ezidebit: true } }, true],
  [{ success: { ezidebit: { save_result: true } } }, true],
  [{ success: { ezidebit: { save_result: false } } }, false],
  [{ success: { paysmart: true } }, false],
  [{ success: false }, false],
  [{}, false],
])('the reply %j means that the change was saved: %s', (payload, isDone) =>
  expect(isSaved(payload, 'ezidebit')).toBe(isDone),
);

it.each([
  [{}, {}, false],
  [{ ezidebit: { is_allowed: 1, is_connected: 0 } }, {}, true],
  [{ debitsuccess: { is_connected: 1 } }, {}, false],
  [{ debitsuccess: { is_connected: 1 } }, DETAILS, true],
])('%j with %j is a complete reply: %s', (settings, details, isReplyComplete) =>
  expect(isComplete(settings, details)).toBe(isReplyComplete),
);

it.each([
  [['stripe'], 'stripe', null, 'stripe'],
  [['stripe', 'gocardless'], 'stripe_and_gocardless', 'gocardless', 'stripe'],
  [['gocardless'], 'gocardless', 'gocardless', null],
] as const)(
  'with %j connected, %s becomes %s after disconnecting Stripe, or %s after GoCardless',
  (...row) => {
    // In the third row, Stripe is allowed but not connected. withoutStripe() still gives
    // 'gocardless', as the combined flag only needs GoCardless to be connected, and
    // withoutGocardless() gives null.
    const [names, stored, noStripe, noGocardless] = row;
    const settings = connected(...names);
    expect(withoutStripe(settings).payment_gateway).toBe(noStripe);
    expect(withoutGocardless(settings, stored)).toEqual({
      payment_gateway: noGocardless,
      has_clientpay_no_paypal: noGocardless !== null,
    });
  },
);

it('ignores the details of unavailable providers, and removes passwords', () => {
  expect(mergeSettings({ paysmart: { is_allowed: 0 } }, DETAILS).paysmart.is_connected).toBe(false);
  const offered = { is_allowed: 1, is_connected: 1 };
  // The empty username overrides is_connected: 1 of Debitsuccess, and enabled: 0 discards the
  // PaySmart details.
  const nameless = { debitsuccess: { clientpay_debitsuccess_username: '' }, paysmart: { enabled: 0 } };
  const settings = mergeSettings({ debitsuccess: offered, paysmart: { is_allowed: 1 } }, nameless);
  expect([settings.debitsuccess.is_connected, settings.paysmart.is_connected]).toEqual([false, false]);
  expect(JSON.stringify(connected('paysmart'))).not.toContain('secret');
});

it('takes the status of the GoCardless account from GoCardless', () => {
  // 'Pending' isn't 'Successful', so it overrides the connection in the settings. The text for
  // Stripe is taken only while both providers are in use.
  const status = { status: 'Pending', stripe_inform_email: 'Check your mail' };
  const settings = connected('stripe', 'gocardless');
  const both = withStatus(settings, status, 'stripe_and_gocardless');
  expect([both.gocardless.is_connected, both.stripe.alert]).toEqual([false, 'Check your mail']);
  expect(withStatus(settings, status, 'gocardless').stripe.alert).toBe('');
});
