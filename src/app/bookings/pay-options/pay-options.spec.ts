/*
 * Checks which payment rows, headings and notices a booking permission leads to, and what is left
 * of a client's choice after a reload. The first suite starts from one class that offers
 * everything, lays a few changed fields over it and boils the result down to short texts, so that
 * a table row shows just its difference. The second prepares an earlier and a fresh permission
 * with preBookingPermission, puts what the client tapped on the earlier one, and reads the outcome
 * of keepChoice. The functions are called directly, without Angular's test bed.
 */
import { BookingPermissionModel, type PayMode } from '@app/events/booking/booking-permission.model';
import { preBookingPermission } from '@app/events/booking/booking-rules';
import { type PayContext, keepChoice, payOptions } from './pay-options';

/**
 * has_pay_method_connected makes this a stored card, so choosing it brings the charge note and not
 * the button that adds a card.
 */
const CARD = { gateway_name: 'Stripe', pay_method_name: 'Visa', has_pay_method_connected: 1 };
/**
 * Fields are spread over this one level deep. A case that changes payment or class_details
 * replaces the whole object, which is why the tables repeat CARD inside payment, and why an empty
 * class_details closes the class.
 */
const CLASS = {
  need_to_pay: true,
  exist_way_of_payment: 1,
  global_event_pay_options: 'force_payments',
  way_payment: { allow_package: 1, allow_membership: 1, allow_payment: 1, allow_in_credit: 1 },
  payment: CARD,
  class_details: { enable_class_booking: 1 },
};
/**
 * The cost decides which options exist, while the price is just the text that notes print, so a
 * case can set the cost to 0 and leave the price alone.
 */
const IN_THE_CLASS = { cost: 18, price: '$18.00', isClass: true };

const optionsOf = (fields: object, context: Partial<PayContext> = {}) =>
  payOptions(new BookingPermissionModel({ ...CLASS, ...fields }), { ...IN_THE_CLASS, ...context });
/** The options in order, with notes as "note" and the button as "add". */
const linesOf = (fields: object, context?: Partial<PayContext>) =>
  optionsOf(fields, context)
    .lines.map(({ way, note }) => way?.mode ?? (note ? 'note' : 'add'))
    .join(' ');

/**
 * The order counts too, as linesOf joins the modes with spaces and the whole text is compared.
 */
const ALL = 'deduct_package deduct_membership pay_with_card pay_with_incredit';
const CREDITS = 'deduct_package deduct_membership';
/**
 * Without an existing way of payment the balance drops out and the card moves to the end. The card
 * also has to be the chosen paymode, or neither the charge note nor the add button would appear.
 */
const NEW = { exist_way_of_payment: 0, paymode: 'pay_with_card' };

describe('payOptions', () => {
  // Each row has a name, the changed fields, the changed context and the expected rows. CLASS sets
  // no paymode, so a note appears only where a case chooses one. For the renewal, the replace puts
  // the note straight after the package: "deduct_package note deduct_membership" and so on.
  it.each<[string, object, Partial<PayContext>, string]>([
    ['all options', {}, {}, ALL],
    ['what a card will be charged', { paymode: 'pay_with_card' }, {}, `${ALL} note`],
    [
      'the price of a renewal after the last credit',
      {
        paymode: 'deduct_package',
        packageId: '7',
        packages: [{ id: '7', renewal_text: '$600' }],
      },
      {},
      ALL.replace('package', 'package note'),
    ],
    ['no card charge when paying from the balance', { paymode: 'pay_with_incredit' }, {}, ALL],
    ['only credits if there is nothing to pay', {}, { cost: 0 }, CREDITS],
    ['no options when paying later', { need_to_pay: false }, {}, ''],
    ['no options for a free booking', { free_booking: 1 }, {}, ''],
    ['no options for a full class', { class_details: { enable_class_booking: 1, is_full_class: 1 } }, {}, ''],
    ['no options for a closed class', { class_details: {} }, {}, ''],
    ['no options for a blocked class', { disabledBooking: true }, {}, ''],
    ['all options for a session', { class_details: null }, { isClass: false }, ALL],
    [
      'no direct debit if credits are required',
      { global_event_pay_options: 'force_credits', payment: { ...CARD, gateway_name: 'GoCardless' } },
      {},
      `${CREDITS} pay_with_incredit`,
    ],
    [
      'no card if the provider accepts none',
      { payment: { ...CARD, payment_gateway: 'paysmart' } },
      {},
      `${CREDITS} pay_with_incredit`,
    ],
    [
      'how to add a card',
      { ...NEW, payment: { ...CARD, has_pay_method_connected: 0, pay_button_title: 'Add' } },
      {},
      `${CREDITS} pay_with_card add`,
    ],
    ['no new card if one is stored', { ...NEW }, {}, `${CREDITS} pay_with_card note`],
    [
      'PayPal, with a note about the redirect',
      { paymode: 'paypal_payment', payment: { ...CARD, paypalform: 1 } },
      {},
      `${ALL} paypal_payment note`,
    ],
  ])('offers %s', (_, fields, context, lines) => {
    expect(linesOf(fields, context)).toBe(lines);
  });

  // PayPal is switched on in all three rows, so the purchase's paymode alone decides. With null
  // both card and PayPal remain, and either of them shuts out the other. Credits and the balance
  // stay throughout.
  it.each<[PayMode | null, string]>([
    [null, `${ALL} paypal_payment`],
    ['pay_with_card', ALL],
    ['paypal_payment', `${CREDITS} pay_with_incredit paypal_payment`],
  ])('only offers what fits a purchase paid by %s', (purchasePaymode, lines) => {
    expect(linesOf({ payment: { ...CARD, paypalform: 1 } }, { purchasePaymode })).toBe(lines);
  });

  // The last two columns are the heading and whether paying later can be chosen. They are
  // independent: isNoPaymode clears the heading, but the tick still follows the rule.
  it.each<[string, object, string, boolean]>([
    ['', {}, 'Pay online:', false],
    ['optional_payment', { title_booking_form: 'Pay' }, 'Pay online or use credits:', true],
    ['force_payments', { title_booking_form: 'Pay', exist_way_of_payment: 0 }, 'Pay:', false],
    ['force_credits', { title_booking_form: 'Your credits' }, 'Your credits', false],
    ['immediately', {}, '', false],
    ['optional_payment', { isNoPaymode: true }, '', true],
  ])('with the rule "%s" and %j has the heading "%s"', (rule, fields, heading, hasTick) => {
    // The rule is spread last, so it wins over the fields of the row.
    const shown = optionsOf({ ...fields, global_event_pay_options: rule || 'force_payments' });
    expect([shown.heading, shown.hasTick]).toEqual([heading, hasTick]);
  });

  // The two lists are the notices above and below the options, in order. "Free bookings" appears
  // under force_payments but not under optional_payment, where the hint about paying later also
  // needs payment_only and an event_cost.
  it.each<[object, string[], string[]]>([
    [{ free_booking: 1 }, ['Free bookings'], []],
    [{ free_booking: 1, global_event_pay_options: 'optional_payment' }, [], []],
    [
      { free_booking: 1, global_event_pay_options: 'optional_payment', payment_only: 1, event_cost: 18 },
      ["Packages and memberships can't be used for this. You pay later."],
      [],
    ],
    [{ disallow_bookings: 1 }, ['Booking is not allowed. Please contact your trainer'], []],
    [{ disabledBooking: true }, ['Sorry, this class is already unavailable for booking'], []],
    [{ no_credits: 1 }, [], ['No packages or memberships found with available credits']],
    [
      { no_credits: 1, restrict_booking_opts: 'package_membership' },
      [],
      [
        'No packages or memberships found with available credits',
        'The package or membership for this class is no longer sold. Please contact your trainer',
      ],
    ],
    [{ no_credits: 1, payment_only: 1 }, [], []],
    [
      { class_details: { is_full_class: 1, waiting_list_joined: 1 } },
      [],
      ['Sorry, this class is already booked out'],
    ],
    [{ global_event_pay_options: 'package_membership' }, [], ['There are no payment options available']],
    [{ paymode: 'pay_with_incredit' }, [], ['<b>$18.00</b> will be deducted from your balance']],
  ])('shows the right notices for %j', (fields, above, below) => {
    const shown = optionsOf(fields);
    expect([shown.above, shown.below.map(({ text }) => text)]).toEqual([above, below]);
  });

  // The second and third rows each differ from the first in one field. Without isNoPaymode the
  // child can still pay, and with payment_only a package or membership would be of no use.
  it.each<[string, object, boolean]>([
    ['a child whose class takes only credits', { no_credits: 1, isNoPaymode: true }, true],
    ['a child who can pay', { no_credits: 1 }, false],
    ['a child whose class takes no credits', { no_credits: 1, isNoPaymode: true, payment_only: 1 }, false],
  ])('tells %s about the master account: %j', (_, fields, expected) => {
    const isSaid = (isSubClient: boolean) =>
      optionsOf(fields, { isSubClient }).below.some(({ text }) => text.includes("family's master account"));
    // Each row runs for both kinds of client, because somebody who isn't in a sub-account must not
    // get this notice even where a child does.
    expect([isSaid(true), isSaid(false)]).toEqual([expected, false]);
  });

  it('shows names as text', () => {
    const payment = { ...CARD, pay_method_name: '<img src=x>' };
    // Rows that hold an option have no note and fall away in flatMap, which leaves the charge note
    // as the first element.
    const [note] = optionsOf({ payment, paymode: 'pay_with_card' }).lines.flatMap((line) => line.note ?? []);
    expect(note).toBe('Your stored &lt;img src=x&gt; will be charged <b>$18.00</b>');
  });
});

describe('keepChoice', () => {
  // memberships is given even when it is empty, because keepChoice reads the list straight from
  // it.
  const card = { way_payment: { allow_payment: 1, allow_in_credit: 1 }, memberships: {} };
  const held = (...ids: string[]) => ({ packages: ids.map((id) => ({ id })), memberships: {} });
  const both = { ...held('1', '2'), memberships: { list_of_client_memberships: [{ id: '3' }] } };
  const later = { need_to_pay: false, paymode: null };
  // Sums up a permission as its paymode plus the id it uses, for example "deduct_package 2". Card
  // and balance have no entry in the lookup and stand alone.
  const wayOf = (permission: BookingPermissionModel) => {
    const { paymode, packageId, membershipId, need_to_pay } = permission;
    const chosen = { deduct_package: packageId, deduct_membership: membershipId }[paymode as string];
    return need_to_pay ? [paymode, chosen].filter(Boolean).join(' ') : 'later';
  };

  // "known" is what was offered before, "tapped" what the client then changed, and "fresh" what
  // the reload offers. An empty "tapped" means that the client left the preselection as it was.
  it.each<[string, known: object, tapped: object, fresh: object, way: string]>([
    ["the client's choice", both, { paymode: 'pay_with_card' }, both, 'pay_with_card'],
    ['the chosen package', held('1', '2'), { packageId: '2' }, held('1', '2'), 'deduct_package 2'],
    [
      'another package if the chosen one is gone',
      held('1', '2'),
      { packageId: '2' },
      held('1'),
      'deduct_package 1',
    ],
    ['a package bought since then', card, {}, held('1'), 'deduct_package 1'],
    [
      'a new package even if the client had chosen money',
      held('1'),
      { paymode: 'pay_with_card' },
      held('1', '2'),
      'deduct_package 2',
    ],
    ['a membership bought since then', card, {}, { memberships: both.memberships }, 'deduct_membership 3'],
    ['the card if the credits are gone', held('1'), {}, card, 'pay_with_card'],
    [
      "preselects nothing while a package isn't paid for",
      card,
      {},
      { ...card, restricted_services_text: {} },
      '',
    ],
    ['keeps paying later', card, later, card, 'later'],
    [
      'switches to paying now if paying later is no longer allowed',
      card,
      later,
      { ...card, global_event_pay_options: 'force_payments' },
      'pay_with_card',
    ],
  ])('%s', (_, known, tapped, fresh, way) => {
    // Paying later has to be allowed by default, or the "later" rows could not start. The fields
    // come last, so that one row can switch the fresh permission to force_payments.
    const offer = (fields: object) =>
      preBookingPermission({ ...CLASS, global_event_pay_options: 'optional_payment', ...fields });
    // What was tapped goes on after the preselection, and that difference is how keepChoice
    // recognises a client's own choice.
    const chosen = new BookingPermissionModel({ ...offer(known), ...tapped });
    expect(wayOf(keepChoice(offer(fresh), chosen))).toBe(way);
  });
});
