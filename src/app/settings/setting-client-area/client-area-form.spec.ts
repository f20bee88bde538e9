/*
 * Checks the conversion of the client area settings to a form and back. Most tests turn stored
 * settings into a form, perhaps flip a switch, and compare what would be saved with what was
 * stored. They cover settings that must survive untouched, defaults that must not be sent by
 * accident, and switches that bring other fields along.
 */
import { type ClientAreaForm, nameIn, toForm, toSave, withSwitch } from './client-area-form';

/**
 * Uses the service's raw formats, such as 0 and 1 for flags. Some values are chosen for edge
 * cases: the login page isn't among the redirects, the terms are out of order, and a class period
 * is set although its count is 0.
 */
const STORED = {
  siteurl: 'https://northside.korvanta.example.com',
  disabled: 0,
  hide_payments: 0,
  hide_charges_payments: 0,
  quests_enabled: 1,
  website_custom_url: 'http://ours.example.com',
  redirects_array: [{ Dashboard: 'Dashboard' }, { Store: 'Store' }],
  redirect_after_login: 'Gone',
  client_submits_session_request: '',
  client_submits_session_request_array: { trainer: 'The trainer', owner: 'The owner' },
  restrict_booking_before_hours: 0,
  restrict_clients_booking_period: '7',
  restrict_clients_booking_period_count: 0,
  restrict_sessions_booking_before_hours: 0,
  restrict_clients_sessions_booking_period: '',
  client_allow_blocked_requests_max_count: 0,
  membership_enforce_start_date: '',
  membership_enforce_start_date_array: {
    day_of_week: { title: 'A day of the week' },
    next_period: { title: 'The next period' },
    monday: { title: 'Monday', is_hide: 1 },
    friday: { title: 'Friday', is_hide: 1 },
  },
  clientpay_onceoff_allowed: 'paypal',
  terms_conditions_options: ['tc_display_purchasing_product', 'tc_display_on_client_signup'],
  terms_conditions_message: '<p>No shoes</p>',
};

/** Returns the settings that a save would change. */
function changes(form: ClientAreaForm): object {
  const sent = Object.entries(toSave(form, form.source));
  // The baseline is an untouched form that went through the same conversion. Comparing with the
  // raw settings would also report the replaced landing page and the two fields whose format
  // differs.
  const before = new Map<string, unknown>(Object.entries(toSave(toForm(form.source), form.source)));
  return Object.fromEntries(sent.filter(([name, value]) => value !== before.get(name)));
}

describe('client area form', () => {
  // The rule is one stored text with several meanings. "friday" is a hidden entry in the map and
  // thus a weekday, "45" matches no entry and becomes a custom number of days, and "next_period"
  // is a type of its own. The unused parts get the defaults "monday" and "1".
  it.each([
    ['', false, '', 'monday', '1'],
    ['friday', true, 'day_of_week', 'friday', '1'],
    ['45', true, 'custom', 'monday', '45'],
    ['next_period', true, 'next_period', 'monday', '1'],
  ])('keeps unchanged settings, with memberships starting on "%s"', (rule, isOn, type, day, days) => {
    const stored = { ...STORED, membership_enforce_start_date: rule };
    const form = toForm(stored);
    expect(toSave(form, stored)).toEqual({
      ...stored,
      // The stored page no longer exists.
      redirect_after_login: 'Dashboard',
      // The service returns and accepts different formats for these.
      clientpay_onceoff_allowed: true,
      terms_conditions_options: '["tc_display_on_client_signup","tc_display_purchasing_product"]',
    });
    expect([
      form.hasStartRule,
      form.membership_enforce_start_date,
      form.membership_enforce_day_of_week,
      form.membership_enforce_fixed_start_date_custom,
    ]).toEqual([isOn, type, day, days]);
  });

  it("keeps a colleague's changes to other settings", () => {
    // Stands for settings that changed on the server after the form was filled from `STORED`. Only
    // `hide_workout` differs between the form and its own source, so the other values must come
    // from here.
    const latest = {
      ...STORED,
      hide_store: 1,
      clientpay_onceoff_allowed: '',
      terms_conditions_options: ['tc_display_purchasing_package'],
    };
    expect(toSave({ ...toForm(STORED), hide_workout: true }, latest)).toEqual({
      ...latest,
      hide_workout: true,
      redirect_after_login: 'Dashboard',
      clientpay_onceoff_allowed: false,
      terms_conditions_options: '["tc_display_purchasing_package"]',
    });
  });

  it('selects the first option if the stored one is gone, and adds no limits', () => {
    const form = toForm(STORED);
    // The class period "7" switches the horizon on, and its count of 0 is raised to 1. The empty
    // session period leaves that horizon off.
    expect(form).toMatchObject({
      redirect_after_login: 'Dashboard',
      client_submits_session_request: 'trainer',
      hasClassNotice: false,
      hasClassHorizon: true,
      restrict_clients_booking_period_count: 1,
      hasSessionNotice: false,
      hasSessionHorizon: false,
    });
    // Without any redirects there is no first page to fall back to, so the stored text is kept,
    // which is empty here.
    expect(toForm({ siteurl: '' })).toMatchObject({ redirect_after_login: '', hasTerms: false });
  });

  const one = { restrict_sessions_booking_before_hours: 1 };
  // Both fields appear together because the count is sent only if there is a unit.
  const hour = {
    restrict_clients_sessions_booking_period_count: 1,
    restrict_clients_sessions_booking_period: '-1',
  };
  // Switching off doesn't always undo switching on. Hiding payments also hides charges, which then
  // stay hidden. An existing website is kept when switched on, but cleared when switched off. The
  // start rule selects the first type, a day of the week, which is saved as its first day,
  // "monday".
  it.each<[name: keyof ClientAreaForm, whenOn: object, whenOffAgain: object]>([
    ['hide_payments', { hide_payments: true, hide_charges_payments: true }, { hide_charges_payments: true }],
    ['hasSessionNotice', one, {}],
    ['hasSessionHorizon', hour, {}],
    ['hasStartRule', { membership_enforce_start_date: 'monday' }, {}],
    ['hasOwnSite', {}, { website_custom_url: null }],
    [
      'hasTerms',
      {
        terms_conditions_options:
          '["tc_display_on_client_signup","tc_display_purchasing_package","tc_display_purchasing_membership","tc_display_purchasing_product"]',
      },
      { terms_conditions_options: null },
    ],
  ])('switches %s on and off together with its dependent fields', (name, whenOn, whenOffAgain) => {
    const on = withSwitch(toForm(STORED), name, true);
    expect(changes(on)).toEqual(whenOn);
    // Continues from the switched-on form, so values filled in by the first step must be cleared
    // again. For the session notice, 0 becomes 1 and then 0, which equals the stored value and
    // isn't reported.
    expect(changes(withSwitch(on, name, false))).toEqual(whenOffAgain);
  });

  // The name ends at the first dot and needs a scheme before it, so a bare "northside" gives an
  // empty name.
  it.each([
    ['https://northside.korvanta.example.com/', 'northside'],
    ['northside', ''],
    [undefined, ''],
  ])('the name in %s is "%s"', (address, name) => expect(nameIn(address)).toBe(name));
});
