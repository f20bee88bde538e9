/*
 * Checks where a tap on a class leads, using the real `ClassTapService` with mocks for booking,
 * modals, navigation and toasts. The helper `tap` passes an event to `handle` and joins the
 * resulting steps, pages and messages into one string, where '' means that nothing happened. Its
 * `fields` are what the list had loaded and its `details` are what the permission reply says now,
 * so a test can make the two disagree.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { setClock } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { BookingPermissionModel } from '../booking/booking-permission.model';
import { ClassBooking } from '../booking/class-booking';
import { EventModel } from '../event.model';
import { ClassTapService } from './class-tap.service';
import type { EventDisplay } from './event-display';

const SERIES = { repeat_type: 'weekly', repeat_type_value: 'weekly' };
const FULL = { is_full_class: 1 };

describe('ClassTapService', () => {
  const navigateForward = vi.fn();
  const openModal = vi.fn();
  const danger = vi.fn();
  const classes = {
    loadBookingPermission: vi.fn(),
    onCancelClass: vi.fn(),
    onJoinWaitingList: vi.fn(),
    onLeaveWaitingList: vi.fn(),
  };
  let taps: ClassTapService;

  beforeEach(() => {
    vi.resetAllMocks();
    // An hour before the default class in `tap` starts, so that one is still ahead unless a test
    // changes its date.
    setClock('2026-03-05 09:00');
    const stand = (provide: unknown, useValue: object) => ({ provide, useValue });
    TestBed.configureTestingModule({
      providers: [
        stand(ClassBooking, classes),
        stand(ModalService, { openModal }),
        stand(NavController, { navigateForward }),
        stand(ToastService, { danger }),
      ],
    });
    taps = TestBed.inject(ClassTapService);
    // Injecting creates the test module, so this has to come after the providers are configured.
    vi.spyOn(TestBed.inject(StateService), 'markEventsChanged').mockReturnValue();
  });
  afterEach(() => setClock());

  /** What a tap on a class opens: a page, a question, or nothing. */
  async function tap(
    fields: object,
    details: object = {},
    isBooked = false,
    isClasses = true,
    permission: object = {},
  ) {
    // `permission` is spread last, so a test can add to the reply or override it.
    classes.loadBookingPermission.mockResolvedValue(
      new BookingPermissionModel({ class_details: details, ...permission }),
    );
    const open = {
      id: '5',
      date: '2026-03-05 10:00:00',
      is_class: 1,
      class_enable_booking: 1,
      class_max_number: 5,
    };
    await taps.handle(
      new EventModel({ ...open, ...fields }),
      () => ({ isBooked }) as EventDisplay,
      isClasses,
    );
    // Only names that start with "on" count as steps, which leaves out `loadBookingPermission`.
    const steps = Object.entries(classes).filter(
      ([name, { mock }]) => name.startsWith('on') && mock.calls.length,
    );
    // Two outcomes would be joined by a comma and fail the comparison. Modals aren't included, so
    // tests check `openModal` themselves.
    return [
      ...steps.map(([name]) => name),
      ...navigateForward.mock.calls.flat(),
      ...danger.mock.calls.flat(),
    ].join();
  }

  it.each<[string, object, string]>([
    ['one that is over', { date: '2026-03-05 08:00:00' }, '/event-info'],
    ['one that was cancelled', { cancelled: 1 }, '/event-info'],
    ["one that can't be booked online", { class_enable_booking: 0 }, '/event-info'],
    [
      'the waiting list of one that has closed',
      { class_enable_booking: 0, client_waiting_list: { in: 1 } },
      'onLeaveWaitingList',
    ],
    ['an open one', {}, '/event-class-booking'],
  ])('opens the right page for %s', async (_, fields, page) => {
    expect(await tap(fields)).toBe(page);
  });

  it('reloads the list if the class has moved since', async () => {
    const { markEventsChanged } = TestBed.inject(StateService);
    await tap({ location_id: '1', trainer_id: null }, { location_id: '1', trainer_id: null });
    expect(markEventsChanged).not.toHaveBeenCalled();
    await tap({ location_id: '1' }, { location_id: '2' });
    expect(markEventsChanged).toHaveBeenCalledOnce();
  });

  it('opens nothing after the client has left the page', async () => {
    const page = location.pathname;
    // Not awaited, so that the path changes while `handle` is still waiting for the permission.
    const led = tap({});
    history.replaceState(null, '', '/elsewhere');
    expect(await led).toBe('');
    // Later tests share this `location`, so the path is put back.
    history.replaceState(null, '', page);
  });

  it("doesn't ask for payment if the class was booked on another phone", async () => {
    // A weekly class normally opens a modal first, so this also shows that the booked check comes
    // before it.
    const led = await tap(SERIES, {}, false, true, { already_booked: 1 });
    expect(led).toBe('You are already booked into this class.');
    expect(openModal).not.toHaveBeenCalled();
  });

  it("can leave a waiting list from the client's bookings", async () => {
    expect(await tap({ client_waiting_list: { in: 1 } }, {}, false, false)).toBe('onLeaveWaitingList');
  });

  it('cancels a booking in the lists of classes, and shows it elsewhere', async () => {
    expect(await tap({}, {}, true)).toBe('onCancelClass');
    // Otherwise the first tap's `onCancelClass` would appear in the second result too.
    vi.clearAllMocks();
    expect(await tap({}, {}, true, false)).toBe('/event-info');
  });

  it.each([
    [{ isConfirm: true, isMultiBooking: true }, '/event-classes-booking'],
    [{ isConfirm: true }, '/event-class-booking'],
    [undefined, ''],
  ])('opens the right page after choosing %j for a weekly class', async (choice, page) => {
    // `undefined` is a modal closed without a choice, which must lead nowhere.
    openModal.mockResolvedValue(choice);
    expect(await tap(SERIES)).toBe(page);
  });

  it.each<[string, object, string]>([
    ['joins', { ...FULL, waiting_list_join_enabled: 1 }, 'onJoinWaitingList'],
    ['leaves', { ...FULL, waiting_list_joined: 1 }, 'onLeaveWaitingList'],
    ['is told that there is none', FULL, 'Sorry, this class is already booked out'],
  ])('opens the waiting list of a full class, which the client %s', async (_, details, step) => {
    expect(await tap({ ...SERIES, event_settings: { class_left_spaces: 0 } }, details)).toBe(step);
    expect(openModal).not.toHaveBeenCalled();
  });

  it('opens the waiting list of a weekly class that has filled up since the list was loaded', async () => {
    // The list still has 4 spaces left while the reply says the class is full, and the reply
    // decides.
    const event = { ...SERIES, event_settings: { class_left_spaces: 4 } };
    expect(await tap(event, { ...FULL, waiting_list_join_enabled: 1 })).toBe('onJoinWaitingList');
  });
});
