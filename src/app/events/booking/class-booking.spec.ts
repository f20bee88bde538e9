/*
 * Exercises the booking service with its dialogs, toasts, card gateway and both server calls
 * mocked, while the booking rules and texts behind it stay real. The mocks are shared by the tests
 * and get their default answers before each one: a card is stored, questions are answered with yes
 * and requests succeed. A test then overrides the answers it is about, calls the service, and
 * checks the resolved value together with the requests, questions and messages that came out.
 */
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { UserModel } from '@core/session/user.model';
import { ClientService } from '@core/people/client.service';
import { StateService } from '@core/state/state.service';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';
import { EventModel } from '../event.model';
import { BookingPermissionModel } from './booking-permission.model';
import { ClassBooking } from './class-booking';

const CLASS = { id: '5', date: '2026-03-05 10:00:00' };
const BOOK = 'client_do_class_booking';
const CARD = { way_payment: { allow_payment: 1 }, paymode: 'pay_with_card' };
/**
 * Adding a payment object to an otherwise equal permission is what makes the service open the card
 * dialog before it goes on to the payment question.
 */
const NO_CARD = { ...CARD, payment: { gateway_name: 'Stripe', pay_button_title: 'Add a card' } };
const PACKAGE = { paymode: 'deduct_package', packageId: '7' };
/**
 * The payload sits under a key equal to the message. For example, reply(BOOK, { success: 1 })
 * emits { message: 'client_do_class_booking', result: { client_do_class_booking: { success: 1 } }
 * } and completes.
 */
const reply = (message: string, payload: object) => of({ message, result: { [message]: payload } } as Reply);

describe('ClassBooking', () => {
  const ask = vi.fn();
  const openClientPay = vi.fn();
  const toast = { info: vi.fn(), danger: vi.fn() };
  const markEventsChanged = vi.fn();
  let classes: ClassBooking;
  const sent = vi.fn<ClassBooking['hapiSet']>();

  beforeEach(() => {
    // Drops recorded calls and overridden answers alike, so that call counts start at zero. The
    // defaults below have to be set again for this reason.
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertService, useValue: { ask } },
        { provide: ModalService, useValue: {} },
        { provide: PaymentGatewayService, useValue: { openClientPay } },
        { provide: ToastService, useValue: toast },
      ],
    });
    // The service injects its dependencies while it is constructed, so the mocks must be provided
    // before this.
    classes = TestBed.inject(ClassBooking);
    // The state service itself is real. A test can therefore set the signed-in user on the same
    // instance that the booking service reads.
    vi.spyOn(TestBed.inject(StateService), 'markEventsChanged').mockImplementation(markEventsChanged);
    // Clear what other test files have stored: the client has no family.
    vi.spyOn(TestBed.inject(ClientService), 'getAll').mockResolvedValue([]);
    // This answers the second look at the permission, which the service takes just before the
    // payment question. It has no already_booked, so by default the booking goes on.
    vi.spyOn(classes, 'hapiGet').mockReturnValue(reply('get_booking_permissions', NO_CARD));
    classes.hapiSet = sent.mockReturnValue(reply(BOOK, { success: 1 }));
    ask.mockResolvedValue('yes');
    openClientPay.mockResolvedValue('stored');
  });

  // Every call gets its own permission model, and 18 is the cost that the payment question should
  // show.
  const book = (permission: object) =>
    classes.onBookingClass(CLASS, new BookingPermissionModel(permission), 18);

  it('books with a package without asking', async () => {
    expect(await book(PACKAGE)).toBe(true);
    expect(ask).not.toHaveBeenCalled();
    // The request uses other names than the permission: paymode is sent as mode, and packageId as
    // client_package_id.
    const params = { event_id: '5', mode: 'deduct_package', client_package_id: '7' };
    expect(sent.mock.calls).toEqual([[BOOK, params]]);
    expect([toast.info.mock.calls, markEventsChanged.mock.calls.length]).toEqual([[['Class booked']], 1]);
  });

  it("doesn't ask for payment after the client has left the page", async () => {
    const page = location.pathname;
    vi.spyOn(classes, 'hapiGet').mockImplementation(() => {
      // The path changes while the permission is being read, which is between the two moments when
      // the service looks at location.pathname.
      history.replaceState(null, '', '/elsewhere');
      return reply('get_booking_permissions', NO_CARD);
    });
    expect(await book(NO_CARD)).toBe(false);
    // Other tests in this file run with the same location, so the path is put back.
    history.replaceState(null, '', page);
    expect([ask.mock.calls.length, sent.mock.calls.length]).toEqual([0, 0]);
  });

  it('asks for a card once, and then to confirm the payment', async () => {
    // The second read also reports a missing card, and a different price. The card dialog must
    // still open just once, because only the permission passed in decides about it.
    const fresh = { ...NO_CARD, event_cost: 30, seen: ['$30'] };
    vi.mocked(classes.hapiGet).mockReturnValue(reply('get_booking_permissions', fresh));
    expect(await book({ ...NO_CARD, seen: ['$18'] })).toBe(true);
    expect([openClientPay, ask, sent].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 1]);
    // The question shows the cost that the caller passed, 18, and not the 30 from the second read.
    expect(ask.mock.calls[0][0].message).toContain('purchase this class for 18.00?');
    // The same goes for the request: it carries what was seen in the permission passed in, '$18',
    // and not '$30'.
    expect(sent.mock.calls[0][1]).toMatchObject({ seen: ['$18'] });
  });

  it.each<[string, object, () => unknown]>([
    ['no card is given', NO_CARD, () => openClientPay.mockResolvedValue(undefined)],
    ['the payment is declined', CARD, () => ask.mockResolvedValue('no')],
    ['the question is closed', CARD, () => ask.mockResolvedValue('closed')],
    ['there is nothing to pay with', {}, () => undefined],
    [
      'it was booked on another phone',
      CARD,
      () =>
        vi.mocked(classes.hapiGet).mockReturnValue(reply('get_booking_permissions', { already_booked: 1 })),
    ],
  ])('sends nothing when %s', async (_, permission, given) => {
    // The overrides are functions that run here, because beforeEach would reset a mock that was
    // changed while the table was built.
    given();
    expect(await book(permission)).toBe(false);
    expect(sent).not.toHaveBeenCalled();
    expect(markEventsChanged).not.toHaveBeenCalled();
  });

  it('never asks for payment for a free booking', async () => {
    // The free booking takes precedence over the payment object, which would otherwise open the
    // card dialog.
    expect(await book({ ...NO_CARD, free_booking: 1 })).toBe(true);
    expect([openClientPay.mock.calls, ask.mock.calls]).toEqual([[], []]);
  });

  it('books once, even if tapped several times', async () => {
    // Both calls start before either has finished. The guard lets the first one through, and the
    // second resolves to false without a request.
    expect(await Promise.all([book(PACKAGE), book(PACKAGE)])).toEqual([true, false]);
    expect(sent).toHaveBeenCalledTimes(1);
  });

  it('books again if the client wants two bookings at the same time', async () => {
    // Only the first request gets this reply. The second one falls back to the default success, so
    // the booking ends with true.
    sent.mockReturnValueOnce(reply(BOOK, { doubleevent: 1, doubleevent_message: 'Yoga at 9' }));
    expect(await book(PACKAGE)).toBe(true);
    const question = { header: 'Already booked', message: 'Yoga at 9' };
    expect(ask).toHaveBeenCalledWith(expect.objectContaining(question));
    const [[, first], [, second]] = sent.mock.calls;
    // The repeated request has the same event and package as the first, and differs only in
    // force_book.
    expect(second).toEqual({ ...first, force_book: true });
  });

  it.each(['no', 'closed'])('makes no second booking if the answer is "%s"', async (answer) => {
    sent.mockReturnValueOnce(reply(BOOK, { doubleevent: 1, doubleevent_message: 'Yoga at 9' }));
    // The question has more than one way of not agreeing, and closing it must count as a no.
    ask.mockResolvedValue(answer);
    expect(await book(PACKAGE)).toBe(false);
    expect(sent).toHaveBeenCalledTimes(1);
  });

  it.each<[string, () => unknown, string[][]]>([
    ['refused', () => sent.mockReturnValue(reply(BOOK, { error: 'Full' })), [['Full']]],
    ['refused without a reason', () => sent.mockReturnValue(reply(BOOK, {})), [['Unable to book class']]],
    ['cut off', () => sent.mockReturnValue(throwError(() => new Error('cut off'))), []],
  ])('reports a booking that is %s', async (_, given, told) => {
    given();
    expect(await book(PACKAGE)).toBe(false);
    // A refusal shows the server's reason, or the general text if there is none. For a lost reply,
    // neither kind of toast is expected.
    expect([toast.danger.mock.calls, toast.info.mock.calls]).toEqual([told, []]);
  });

  it.each<[string, () => unknown, number]>([
    ['refused', () => sent.mockReturnValue(reply('data', { error: 'You have a spot by now' })), 1],
    ['cut off', () => sent.mockReturnValue(throwError(() => new Error('cut off'))), 1],
    ['taken back', () => ask.mockResolvedValue('no'), 0],
  ])('decides whether lists reload when a change is %s', async (_, given, times) => {
    given();
    expect(await classes.onLeaveWaitingList(new EventModel(CLASS))).toBe(false);
    // Once a request has gone out, the lists are marked even if it fails, since they may no longer
    // match the server. If the client says no, nothing was sent and they stay as they are.
    expect(markEventsChanged).toHaveBeenCalledTimes(times);
  });

  it('names the class and the client before joining or leaving a waiting list', async () => {
    TestBed.inject(StateService).globalState.user.set(
      new UserModel({ first: 'Ida', last: 'Moss', parent_family_account_id: '3' }),
    );
    const event = new EventModel({ ...CLASS, is_class: 1, description: 'Yoga' });
    await classes.onJoinWaitingList(new BookingPermissionModel({}), event);
    await classes.onLeaveWaitingList(event);
    // The date 2026-03-05 10:00:00 turns into the day and the time, each in its own time element.
    // Both questions have to contain exactly this text.
    const about = expect.stringContaining(
      '<b>Yoga</b>, <time>Thu 5 March,</time> <time>10:00 AM,</time> for Ida Moss',
    );
    expect(ask.mock.calls).toMatchObject([[{ message: about }], [{ message: about }]]);
  });

  it('says what is refunded before a booking is cancelled', async () => {
    vi.mocked(classes.hapiGet).mockReturnValue(reply('data', { refund_notification: 'You get back $5.' }));
    expect(await classes.onCancelClass(new EventModel({ ...CLASS, is_class: 1, description: 'Yoga' }))).toBe(
      true,
    );
    // The order matters here: the question, then the booking, then the refund at the very end,
    // each after a line break.
    expect(ask.mock.calls[0][0].message).toMatch(
      /class booking\?<br\/><b>Yoga<\/b>, .*10:00 AM<\/time><br\/>You get back \$5\.$/,
    );
    expect(sent.mock.calls).toEqual([['client_cancel_class_booking', { event_id: '5', date: CLASS.date }]]);
  });
});
