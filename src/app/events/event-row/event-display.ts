import { TrainerConstants } from '@core/constants/trainer.constants';
import { ClientModel } from '@core/people/client.model';
import type { TrainerModel } from '@core/people/trainer.model';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { isTrue } from '@core/records/numbers';
import { isNull, lengthText } from '@core/records/texts';
import { EventConstants } from '../event.constants';
import { type EventModel, eventWords } from '../event.model';

/** Texts about an event, for its row and for the pages that open from the row. */
export interface EventDisplay {
  /** "7:30 AM" */
  readonly time: string;
  readonly title: string;
  /** How many spots are taken, or for clients how many are left. */
  readonly subTitle: string;
  /** The text behind the info icon; markup. */
  readonly description: string;
  /** "60 mins" */
  readonly duration: string;
  /** Empty if it is free. */
  readonly price: string;
  /** How the signed-in client has paid: "Package", "Membership" or both. */
  readonly bookedInfo: string;
  /** `bookedInfo` or the price, or "" if prices are hidden from the user. */
  readonly amount: string;
  readonly waitingInfo: string;
  /** For clients: whether they are booked in, and whether the class is full. */
  readonly isBooked: boolean;
  readonly isFullSpace: boolean;
  readonly photo: string | null;
  readonly first: string;
  readonly last: string;
  readonly trainerName: string;
  readonly locationName: string;
}

/** Who is looking at events, and where. */
export interface EventView {
  readonly isClientApp: boolean;
  readonly userId?: string;
  /** In the calendar's lists and its day view. */
  readonly isCalendar?: boolean;
  readonly isDayView?: boolean;
  readonly hidesPrices?: boolean;
  /** From the settings of the client area. */
  readonly hidesClassPrices?: boolean;
  readonly showsSpacesLeft?: boolean;
  readonly price: (amount: number) => string;
}

/** The location and trainer of an event, if it has them. */
export interface EventNames {
  readonly trainer?: TrainerModel;
  readonly locationName?: string;
}

const NOBODY = TrainerConstants.NO_ASSIGNED_TRAINER;

export function eventDisplay(event: EventModel, names: EventNames, view: EventView): EventDisplay {
  const price = event.cost ? view.price(event.cost) : '';
  const bookedInfo = view.isClientApp ? paidWith(event, view.userId) : '';
  const isPriceHidden =
    event.calendar_hide_prices || view.hidesPrices || (view.hidesClassPrices && event.is_class);
  const left = spacesLeft(event);
  const spaces = spacesText(event, left, view);
  const { trainer } = names;
  const first = trainer?.first_name ?? (trainer ? '' : NOBODY.first_name);
  return {
    time: format('h:mm aa', event.date, DATE_TIME_PATTERN),
    title: titleOf(event, view.isClientApp),
    subTitle: view.isDayView && !isPriceHidden ? [spaces, price].filter(Boolean).join(' ') : spaces,
    description: explanationOf(event).replace(/\r\n?|\n/g, '<br>'),
    duration: lengthText(event.minutes, 'min'),
    price,
    bookedInfo,
    amount: isPriceHidden ? '' : bookedInfo || price,
    waitingInfo: waits(event, view) ? `WL ${event.in_waiting_list_count}` : '',
    isBooked: view.isClientApp && (isTrue(event.is_booked) || Boolean(ownSpot(event, view.userId))),
    isFullSpace: view.isClientApp && left <= 0,
    photo: trainer?.photo || null,
    first,
    last: trainer?.last_name ?? '',
    trainerName: trainer?.fullName ?? '',
    locationName: names.locationName ?? '',
  };
}

export function titleOf(event: EventModel, isClientApp = false): string {
  const { is_class, description, event_clients, session_template_name } = event;
  const kind = eventWords(is_class).title;
  const [booked, ...others] = event_clients;
  if (!booked || (is_class && description)) return description || kind;
  // Clients don't see the names of others.
  if (isClientApp) return (!is_class && session_template_name) || kind;
  const { shownName } = new ClientModel(booked.client_info);
  return others.length > 0 ? `${shownName} +${others.length} ...` : shownName;
}

/** A session has its clients as its title, so its own name is shown as an explanation. */
function explanationOf({ is_class, description, big_description, event_clients }: EventModel): string {
  return (!is_class && event_clients.length > 0 && description) || big_description || '';
}

const ownSpot = ({ event_clients }: EventModel, userId: string | undefined) =>
  event_clients.find(({ client_id }) => Boolean(client_id) && client_id === userId);

function paidWith(event: EventModel, userId: string | undefined): string {
  const own = ownSpot(event, userId);
  const kinds = [own?.client_package_name && 'Package', own?.client_membership_name && 'Membership'];
  return kinds.filter(Boolean).join(' & ');
}

const hasLimit = ({ is_class, class_max_number }: EventModel) => is_class && class_max_number > 0;

const spacesLeft = (event: EventModel) =>
  hasLimit(event) ? event.class_max_number - event.event_clients.length : Infinity;

function spacesText(event: EventModel, left: number, view: EventView): string {
  if (!event.is_class) return '';
  const { UNLIMITED_TITLE } = EventConstants;
  if (!view.isClientApp)
    return `${event.event_clients.length}/${hasLimit(event) ? event.class_max_number : UNLIMITED_TITLE}`;
  if (!view.showsSpacesLeft) return '';
  if (left === Infinity) return `${UNLIMITED_TITLE} spaces`;
  if (left <= 0) return 'FULL';
  return left === 1 ? '1 space left' : `${left} spaces left`;
}

const waits = ({ in_waiting_list_count }: EventModel, { isClientApp, isCalendar }: EventView) =>
  in_waiting_list_count > 0 && (isClientApp || isCalendar);

export function trainerOf(
  trainers: readonly TrainerModel[],
  { trainer_id }: Pick<EventModel, 'trainer_id'>,
): TrainerModel | undefined {
  return isNull(trainer_id) ? undefined : trainers.find(({ id }) => id === trainer_id);
}

/** Whether the list that this event came from shows another time, place or trainer than the latest version. */
export const isOutdated = (known: EventModel, latest: EventModel): boolean =>
  (['date', 'cancelled', 'location_id', 'trainer_id'] as const).some((name) => known[name] !== latest[name]);

/** What a client can do with a class, for the end of its row. */
export interface ClassOffer {
  /** Why the class is closed, shown instead of an action. */
  readonly closed?: string;
  /** Whether the business gave that reason. */
  readonly hasReason?: boolean;
  readonly action?: 'book' | 'cancel' | 'join' | 'leave';
  /** Why a booking can no longer be cancelled. */
  readonly cancelText: string;
  readonly isTappable: boolean;
}

/** For a class that has closed without a reason from the business. */
export const CLASS_CLOSED = 'Sorry, this class is already unavailable for booking';

export function classOffer(
  event: EventModel,
  { isBooked, isFullSpace }: Pick<EventDisplay, 'isBooked' | 'isFullSpace'>,
  cancelText: string,
  isDisallowed: boolean,
): ClassOffer {
  const offer = { cancelText };
  const { in: isWaiting, allowed } = event.client_waiting_list;
  // Clients can always leave a waiting list, even if the class has closed.
  if (isTrue(isWaiting) && !isBooked) return { ...offer, action: 'leave', isTappable: true };
  if (isTrue(event.is_disallowed_to_took))
    return {
      ...offer,
      closed: event.message_disallowed_to_took || CLASS_CLOSED,
      hasReason: Boolean(event.message_disallowed_to_took),
      isTappable: false,
    };
  if (isBooked) return { ...offer, action: 'cancel', isTappable: !cancelText };
  if (isFullSpace) {
    return isTrue(allowed) ? { ...offer, action: 'join', isTappable: true } : { ...offer, isTappable: false };
  }
  return isDisallowed ? { ...offer, isTappable: false } : { ...offer, action: 'book', isTappable: true };
}
