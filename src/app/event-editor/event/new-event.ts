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

/** A session that a client has asked for and a trainer has agreed to. */
interface ApprovedSession {
  readonly request_id: string;
  readonly client_id: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly request_date: string;
  /** Minutes. */
  readonly request_duration: number;
  readonly request_trainer_id: string;
  /** What the client has chosen; nothing of it where the business has left that open. */
  readonly request_service?: string;
  readonly request_session_type_id?: string;
  readonly request_location_id?: string;
  readonly request_category_id?: string;
  readonly request_cost?: number;
}

/** What opens the page for a new event. */
export interface NewEvent {
  /** "yyyy-MM-dd" */
  readonly date?: string;
  /** The date carries the start too, as an hour that was tapped does: "yyyy-MM-dd HH:mm". */
  readonly isHourSegment?: boolean;
  readonly clientId?: string;
  readonly sessionApproved?: ApprovedSession;
}

/** Tells new events apart by what was tapped, so that only the same tap finds a draft again. */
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

/** A session at the tapped hour, or at the next full one. */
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
  const { client_id, request_date, request_duration, request_trainer_id, ...asked } = sessionApproved;
  return {
    ...form,
    date: request_date.slice(0, 10),
    time: request_date.slice(11, 16),
    durationM: readWhole(request_duration),
    clientSelected: [client_id],
    trainer_id: request_trainer_id,
    session_type_id: asked.request_session_type_id ?? '',
    big_description: asked.request_service ?? '',
    location_id: asked.request_location_id || null,
    category_id: asked.request_category_id || null,
    cost: asked.request_cost ?? form.cost,
  };
}

/** After eleven at night the next full hour is tomorrow's. */
function nextHour(date: string): Pick<EventForm, 'date' | 'time'> {
  const hour = (new Date(now()).getHours() + 1) % 24;
  const isTomorrow = hour === 0 && date === toDay(now());
  return {
    date: isTomorrow ? addDays(date, 1) : date,
    time: `${String(hour).padStart(2, '0')}:00`,
  };
}

/** What the form chooses from. Each list is empty until it has arrived. */
export interface Lists {
  readonly trainers: readonly TrainerModel[];
  readonly categories: readonly EventCategoryModel[];
  readonly locations: readonly EventLocationModel[];
}

type Rows = readonly { readonly id: string }[];

/** The one that was chosen, or else the first: a template or a draft may name one that was removed since. */
const orFirst = (id: string | null | undefined, all: Rows, offered = all): string | null =>
  (all.some((row) => row.id === id) ? id : offered[0]?.id) ?? (id || null);

/** The category, or the first one of the event's kind. */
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

/** What the signed-in user may do in the calendar. */
export interface CalendarRights {
  /** Of staff members only. */
  readonly ownId: string | null;
  readonly canEditAll: boolean;
  readonly canEditOwn: boolean;
}

const NOBODY = TrainerConstants.NO_ASSIGNED_TRAINER.id;

/** Whom the user may assign. */
export function getTrainersForSelection(
  trainers: readonly TrainerModel[],
  { ownId, canEditAll, canEditOwn }: CalendarRights,
): readonly TrainerModel[] {
  if (!ownId || canEditAll === canEditOwn) return trainers;
  return trainers.filter(({ id }) => (id === ownId) === canEditOwn);
}

/** Whose calendar is looked at alone: what is booked there belongs to them, and shows there. */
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

/** `shownIds` are those whose events the calendar shows. */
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
  return trainers.find(({ is_owner }) => is_owner)?.id ?? null;
}

/** Fills in what nobody has chosen yet, as soon as there is something to choose from. */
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
