import type { ServerRecord } from '@core/data/reply';
import { isUnlimited, parseSecToMin, toBit } from '@core/records/numbers';
import { isEmpty, isNull } from '@core/records/texts';
import type { BookingRestrictions, RequiredService } from '@app/events/booking-restrictions';
import type { ClassTemplateModel } from '../templates/class-template.model';
import type { SessionTemplateModel } from '../templates/session-template.model';
import type { TemplateModel } from '../templates/template.model';

/** A session or class template in the editor. */
export interface TemplateForm {
  readonly id: string | null;
  readonly name: string;
  /** In minutes. */
  readonly duration: number | null;
  /** The price of a session, or of a spot in a class. */
  readonly rate: number | null;
  readonly payment_category_id: string;
  readonly category_id: string;
  readonly location_id: string;
  readonly enable_booking: boolean;
  /** Null until the booking restrictions are loaded. They are only saved if they are known. */
  readonly restriction: string | null;
  readonly packages: readonly string[];
  readonly memberships: readonly string[];

  /** Classes only. */
  readonly description: string;
  /** -1 for unlimited. */
  readonly max_number: number | null;
  readonly enable_cancellation_policy: boolean;
  readonly cancellation_policy: number | null;
  readonly cancellation_policy_type: string;

  /** Sessions only. */
  readonly use_package_membership: boolean;
  readonly trainer_ids: readonly string[];
}

/** The category and location that a new template starts with. */
interface FirstChoices {
  readonly category_id: string;
  readonly location_id: string;
}

export function toForm(template: TemplateModel, first: FirstChoices): TemplateForm {
  const { id, max_number, cancellation_policy, ...fields } = template as TemplateModel &
    Partial<ClassTemplateModel & SessionTemplateModel>;
  return {
    id: id || null,
    name: fields.name ?? '',
    duration: id ? parseSecToMin(fields.duration) : null,
    rate: id ? template.price : null,
    payment_category_id: fields.payment_category_id ?? '',
    category_id: id ? (fields.category_id ?? '') : first.category_id,
    location_id: id ? (fields.location_id ?? '') : first.location_id,
    enable_booking: id ? fields.enable_booking : true,
    restriction: null,
    packages: [],
    memberships: [],

    description: fields.description ?? '',
    max_number: max_number || null,
    enable_cancellation_policy: Boolean(cancellation_policy),
    cancellation_policy: cancellation_policy || null,
    cancellation_policy_type: fields.cancellation_policy_type || 'hours',

    use_package_membership: fields.use_package_membership ?? false,
    trainer_ids: fields.trainer_ids ?? [],
  };
}

type Restriction = Pick<TemplateForm, 'restriction' | 'packages' | 'memberships'>;

/**
 * The booking restrictions of the template's record, or else those marked as checked in the list of choices.
 */
export function toRestriction(template: TemplateModel, choices: BookingRestrictions): Restriction {
  const { restriction, packages, memberships } = template;
  if (!isNull(restriction)) return { restriction: restriction ?? null, packages, memberships };
  const checked = (services: readonly RequiredService[]) =>
    services.filter((service) => toBit(service.checked)).map(({ id }) => id);
  return {
    restriction: choices.restrict_booking_opts || 'none',
    packages: checked(choices.packages),
    memberships: checked(choices.memberships),
  };
}

type Choices = readonly { readonly id?: string }[];

/** Whether a choice is required. It isn't if there are no choices yet, or if "none" is one of them. */
export const isNeeded = (choices: Choices): boolean => choices.length > 0 && choices.every(({ id }) => id);

const isOpen = (choices: Choices, chosen: string) =>
  isNeeded(choices) && choices.every(({ id }) => id !== chosen);

/** The required fields that are still empty. */
export const missing = (form: TemplateForm, isClass: boolean, categories: Choices, locations: Choices) => ({
  name: isEmpty(form.name),
  category_id: isOpen(categories, form.category_id),
  location_id: isOpen(locations, form.location_id),
  duration: !form.duration,
  max_number: isClass && !form.max_number,
  cancellation_policy: isClass && form.enable_cancellation_policy && !form.cancellation_policy,
});

/** The record in the format that the server expects. */
export function toSave(form: TemplateForm, isClass: boolean): ServerRecord {
  return {
    id: form.id,
    name: form.name,
    duration_m: form.duration ?? 0,
    rate: form.rate ?? 0,
    payment_category: form.payment_category_id,
    category_id: form.category_id,
    location_id: form.location_id,
    enable_booking: toBit(form.enable_booking),
    ...(form.restriction !== null && {
      restrict_booking_opts: form.restriction,
      restrict_booking_package_ids: form.packages,
      restrict_booking_membership_ids: form.memberships,
    }),
    ...(isClass ? toSaveClass(form) : toSaveSession(form)),
  };
}

const toSaveClass = (form: TemplateForm): ServerRecord => ({
  description: form.description,
  max_number_unlim: toBit(isUnlimited(form.max_number)),
  max_number: isUnlimited(form.max_number) ? null : form.max_number,
  cancellation_policy: form.enable_cancellation_policy ? (form.cancellation_policy ?? 0) : 0,
  cancellation_policy_type: form.cancellation_policy_type,
});

const toSaveSession = (form: TemplateForm): ServerRecord => ({
  use_package_membership: toBit(form.use_package_membership),
  assigned_trainers: form.trainer_ids,
});
