import { TrainerConstants } from '@core/constants/trainer.constants';
import { TrainerModel } from '@core/people/trainer.model';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { parseSecToMin, readDecimal, readWhole } from '@core/records/numbers';
import { addDays } from '@core/records/plain-days';
import type { UserModel } from '@core/session/user.model';
import type { EventCategoryModel } from '@app/events/event-category.model';
import type { EventLocationModel } from '@app/events/event-location.model';
import { EMPTY_FORM, type EventForm } from './event-form';

/** A session requested by a client and approved by a trainer. */
interface ApprovedSession {
  readonly request_id: string;
  readonly client_id: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly request_date: string;
  /** Minutes. */
  readonly request_duration: number;
  readonly request_trainer_id: string;
  /** The client's choices. Missing if the business doesn't offer them. */
  readonly request_service?: string;
  readonly request_session_type_id?: string;
  readonly request_location_id?: string;
  readonly request_category_id?: string;
  readonly request_cost?: number;
}

/** Navigation state for a new event. */
export interface NewEvent {
  /** "yyyy-MM-dd" */
  readonly date?: string;
  /** The user tapped an hour, so `date` includes the time: "yyyy-MM-dd HH:mm" */
  readonly isHourSegment?: boolean;
  readonly clientId?: string;
  readonly sessionApproved?: ApprovedSession;
}

/** The key for drafts of a new event, which is only offered for the same day, client and trainer. */
export function newEventKey(
  { date = '', clientId = '', sessionApproved }: NewEvent,
  shownIds: readonly string[],
): string {
  if (sessionApproved) return `request/${sessionApproved.request_id}`;
  const [trainerId = '', ...others] = shownIds;
  return ['new', date, clientId, others.length ? '' : trainerId].join('/');
}

type Defaults = Pick<UserModel, 'default_cost' | 'default_class_duration' | 'default_session_duration'>;

/** Minutes. */
export const defaultDuration = (user: Defaults, isClass: boolean): number =>
  parseSecToMin(readWhole(isClass ? user.default_class_duration : user.default_session_duration));

/** A new session at the tapped hour, or else at the next full hour. */
export function newForm(
  { date, isHourSegment, clientId, sessionApproved }: NewEvent,
  user: Defaults,
): EventForm {
  const form: EventForm = {
    ...EMPTY_FORM,
    ...(isHourSegment && date
      ? { date: date.slice(0, 10), time: date.slice(11, 16) }
      : nextHour(date ?? toDay(now()))),
    durationM: defaultDuration(user, false),
    cost: readDecimal(user.default_cost),
    clientSelected: clientId ? [clientId] : [],
  };
  if (!sessionApproved) return form;
  const { client_id, request_date, request_trainer_id, request_cost } = sessionApproved;
  return {
    ...form,
    ...requestedService(sessionApproved),
    date: request_date.slice(0, 10),
    time: request_date.slice(11, 16),
    clientSelected: [client_id],
    trainer_id: request_trainer_id || null,
    cost: request_cost ?? form.cost,
  };
}

/** The service that the client has requested, with its length and place. */
export const requestedService = (request: ApprovedSession): Partial<EventForm> => ({
  durationM: readWhole(request.request_duration),
  session_type_id: request.request_session_type_id ?? '',
  big_description: request.request_service ?? '',
  ...(request.request_location_id && { location_id: request.request_location_id }),
  ...(request.request_category_id && { category_id: request.request_category_id }),
});

/** From 11 PM, the next full hour is tomorrow. */
function nextHour(date: string): Pick<EventForm, 'date' | 'time'> {
  const hour = (new Date(now()).getHours() + 1) % 24;
  const isTomorrow = hour === 0 && date === toDay(now());
  return {
    date: isTomorrow ? addDays(date, 1) : date,
    time: `${String(hour).padStart(2, '0')}:00`,
  };
}

/** The options of the form. Each list is empty until loaded. */
export interface Lists {
  readonly trainers: readonly TrainerModel[];
  readonly categories: readonly EventCategoryModel[];
  readonly locations: readonly EventLocationModel[];
}

type Rows = readonly { readonly id: string }[];

/** The given id, or the first one if it doesn't exist: a template or draft may refer to a deleted item. */
const orFirst = (id: string | null | undefined, all: Rows, offered = all): string | null =>
  (all.some((row) => row.id === id) ? id : offered[0]?.id) ?? (id || null);

/** The given category, or else the first one for sessions or classes. */
export const getDefaultCategoryId = (
  id: string | null | undefined,
  isClass: boolean,
  categories: Lists['categories'],
): string | null =>
  orFirst(
    id,
    categories,
    categories.filter(({ is_class }) => is_class === isClass),
  );

export const getDefaultLocationId = (
  id: string | null | undefined,
  locations: Lists['locations'],
): string | null => orFirst(id, locations);

export interface CalendarRights {
  /** Null for the owner. */
  readonly ownId: string | null;
  readonly canEditAll: boolean;
  readonly canEditOwn: boolean;
}

const NOBODY = TrainerConstants.NO_ASSIGNED_TRAINER.id;

/** The trainers that the user can assign. */
export function getTrainersForSelection(
  trainers: readonly TrainerModel[],
  { ownId, canEditAll, canEditOwn }: CalendarRights,
): readonly TrainerModel[] {
  if (!ownId || canEditAll === canEditOwn) return trainers;
  return trainers.filter(({ id }) => (id === ownId) === canEditOwn);
}

/** The trainer shown in the calendar, if there is only one. New events are assigned to them. */
export function onlyShown(
  trainers: readonly TrainerModel[],
  rights: CalendarRights,
  [shownId, ...others]: readonly string[],
): string | null {
  if (shownId === undefined || others.length) return null;
  const all = [new TrainerModel(TrainerModel.NO_ASSIGNED_TRAINER), ...trainers];
  const shown = getTrainersForSelection(all, rights).find(({ id }) => id === shownId);
  return shown && !shown.is_deactivated ? shown.id : null;
}

/** `shownIds` are the trainers shown in the calendar. */
export function defaultTrainerId(
  trainers: readonly TrainerModel[],
  rights: CalendarRights,
  shownIds: readonly string[],
): string | null {
  const { ownId, canEditAll, canEditOwn } = rights;
  const shown = onlyShown(trainers, rights, shownIds);
  if (shown) return shown;
  if (!canEditOwn) return NOBODY;
  if (!canEditAll) return ownId;
  return ownId ?? trainers.find(({ is_owner }) => is_owner)?.id ?? null;
}

/** Fills in the category, location and trainer if they haven't been chosen, once the lists have loaded. */
export function withDefaults(
  form: EventForm,
  lists: Lists,
  rights: CalendarRights,
  shownIds: readonly string[],
) {
  const defaults = {
    category_id: getDefaultCategoryId(form.category_id, form.is_class, lists.categories),
    location_id: getDefaultLocationId(form.location_id, lists.locations),
    trainer_id:
      form.trainer_id ?? (lists.trainers.length ? defaultTrainerId(lists.trainers, rights, shownIds) : null),
  };
  return { ...form, ...defaults };
}
